/*
 * Points a hand at the build button of the location progress window and waits until it is pressed.
 * The config makes the script, whose single step ends through `_pressed`, set by the window's
 * build event.
 */
#include "Core/Screens/Anchors/Anchor.h"
#include "Game/Home/LocationProgressWindow.h"
#include "Game/Tutorials/TutorialScript.h"

namespace Game {

class MetaTutorialConfig final : public TutorialScriptConfig {
    DESCRIBED(MetaTutorialConfig)
public:
    std::shared_ptr<TutorialScript> MakeScript(Container& container) const override;
};

/// Shows players how to build when they are at home for the first time.
class MetaTutorial final : public TutorialScript {
    DESCRIBED(MetaTutorial)
public:
    std::string_view State() const override { return "MetaState"; }
    std::vector<Step> GetSteps() override {
        return {{"Step1", [this] { return PointAtBuildButton(); }}};
    }
    void OnBuildButtonPressed() { _pressed.TrySet(); }

private:
    Task<> PointAtBuildButton() {
        // Starts afresh, so that an earlier press does not end the step at once. This has to come
        // before the wait for the button: a reset after it could discard a press made in the
        // meantime, and the hand would stay.
        _pressed = {};
        const auto button = co_await AnchorManager::GetAnchorAsync("location_progress.build_button.tutorial_target");
        _overlay->SetHandTo(button->Owner());
        TrackStep("hard_meta_01_01");
        co_await _pressed.GetTask();
        TrackStep("hard_meta_01_02");
        _overlay->HideHand();
    }
    TaskSource<> _pressed;
};

DESCRIBE(MetaTutorialConfig) { is.A<TutorialScriptConfig>(); }
DESCRIBE(MetaTutorial) {
    is.A<TutorialScript>();
    is.On<&MetaTutorial::OnBuildButtonPressed>(LocationProgressWindow::BUILD_EVENT);
}

std::shared_ptr<TutorialScript> MetaTutorialConfig::MakeScript(Container& container) const {
    return container.Make<MetaTutorial>();
}

}  // namespace Game
