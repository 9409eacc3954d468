#include "Game/Tricks/TrickUnlockWindow.h"

namespace Game {

DESCRIBE(TrickUnlockWindowModel) { is.A<WindowModel>(); }
DESCRIBE(TrickUnlockWindow) {
    is.A<Window<TrickUnlockWindowModel>>();
    is.Stored<&TrickUnlockWindow::_pack>("Pack");
    is.Stored<&TrickUnlockWindow::_name>("Name");
    is.Stored<&TrickUnlockWindow::_description>("Description");
}

Task<> TrickUnlockWindow::OnInitialize() {
    const std::string texts = "trick." + Model()->TrickItem.Load()->Name;
    _name->UpdateKey(texts + ".name");
    _description->UpdateKey(texts + ".desc");
    _pack->Setup(ConsumablePack(Model()->TrickItem, Model()->Amount));
    return WindowView::OnInitialize();
}

}  // namespace Game
