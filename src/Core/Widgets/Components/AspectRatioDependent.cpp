#include "Core/Core.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// A position or scale between `ValueA` and `ValueB` that depends on the aspect ratio of the screen.
struct DrivenVector {
    DESCRIBED_STRUCT(DrivenVector)
    Vector2 ValueA;  ///< up to an aspect ratio of 4:3, and in portrait format
    Vector2 ValueB;  ///< from an aspect ratio of 7:3
    Signal<> Changed;
};
DESCRIBE(DrivenVector) {
    is.Stored<&DrivenVector::ValueA>("ValueA");
    is.Stored<&DrivenVector::ValueB>("ValueB");
    is.Stored<&DrivenVector::Changed>("Changed");
}

/// Sets the position or scale of its object by the aspect ratio of the screen.
///
///     "AspectRatioDependent": { "Scale": { "ValueA": [1, 1], "ValueB": [1.4, 1.4], "Changed": ["#Map.Refresh"] } }
class AspectRatioDependent final : public Component {
    DESCRIBED(AspectRatioDependent)
public:
    void OnEnabled() override { OnUpdate(); }
    void OnUpdate() override {
        const float aspect = GetAspectRatio();
        if (std::exchange(_cachedAspect, aspect) == aspect) return;
        const auto apply = [&](const std::optional<DrivenVector>& driven, void (Transform::*set)(Vector2)) {
            if (!driven) return;
            (GetTransform().*set)(Lerp(driven->ValueA, driven->ValueB, aspect));
            driven->Changed();
        };
        apply(_drivenPosition, &Transform::SetLocalPosition);
        apply(_drivenScale, &Transform::SetLocalScale);
    }

private:
    static float GetAspectRatio() {
        constexpr float MIN_RATIO = 4.0f / 3, MAX_RATIO = 7.0f / 3;
        const Vector2 screen = Current<Display>().Size();
        return std::clamp((screen.x / screen.y - MIN_RATIO) / (MAX_RATIO - MIN_RATIO), 0.0f, 1.0f);
    }

    std::optional<DrivenVector> _drivenPosition;
    std::optional<DrivenVector> _drivenScale;
    std::optional<float> _cachedAspect;
};
DESCRIBE(AspectRatioDependent) {
    is.A<Component>();
    is.Stored<&AspectRatioDependent::_drivenPosition>("Position");
    is.Stored<&AspectRatioDependent::_drivenScale>("Scale");
}

}  // namespace Core
