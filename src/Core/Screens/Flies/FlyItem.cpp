/*
 * Swaps the icon of a flying object and falls back to the one its template came with, which
 * `OnCreated` must have saved before the first `SetIcon`.
 */
#include "Core/Screens/Flies/FlyItem.h"

#include "Engine/Graphics/Canvas.h"

namespace Core {

DESCRIBE(UIFlyItem) {
    is.A<Component>();
    is.A<IFlyItem>();
    is.Stored<&UIFlyItem::_view>("View");
    is.Stored<&UIFlyItem::_imageIcon>("Icon");
    is.Stored<&UIFlyItem::_isNativeSize>("NativeSize");
    is.Stored<&UIFlyItem::_spriteIcon>("SpriteIcon");
    is.Stored<&UIFlyItem::_flySound>("FlySound");
    is.Stored<&UIFlyItem::_landSound>("LandSound");
}

void UIFlyItem::OnCreated() {
    if (_spriteIcon) _ownIcon = _spriteIcon->sprite;
    // Comes second, so the image's icon wins if both are set.
    if (_imageIcon) _ownIcon = _imageIcon->sprite;
}

void UIFlyItem::SetIcon(std::shared_ptr<const Sprite> sprite) {
    if (!sprite) sprite = _ownIcon;
    if (_spriteIcon) _spriteIcon->sprite = sprite;
    if (!_imageIcon) return;
    _imageIcon->sprite = std::move(sprite);
    if (_isNativeSize) _imageIcon->SetNativeSize();
}

void UIFlyItem::OnFlyStart() {
    // Hides the object while it waits for its delay at the starting point. This class never raises
    // the alpha again.
    if (auto* group = Owner().Get<CanvasGroup>()) group->Alpha = 0;
}

Vector2 UIFlyItem::GetVisualCenter() const {
    return _view ? GetTransform().Position() - _view->GetTransform().Position() : Vector2{};
}

}  // namespace Core
