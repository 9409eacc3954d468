/*
 * Lets a tutorial end its current step by cancelling a token, and wait for a tap in the mask.
 */
#include "Game/Tutorials/TutorialScript.h"

namespace Game {

DESCRIBE(TutorialScriptConfig) { is.A<DataAsset>(); }
DESCRIBE(TutorialScript) { is.Injected<&TutorialScript::_overlay, &TutorialScript::_statistics>(); }

// The new source is in place before the old one is cancelled, so the next step never gets the
// cancelled token.
void TutorialScript::Leave() { std::exchange(_currentStep, CancelSource()).Cancel(); }

Task<> TutorialScript::MaskClick() {
    const TaskSource<> click;
    const Handle listening = _overlay->MaskClicked.Listen([&click] { click.TrySet(); });
    co_await click.GetTask();
}

void TutorialScript::TrackStep(const std::string& step) const { _statistics->LogEvent("tutorial", {{"step", step}}); }

}  // namespace Game
