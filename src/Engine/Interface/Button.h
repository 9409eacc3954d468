#pragma once

#include "Engine/Basics/Signal.h"
#include "Engine/Input/Pointer.h"
#include "Engine/Interface/Image.h"

namespace Engine {

/// The base class of everything that the player can use, such as buttons, toggles and sliders. It only reacts while it
/// and all groups around it are interactable.
class Selectable : public Component, public IPointerDownHandler, public IPointerUpHandler, public IPointerHoverHandler {
    DESCRIBED(Selectable)
public:
    bool IsInteractable = true;
    bool IsUsable() const;  ///< active and interactable, like all groups around it

    /// Whether a pointer holds it down and has not left it.
    bool IsPressed() const { return _isPressed; }
    Signal<bool> OnPressedChanged;

    // ---- Appearance when pressed or disabled. Members that are not set change nothing ----

    Link<Image> Picture;  ///< by default the one on the same object
    std::shared_ptr<const Sprite> PressedSprite;
    std::shared_ptr<const Sprite> DisabledSprite;
    std::optional<Colour> DisabledColour;

    Link<SceneObject> Content;  ///< object that moves by `PressedOffset` during a press
    Vector2 PressedOffset;
    float PressedScale = 1;

    /// The object's scale without the effect of a press. Animations must use it for the scale that they restore later.
    Vector2 RestingScale() const;

    std::vector<Link<Visual>> Lettering;      ///< texts and icons on it
    std::optional<Colour> DisabledLettering;  ///< colour of `Lettering` while disabled; texts then lose their shadow

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void OnDisabled() override;
    void OnLateUpdate() override;

private:
    enum class Look { Normal, Pressed, Disabled };
    void SetPressed(bool isPressed);
    void ApplyLook(Look look);
    void Squeeze(float amount);
    template<class T> void Replace(Component& owner, T& value, const std::type_identity_t<T>& replacement);

    std::optional<int> _heldBy;  // ID of the pointer that holds it down
    bool _isPressed = false;
    double _pressedAt = -1;   // time of the last press, or negative
    double _releasedAt = -1;  // time when it last stopped looking pressed, or negative

    Look _look = Look::Normal;
    std::vector<std::function<void()>> _undoLook;
    float _squeeze = 0;  // how much of `PressedScale` is applied: 1 while pressed, then swinging back to 0
    Vector2 _normalScale;
    Vector2 _squeezedScale;
};

class Button : public Selectable, public IPointerClickHandler {
    DESCRIBED(Button)
public:
    Signal<> OnClick;
    std::optional<Signal<>> InsteadOfClick;  ///< if set, raised instead of `OnClick`, e.g. to explain a locked button

    void OnPointerClick(const PointerEvent&) override {
        if (IsUsable()) (InsteadOfClick ? *InsteadOfClick : OnClick)();
    }
};

}  // namespace Engine
