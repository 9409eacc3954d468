/*
 * Mirrors parts of a scene when the language changes between Arabic and another one. The base
 * class tracks the current state and calls `Validate` only on a transition, since each
 * implementation is a toggle that works on the present values and stores no original.
 */
#include "Core/Texts/RightToLeft.h"

#include <cmath>

#include "Engine/Graphics/Layout.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Text/Label.h"

namespace Core {

DESCRIBE(RTLComponent) {
    is.A<Component>();
    is.A<ILocalizable>();
    is.Injected<&RTLComponent::_manager>(Optional);
    is.InjectedBy<&RTLComponent::Inject>();
}
DESCRIBE(RTLTransform) { is.A<RTLComponent>(); }
DESCRIBE(RTLChildOrder) { is.A<RTLComponent>(); }
DESCRIBE(RTLPositions) { is.A<RTLComponent>(); }
DESCRIBE(NonMirrored) {
    is.A<Component>();
    is.Stored<&NonMirrored::_scale>("Scale");
}

void RTLComponent::Inject() {
    if (!_manager) return;
    _registration = _manager->AddLocalizable(*this);
    Localize();
}

void RTLComponent::Localize() {
    const bool isRightToLeft = _manager->Locale() == Locale::AR;
    // From English to German nothing happens; from English to Arabic mirrors, and the way back
    // calls `Validate` again to restore.
    if (std::exchange(_isMirrored, isRightToLeft) != isRightToLeft) Validate();
}

void RTLTransform::Validate() { GetTransform().SetLocalScale(GetTransform().LocalScale() * Vector2{-1, 1}); }

void RTLChildOrder::Validate() {
    // Iterates over a copy, because moving a child changes the list. Moving a, b and c to the
    // front in turn gives c, b, a.
    const std::vector<std::shared_ptr<SceneObject>> children(Owner().Children().begin(), Owner().Children().end());
    for (const auto& child : children) child->SetAsFirstSibling();
}

/// Leaves children in the middle where they are, including those that are only off-centre because of a shadow at one
/// side.
void RTLPositions::Validate() {
    if (auto* grid = Owner().Get<GridLayout>()) {
        grid->Start.x = 1 - grid->Start.x;
        return;
    }
    const Rect area = GetTransform().LocalRect();
    // The tolerance is 1% of the width: in an area 500 wide, a child less than 5 from the middle
    // stays.
    const float middle = area.Center().x, maxShadow = area.size.x / 100;
    for (const auto& child : Owner().Children()) {
        // Precedes the check of the position, so that text in centred children is mirrored too.
        if (auto* label = child->Get<Label>()) label->Alignment.x = 1 - label->Alignment.x;
        Transform& transform = child->GetTransform();
        const float center = transform.LocalPosition().x + transform.LocalRect().Center().x;
        if (!transform.HasRect() || std::abs(center - middle) < maxShadow) continue;
        const Vector2 min = transform.AnchorMin(), max = transform.AnchorMax();
        // The two ends swap roles, which keeps the minimum below the maximum: 0 to 0.25 becomes
        // 0.75 to 1.
        transform.SetAnchors({1 - max.x, min.y}, {1 - min.x, max.y});
        transform.SetPivot({1 - transform.Pivot().x, transform.Pivot().y});
        transform.SetAnchoredPosition(transform.AnchoredPosition() * Vector2{-1, 1});
    }
}

void NonMirrored::AdjustScale() {
    Vector2 scale = _scale;
    for (const SceneObject* parent = Owner().Parent(); parent; parent = parent->Parent()) {
        const Vector2 outer = parent->GetTransform().LocalScale();  // 0 before an animation enlarges it
        // Only the signs count, so a parent scaled to 0 doesn't make the object vanish for good,
        // and two mirrored parents cancel out.
        scale = scale * Vector2{outer.x < 0 ? -1.0f : 1, outer.y < 0 ? -1.0f : 1};
    }
    GetTransform().SetLocalScale(scale);
}

}  // namespace Core
