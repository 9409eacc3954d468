#pragma once

#include "Engine/Interface/Button.h"

namespace Engine {

/// A value that the player can drag, or a bar that only shows it.
class Slider final : public Selectable, public IDragHandler {
    DESCRIBED(Slider)
public:
    float Min = 0;
    float Max = 1;
    bool IsWhole = false;
    Link<SceneObject> Fill;  ///< covers its parent from the left end to the value
    Link<SceneObject> Knob;  ///< placed at the value

    Signal<float> OnChanged;

    float Value() const { return _value; }
    void Set(float value);
    void SetSilently(float value);

    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override { Follow(event); }
    bool WantsDrag(Vector2 direction) const override { return std::abs(direction.x) >= std::abs(direction.y); }
    void OnCreated() override { SetSilently(_value); }

private:
    void Follow(const PointerEvent& event);
    float _value = 0;
};

}  // namespace Engine
