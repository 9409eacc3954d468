/*
 * Shows a window for a newly unlocked trick as a tutorial with a single step. The config makes the
 * script, the script opens the window and waits, and the window itself grants the free tricks.
 */
#include "Core/Screens/Windows/WindowManager.h"
#include "Engine/Basics/Strings.h"
#include "Game/Tricks/TrickStock.h"
#include "Game/Tricks/TrickUnlockWindow.h"
#include "Game/Tutorials/CoreTutorialScript.h"

namespace Game {

class TrickTutorialConfig final : public TutorialScriptConfig {
    DESCRIBED(TrickTutorialConfig)
public:
    ItemReference TrickItem;
    int Amount = 1;  ///< number of free tricks to try
    std::shared_ptr<TutorialScript> MakeScript(Container& container) const override;
};

/// Presents a trick in the level that unlocks it. It completes at the moment when the player receives the free tricks,
/// so that they are never granted twice.
class TrickTutorial final : public CoreTutorialScript {
    DESCRIBED(TrickTutorial)
public:
    explicit TrickTutorial(const TrickTutorialConfig* config) : _config(config) {}
    // Tests for the exact level: a trick unlocked at level 5 is presented at 5, but no longer at
    // 6.
    bool CanRun() const override { return _levels->CurrentLevel() == _tricks->Get(_config->TrickItem).UnlockLevel; }
    std::vector<Step> GetSteps() override {
        // The key is saved in the profile. If it is renamed, TutorialManager no longer finds the
        // saved step and completes the tutorial without showing it.
        return {{"Step1", [this] { return Present(); }}};
    }

private:
    Task<> Present() {
        const std::string part = "hard_trick_" + ToLower(EnumToText(_tricks->Get(_config->TrickItem).Type));
        TrackStep(part + "_01");
        const auto window = std::make_shared<TrickUnlockWindowModel>(_config->TrickItem, _config->Amount);
        // Waits for the stage of closing in which the window grants the tricks, so the step does
        // not end before that.
        co_await _windows->Show(window)->HideInitiation();
        TrackStep(part + "_02");
    }

    // Not owned; the config must outlive the script.
    const TrickTutorialConfig* _config;
    TricksConfig* _tricks = nullptr;
    WindowManager* _windows = nullptr;
};

DESCRIBE(TrickTutorialConfig) {
    is.A<TutorialScriptConfig>();
    is.Stored<&TrickTutorialConfig::TrickItem>("TrickItem");
    is.Stored<&TrickTutorialConfig::Amount>("Amount");
}
DESCRIBE(TrickTutorial) {
    is.A<CoreTutorialScript>();
    is.MadeFrom<const TrickTutorialConfig*>();
    is.Injected<&TrickTutorial::_tricks, &TrickTutorial::_windows>();
}

std::shared_ptr<TutorialScript> TrickTutorialConfig::MakeScript(Container& container) const {
    return container.Make<TrickTutorial>(this);
}

}  // namespace Game
