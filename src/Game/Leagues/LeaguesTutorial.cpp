#include "Core/Basics/Extensions/SceneExtensions.h"
#include "Core/Flow/ActionQueue/RunInTurn.h"
#include "Core/Screens/Anchors/Anchor.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Engine/Motion/Animator.h"
#include "Game/Home/MetaHUD.h"
#include "Game/Leagues/LeaguesFinishSeasonFlow.h"
#include "Game/Leagues/LeaguesWindows.h"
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
        return {{"Step1", [this] { return TeachInTurn(); }}};
    }

private:
    /// Events and offers come first, and none comes in the middle of it.
    Task<> TeachInTurn() {
        const auto button = co_await AnchorManager::GetAnchorAsync("leaderboard.button");
        co_await WaitUntil([this, button] { return IsHomeQuiet(button); });
        co_await Delay(1);  // by then all that come by themselves are in the queue
        co_await RunInTurn(*_queue, "LeaguesTutorial",
                           [this, button](CancelToken token) { return ShowTheWay(button, std::move(token)); });
    }

    bool IsHomeQuiet(const Link<BaseSceneAnchor>& button) const {
        const MetaHUD* hud = button ? button->Owner().GetInParents<MetaHUD>() : nullptr;
        return hud && hud->HUDVisibility() == 0 && !_windows->IsShowing();
    }

    Task<> ShowTheWay(Link<BaseSceneAnchor> button, CancelToken token) {
        co_await WaitUntil([this, button] { return IsHomeQuiet(button); }, std::move(token));
        co_await _leagues->StartFirstSeason();
        co_await _overlay->SetMask(button->Owner(), 200);
        _overlay->SetHandTo({button->Owner(), {0, 40}}, {.Rotation = 180});
        _overlay->SetBubbleText("tournament.tutor.1", {button->Owner(), {0, 480}}, BubbleCharacter::Left);
        button->Owner().Get<Animator>()->SetTrigger("React");
        co_await MaskClick();
        _overlay->HideAll();
        if (_leagues->IsSeasonCompleted()) co_await _finish->Do();  // the button leads to the list only after that
        Press(button);

        const auto info = co_await AnchorManager::GetAnchorAsync("leaderboard.info.button");
        const auto list = _windows->Find(LeaderboardWindowModel::Class().name);
        if (!list) throw Canceled();  // he has closed it at once: next time, then
        co_await list->ShowCompletion();
        co_await _overlay->SetMask(info->Owner(), 140);
        _overlay->SetHandTo(info->Owner());
        const bool isOnLeft = GetViewportPosition(info->Owner()).x < 0.5f;
        _overlay->SetBubbleText("tournament.tutor.2", {info->Owner(), {0, -440}},
                                isOnLeft ? BubbleCharacter::Right : BubbleCharacter::Left);
        co_await MaskClick();
        _overlay->HideAll();
        Press(info);
        _leagues->Track("tournament_tutorial_complete");
    }

    /// The mask has got the tap, and the button does what it always does.
    static void Press(const Link<BaseSceneAnchor>& button) {
        if (button) button->Owner().Get<Button>()->OnClick();
    }

    LeaguesController* _leagues = nullptr;
    LeaguesFinishSeasonFlow* _finish = nullptr;
    WindowManager* _windows = nullptr;
    IActionQueue* _queue = nullptr;
};

DESCRIBE(LeaguesTutorialConfig) { is.A<TutorialScriptConfig>(); }
DESCRIBE(LeaguesTutorial) {
    is.A<TutorialScript>();
    is.Injected<&LeaguesTutorial::_leagues, &LeaguesTutorial::_finish, &LeaguesTutorial::_windows,
                &LeaguesTutorial::_queue>();
}

std::shared_ptr<TutorialScript> LeaguesTutorialConfig::MakeScript(Container& container) const {
    return container.Make<LeaguesTutorial>();
}

}  // namespace Game
