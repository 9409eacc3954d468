#include "Core/Screens/Anchors/Anchor.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Game/Leagues/LeaguesController.h"
#include "Game/Tutorials/TutorialScript.h"

namespace Game {

class LeaguesTutorialConfig final : public TutorialScriptConfig {
    DESCRIBED(LeaguesTutorialConfig)
public:
    std::shared_ptr<TutorialScript> MakeScript(Container& container) const override;
};

/// Leads the player into the leagues when they open for him, and to their recipe.
class LeaguesTutorial final : public TutorialScript {
    DESCRIBED(LeaguesTutorial)
public:
    std::string_view State() const override { return "MetaState"; }
    bool CanRun() const override { return _leagues->IsOpen(); }
    std::vector<Step> GetSteps() override {
        return {{"Step1", [this] { return ShowTheWay(); }}};
    }

private:
    Task<> ShowTheWay() {
        co_await WaitUntilHomeIsQuiet();
        const auto button = co_await AnchorManager::GetAnchorAsync("leaderboard.button");
        _overlay->SetHandTo(button->Owner());
        _overlay->SetBubbleText("tournament.tutor.1");
        const auto info = co_await AnchorManager::GetAnchorAsync(INFO);
        _overlay->HideHand();  // the list lies over it
        _overlay->SetHandTo(info->Owner());
        _overlay->SetBubbleText("tournament.tutor.2");
        co_await WaitUntil([this] { return HasReadOrLeft(); });
        _overlay->HideAll();
        _leagues->Track("tournament_tutorial_complete");
    }

    /// Offers and presents come first, one after another.
    Task<> WaitUntilHomeIsQuiet() {
        do {
            co_await WaitUntil([this] { return !_windows->IsShowing(); });
            co_await Delay(1);
        } while (_windows->IsShowing());
    }

    bool HasReadOrLeft() const {
        return _windows->Find(WindowModel::Class().name) || !Current<AnchorManager>().HasAnchor(INFO);
    }

    static constexpr const char* INFO = "leaderboard.info.button";
    LeaguesController* _leagues = nullptr;
    WindowManager* _windows = nullptr;
};

DESCRIBE(LeaguesTutorialConfig) { is.A<TutorialScriptConfig>(); }
DESCRIBE(LeaguesTutorial) {
    is.A<TutorialScript>();
    is.Injected<&LeaguesTutorial::_leagues, &LeaguesTutorial::_windows>();
}

std::shared_ptr<TutorialScript> LeaguesTutorialConfig::MakeScript(Container& container) const {
    return container.Make<LeaguesTutorial>();
}

}  // namespace Game
