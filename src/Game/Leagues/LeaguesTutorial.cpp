#include "Core/Basics/SceneExtensions.h"
#include "Core/Flow/ActionQueue/RunQueued.h"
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

/// Shows the leagues when they are unlocked for the player, and the window that explains them.
class LeaguesTutorial final : public TutorialScript {
    DESCRIBED(LeaguesTutorial)
public:
    std::string_view State() const override { return "MetaState"; }
    bool CanRun() const override { return _leagues->IsOpen(); }
    std::vector<Step> GetSteps() override {
        return {{"Step1", [this] { return QueueLesson(); }}};
    }

private:
    /// Runs the lesson after all events and offers. It is an action of the queue itself, so that none of them can
    /// interrupt it.
    Task<> QueueLesson() {
        const auto button = co_await AnchorManager::GetAnchorAsync("leaderboard.button");
        co_await WaitUntil([this, button] { return IsHomeQuiet(button); });
        co_await Delay(1);  // by then, all automatic pop-ups are in the queue
        co_await RunQueued(*_queue, "LeaguesTutorial",
                           [this, button](CancelToken token) { return Teach(button, std::move(token)); });
    }

    bool IsHomeQuiet(const Link<BaseSceneAnchor>& button) const {
        const MetaHUD* hud = button ? button->Owner().GetInParents<MetaHUD>() : nullptr;
        return hud && hud->HUDVisibility() == 0 && !_windows->IsShowing();
    }

    Task<> Teach(Link<BaseSceneAnchor> button, CancelToken token) {
        co_await WaitUntil([this, button] { return IsHomeQuiet(button); }, std::move(token));
        co_await _leagues->StartFirstSeason();
        co_await _overlay->SetMask(button->Owner(), 200);
        _overlay->SetHandTo({button->Owner(), {0, 40}}, {.Rotation = 180});
        _overlay->SetBubbleText("tournament.tutor.1", {button->Owner(), {0, 480}}, BubbleCharacter::Left);
        button->Owner().Get<Animator>()->SetTrigger("React");
        co_await MaskClick();
        _overlay->HideAll();
        if (_leagues->IsSeasonCompleted()) co_await _finish->Do();  // otherwise the button opens the results
        Press(button);

        const auto info = co_await AnchorManager::GetAnchorAsync("leaderboard.info.button");
        const auto list = _windows->Find(LeaderboardWindowModel::Class().name);
        if (!list) throw Canceled();  // the player has closed it: the lesson will be repeated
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

    /// Clicks the button, because the mask has received the player's tap instead.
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
