#include "Game/Tricks/TrickUnlockWindow.h"

namespace Game {

DESCRIBE(TrickUnlockWindowModel) {
    is.A<WindowModel>();
    is.Injected<&TrickUnlockWindowModel::_items>();
}
DESCRIBE(TrickUnlockWindow) {
    is.A<Window<TrickUnlockWindowModel>>();
    is.Stored<&TrickUnlockWindow::_pack>("Pack");
    is.Stored<&TrickUnlockWindow::_name>("Name");
    is.Stored<&TrickUnlockWindow::_description>("Description");
    is.Stored<&TrickUnlockWindow::_claim>("Claim");
}

void TrickUnlockWindowModel::Claim() {
    _items->Apply({{ConsumablePack(TrickItem, Amount)}, "on_level", {}, FlyFrom("fly.item.spawn")});
}

Task<> TrickUnlockWindow::OnInitialize() {
    const std::string texts = "trick." + Model()->TrickItem.Load()->Name;
    _name->UpdateKey(texts + ".name");
    _description->UpdateKey(texts + ".desc");
    _pack->Setup(ConsumablePack(Model()->TrickItem, Model()->Amount));
    _claim->OnClick = [this] { Hide().Forget(); };
    return WindowView::OnInitialize();
}

/// However he closes it.
Task<> TrickUnlockWindow::HideInitiation(CancelToken token) {
    Model()->Claim();
    return WindowView::HideInitiation(std::move(token));
}

}  // namespace Game
