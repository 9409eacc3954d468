/*
 * Fills the window with the texts and the amount of the new trick, and adds the free tricks to the
 * player's items when it starts to close.
 */
#include "Game/Tricks/TrickUnlockWindow.h"

namespace Game {

DESCRIBE(TrickUnlockWindowModel) { is.A<WindowModel>(); }
DESCRIBE(TrickUnlockWindow) {
    is.A<Window<TrickUnlockWindowModel>>();
    is.Injected<&TrickUnlockWindow::_items, &TrickUnlockWindow::_localization>();
    is.Stored<&TrickUnlockWindow::_pack>("Pack");
    is.Stored<&TrickUnlockWindow::_name>("Name");
    is.Stored<&TrickUnlockWindow::_description>("Description");
}

Task<> TrickUnlockWindow::OnInitialize() {
    // An item named "undo" gets the keys "trick.undo.name" and "trick.undo.desc".
    const std::string texts = "trick." + Model()->TrickItem.Load()->Name;
    _name->UpdateText(ToUpper(_localization->Localize(texts + ".name")));
    _description->UpdateKey(texts + ".desc");
    _pack->Setup(ConsumablePack(Model()->TrickItem, Model()->Amount));
    return WindowView::OnInitialize();
}

Task<> TrickUnlockWindow::HideInitiation(CancelToken token) {
    // Comes before the base class hides the window, so the grant does not depend on the closing
    // being finished.
    _items->Apply({{ConsumablePack(Model()->TrickItem, Model()->Amount)}, "on_level", {}, FlyFrom("fly.item.spawn")});
    return WindowView::HideInitiation(std::move(token));
}

}  // namespace Game
