#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Moves its target from the parent's origin towards an offset. An animation changes "Transition", the fraction of the
/// distance, so the same animation can be used for any distance.
class PositionOffsetLerp final : public Component {
    DESCRIBED(PositionOffsetLerp)
public:
    void SetOffset(Vector2 offset) { _offset = offset; }
    void OnLateUpdate() override {
        if (_target) _target->GetTransform().SetLocalPosition(_offset * std::clamp(_transition, 0.0f, 1.0f));
    }

private:
    Link<SceneObject> _target;
    Vector2 _offset;
    float _transition = 0;
};
DESCRIBE(PositionOffsetLerp) {
    is.A<Component>();
    is.Stored<&PositionOffsetLerp::_target>("Target");
    is.Stored<&PositionOffsetLerp::_offset>("Offset");
    is.Stored<&PositionOffsetLerp::_transition>("Transition");
    is.Callable<&PositionOffsetLerp::SetOffset>("SetOffset");
}

}  // namespace Core
