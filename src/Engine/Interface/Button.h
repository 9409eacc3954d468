#pragma once

#include "Engine/Basics/Signal.h"
#include "Engine/Input/Pointer.h"
#include "Engine/Interface/Image.h"

namespace Engine {

/// What the player can use: a button, a switch, a slider. It answers only while it and every group around it do.
class Selectable : public Component, public IPointerDownHandler, public IPointerUpHandler, public IPointerHoverHandler {
    DESCRIBED(Selectable)
public:
    bool IsInteractable = true;
    bool IsUsable() const;  ///< interactable, with all groups around it

    /// A finger holds it, and has not slid off.
    bool IsPressed() const { return _isPressed; }
    Signal<bool> OnPressedChanged;

    // ---- How it looks when it is pressed, and when it can't be used. What isn't given stays as it is ----

    Link<Image> Picture;  ///< by default the one beside it
    std::shared_ptr<const Sprite> PressedSprite;
    std::shared_ptr<const Sprite> DisabledSprite;
    std::optional<Colour> DisabledColour;

    Link<SceneObject> Content;  ///< what lies on it, and sinks with it
    Vector2 PressedOffset;
    float PressedScale = 1;

    /// The object's scale without what a press does to it. Whoever moves it and puts it back asks for this one.
    Vector2 RestingScale() const;

    std::vector<Link<Visual>> Lettering;  ///< texts and icons on it; they lose their shadow when it is disabled
    std::optional<Colour> DisabledLettering;

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void OnDisabled() override;
    void OnLateUpdate() override;

private:
    enum class Look { Normal, Pressed, Disabled };
    void SetPressed(bool isPressed);
    void Wear(Look look);
    void Squeeze(float part);
    template<class T> void Replace(Component& owner, T& value, const std::type_identity_t<T>& other);

    std::optional<int> _heldBy;  // a pointer
    bool _isPressed = false;
    double _pressedAt = -1;
    double _letGoAt = -1;

    Look _look = Look::Normal;
    std::vector<std::function<void()>> _takeOff;
    float _squeeze = 0;  // how much of the pressed scale it has
    Vector2 _normalScale;
    Vector2 _squeezedScale;
};

class Button : public Selectable, public IPointerClickHandler {
    DESCRIBED(Button)
public:
    Signal<> OnClick;
    std::optional<Signal<>> InPlaceOfClick;  ///< while it is set: a locked button tells why it is locked

    void OnPointerClick(const PointerEvent&) override {
        if (IsUsable()) (InPlaceOfClick ? *InPlaceOfClick : OnClick)();
    }
};

}  // namespace Engine
