#include "Core/Flow/ActionQueue/RunQueued.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Game/Home/StartFlow.h"
#include "Game/Level/LevelWindows.h"
#include "Game/Lives/RefillLivesFlow.h"

namespace Game {

/// Tells players who closed the game during a level that this has cost them a life, and lets them try again at once.
class LostLife final : public Object {
    DESCRIBED(LostLife)
    void OnStateChanged(const GameStateEvent& event) {
        if (event.PrevState == &InitState::Class() && _lives->HasPaidForLeaving())
            RunQueued(*_queue, "LostLife", [this](CancelToken token) { return ShowWindow(std::move(token)); }).Forget();
    }

    /// Shows the window, unless all lives are back by now.
    Task<> ShowWindow(CancelToken token) {
        if (_lives->LivesIsFull()) co_return;
        const auto window = std::make_shared<TryAgainWindowModel>(_levels->CurrentLevel(), true);
        if (co_await _windows->Ask(window, token) != TryAgainAnswer::TryAgain) co_return;
        if (!_lives->HasLives()) co_await _refill->Do("try_again", token, {.StopsWithOneLife = true});
        if (_lives->HasLives()) co_await _start->Do();
    }

    LivesManager* _lives = nullptr;
    LevelsManager* _levels = nullptr;
    IActionQueue* _queue = nullptr;
    WindowManager* _windows = nullptr;
    RefillLivesFlow* _refill = nullptr;
    IStartCoreFlow* _start = nullptr;
};
DESCRIBE(LostLife) {
    is.Marked(Service{"home"});
    is.Injected<&LostLife::_lives, &LostLife::_levels, &LostLife::_queue, &LostLife::_windows, &LostLife::_refill,
                &LostLife::_start>();
    is.On<&LostLife::OnStateChanged>(GameStateEvent::CHANGED);
}

}  // namespace Game
