#include "Game/Tutorials/TutorialScript.h"

namespace Game {

DESCRIBE(TutorialScriptConfig) { is.A<DataAsset>(); }
DESCRIBE(TutorialScript) {
    is.Injected<&TutorialScript::_overlay>();
    is.Injected<&TutorialScript::_statistics>(Optional);
}

void TutorialScript::Leave() { std::exchange(_occasion, CancelSource()).Cancel(); }

void TutorialScript::TrackStep(const std::string& step) const {
    if (_statistics) _statistics->LogEvent("tutorial", {{"step", step}});
}

}  // namespace Game
