#pragma once

#include "Engine/Interface/Button.h"

namespace Engine {

/// A value that the player drags, or a bar that only shows it.
class Slider final : public Selectable, public IDragHandler {
    DESCRIBED(Slider)
public:
    float Least = 0;
    float Most = 1;
    bool IsWhole = false;
    Link<SceneObject> Fill;  ///< stretches from the left end to the value
    Link<SceneObject> Knob;  ///< stands at the value
    float FillMargin = 0;    ///< how much narrower the full fill is than the slider

    Signal<float> OnChanged;

    float Value() const { return _value; }
    void Set(float value);

    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnCreated() override { Show(); }
    void OnRectChanged() override { Show(); }

private:
    void Follow(Vector2 screenPoint);
    void Show();
    float _value = 0;
};

}  // namespace Engine
