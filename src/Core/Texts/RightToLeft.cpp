#include "Core/Texts/RightToLeft.h"

#include "Engine/Scene/SceneObject.h"

namespace Core {

DESCRIBE(RTLComponent) {
    is.A<Component>();
    is.A<ILocalizable>();
    is.Injected<&RTLComponent::_manager>();
    is.InjectedBy<&RTLComponent::Inject>();
}
DESCRIBE(RTLTransform) { is.A<RTLComponent>(); }
DESCRIBE(RTLChildOrder) { is.A<RTLComponent>(); }
DESCRIBE(NonMirrored) {
    is.A<Component>();
    is.Stored<&NonMirrored::_scale>("Scale");
}

void RTLComponent::Inject() {
    _registration = _manager->AddLocalizable(*this);
    Localize();
}

void RTLComponent::Localize() {
    const bool rtl = _manager->Locale() == Locale::AR;
    if (std::exchange(_rtl, rtl) != rtl) Validate();
}

void RTLTransform::Validate() { GetTransform().SetLocalScale(GetTransform().LocalScale() * Vector2{-1, 1}); }

void RTLChildOrder::Validate() {
    const std::vector<std::shared_ptr<SceneObject>> children(Owner().Children().begin(), Owner().Children().end());
    for (const auto& child : children) child->SetAsFirstSibling();
}

void NonMirrored::Turn() {
    Vector2 outer{1, 1};
    for (const SceneObject* parent = Owner().Parent(); parent; parent = parent->Parent())
        outer = outer * parent->GetTransform().LocalScale();
    GetTransform().SetLocalScale({outer.x < 0 ? -_scale.x : _scale.x, outer.y < 0 ? -_scale.y : _scale.y});
}

}  // namespace Core
