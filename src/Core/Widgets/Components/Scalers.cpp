#include "Core/Core.h"
#include "Engine/Basics/Curve.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Interface/Image.h"

namespace Core {

/// Scales the children of a column down equally if they are too high for it.
class Autoscale final : public Component {
    DESCRIBED(Autoscale)
    void OnLateUpdate() override {
        const SceneObject& column = _parent ? *_parent : Owner();
        const float available = column.GetTransform().Size().y;
        float needed = 0;
        for (const auto& child : column.Children()) needed += child->GetTransform().Size().y;
        if (needed <= available * 1.00001f) return;
        const float scale = available / needed;
        for (const auto& child : column.Children()) {
            Transform& transform = child->GetTransform();
            transform.SetLocalScale(scale);
            transform.SetSize({transform.Size().x, transform.Size().y * scale});
        }
    }
    Link<SceneObject> _parent;  // the column; by default this object
};
DESCRIBE(Autoscale) {
    is.A<Component>();
    is.Stored<&Autoscale::_parent>("Parent");
}

/// Scales its image to cover another rectangle, without changing the image's proportions.
class ImageToRectScaler final : public Component {
    DESCRIBED(ImageToRectScaler)
    void OnEnabled() override { OnUpdate(); }
    void OnUpdate() override {
        auto* image = Owner().Get<Image>();
        if (!image || !_targetRect) return;
        image->SetNativeSize();
        const Vector2 ratios = _targetRect->GetTransform().Size() / GetTransform().Size();
        GetTransform().SetLocalScale(std::max(ratios.x, ratios.y));
    }
    Link<SceneObject> _targetRect;
};
DESCRIBE(ImageToRectScaler) {
    is.A<Component>();
    is.Stored<&ImageToRectScaler::_targetRect>("TargetRect");
}

/// Scales its object by the screen's aspect ratio (width / height), as defined by a curve.
class AnimationCurveScaler final : public Component {
    DESCRIBED(AnimationCurveScaler)
    void OnEnabled() override { OnUpdate(); }
    void OnUpdate() override {
        const Vector2 screen = Current<Display>().Size();
        GetTransform().SetLocalScale(_curve.At(screen.x / screen.y));
    }
    Curve _curve;
};
DESCRIBE(AnimationCurveScaler) {
    is.A<Component>();
    is.Stored<&AnimationCurveScaler::_curve>("Curve");
}

}  // namespace Core
