/*
 * Shows a pack's amount at once, and its item's picture as soon as that has loaded.
 */
#include "Core/Lists/PackView.h"

namespace Core {

DESCRIBE(PackView) {
    is.A<ListViewComponent<Pack>>();
    is.Stored<&PackView::_image>("Image");
    is.Stored<&PackView::_label>("Label");
}

Task<> PackView::OnInitialize(CancelToken token) {
    _label->Text = FormatPack(Model, Format::DigitGrouping);
    // An empty ID makes `LoadItemIcon` return the item's main picture.
    const std::string picture = Model.Kind == PackKind::Unlimited ? "unlimited" : "";
    _image->sprite = co_await LoadItemIcon(Model.Reference, picture, token);
}

}  // namespace Core
