/*
 * Shows the packs of all rewards in one list and keeps the window open until they have been
 * presented. Taps on the panel and the back button both end in `OnPanelClick`, which does nothing
 * before `ShowCompletion` has set `_canBeClosed`.
 */
#include "Game/Home/LocationCompleteWindow.h"

namespace Game {

DESCRIBE(LocationCompleteWindowModel) { is.A<WindowModel>(); }
DESCRIBE(LocationCompleteWindow) {
    is.A<Window<LocationCompleteWindowModel>>();
    is.Stored<&LocationCompleteWindow::_rewards>("Rewards");
    is.Stored<&LocationCompleteWindow::_state>("State");
    is.Stored<&LocationCompleteWindow::_panel>("Panel");
}

Task<> LocationCompleteWindow::OnInitialize() {
    _canBeClosed = false;
    _state->SetState("InProgress");
    _panel->OnClick = [this] { OnPanelClick(); };
    Packs packs;
    for (const Reward& reward : Model()->Rewards) {
        // Joins the packs in order without merging, so two rewards with the same item give two
        // entries.
        for (const Pack& pack : reward.AllPacks()) packs.push_back(pack);
    }
    return _rewards->Spawn(packs);
}

Task<> LocationCompleteWindow::ShowCompletion(CancelToken token) {
    _rewards->AppearOneByOne();
    co_await WindowView::ShowCompletion(token);
    // Leaves half a second more after the base class has finished, before a tap can close the
    // window.
    co_await Delay(0.5, token);
    _canBeClosed = true;
    _state->SetState("Finished");
}

void LocationCompleteWindow::OnPanelClick() {
    if (_canBeClosed) Hide().Forget();
}

}  // namespace Game
