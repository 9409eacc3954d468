/*
 * Redraws the hearts, countdown, refill price and button states from LivesManager on each update,
 * and keeps no copy of the lives itself.
 */
#include "Game/Lives/LivesView.h"

#include <fmt/format.h>

namespace Game {

DESCRIBE(LivesView) {
    is.A<Component>();
    is.Injected<&LivesView::_lives>();
    is.Stored<&LivesView::_hearts>("Hearts");
    is.Stored<&LivesView::_countdown>("Countdown");
    is.Stored<&LivesView::_cost>("Cost");
    is.Stored<&LivesView::_refill>("Refill");
    is.Stored<&LivesView::_play>("Play");
    is.Stored<&LivesView::_full>("Full");
    is.Stored<&LivesView::_empty>("Empty");
}

void LivesView::OnUpdate() {
    for (size_t i = 0; i < _hearts.size(); ++i)
        _hearts[i]->sprite = static_cast<int>(i) < _lives->LivesAmount() ? _full : _empty;
    // Minutes are not capped at 59: 3725 seconds left show as 62:05, and 5 seconds as 00:05.
    const int64_t left = _lives->RemainingRechargeTime();
    _countdown->Text = _lives->LivesIsFull() ? "Full" : fmt::format("{:02}:{:02}", left / 60, left % 60);
    _cost->Text = fmt::format("Refill for {}", _lives->LivesCost());
    _refill->IsInteractable = !_lives->LivesIsFull() && _lives->CanBuyLives();
    _play->IsInteractable = _lives->HasLives();
}

}  // namespace Game
