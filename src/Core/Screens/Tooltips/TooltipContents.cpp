/*
 * Fills the content modules of a tooltip from their injections when they are initialized. Text and
 * button finish at once, whereas the packs are ready when their list has spawned them.
 */
#include "Core/Screens/Tooltips/TooltipContents.h"

namespace Core {

DESCRIBE(TooltipContentText) {
    is.A<UIModule<TooltipContentTextInjection>>();
    is.Stored<&TooltipContentText::_text>("Text");
}
DESCRIBE(TooltipContentButton) {
    is.A<UIModule<TooltipContentButtonInjection>>();
    is.Stored<&TooltipContentButton::_label>("Label");
    is.Stored<&TooltipContentButton::_clickHandler>("ClickHandler");
}
DESCRIBE(TooltipContentPack) {
    is.A<UIModule<TooltipContentPackInjection>>();
    is.Stored<&TooltipContentPack::_packs>("Packs");
}

Task<> TooltipContentText::OnInitialize(CancelToken) {
    _text->UpdateKey(Injection()->Text);
    return Done();
}

Task<> TooltipContentButton::OnInitialize(CancelToken) {
    _label->UpdateKey(Injection()->Text);
    _clickHandler->OnClick = Injection()->Callback;
    return Done();
}

// Passes the token on, since the list may still be spawning when the tooltip is cancelled.
Task<> TooltipContentPack::OnInitialize(CancelToken token) { return _packs->Spawn(Injection()->Packs, token); }

}  // namespace Core
