#pragma once

#include "Engine/Input/Input.h"
#include "Engine/Interface/Image.h"
#include "Engine/Signal.h"

namespace Engine {

/// What the player can use: a button, a switch, a slider. It answers only while it and every group around it do.
class Selectable : public Component, public IPointerDownHandler, public IPointerUpHandler {
    DESCRIBED(Selectable)
public:
    Link<Image> Picture;
    std::shared_ptr<const Sprite> PressedSprite;
    std::shared_ptr<const Sprite> DisabledSprite;
    Link<SceneObject> Content;     ///< what lies on the button, and sinks with it
    Vector2 PressedOffset;
    float PressedScale = 1;
    std::optional<Colour> DisabledColour;

    bool IsInteractable = true;
    bool IsUsable() const;  ///< interactable, with all groups around it
    bool IsPressed() const { return _isPressed; }

    Signal<bool> OnPressedChanged;

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnDisabled() override;
    void OnLateUpdate() override;

private:
    void SetPressed(bool isPressed);

    bool _isPressed = false;
    bool _looksPressed = false;
    bool _looksDisabled = false;
    std::shared_ptr<const Sprite> _normalSprite;
    Colour _normalColour;
    Vector2 _normalScale;
    Vector2 _normalPosition;
};

class Button : public Selectable, public IPointerClickHandler {
    DESCRIBED(Button)
public:
    Signal<> OnClick;

    void OnPointerClick(const PointerEvent&) override {
        if (IsUsable()) OnClick();
    }
};

/// A switch. Those with the same group let only one be on.
class Toggle final : public Selectable, public IPointerClickHandler {
    DESCRIBED(Toggle)
public:
    Link<SceneObject> WhenOn;   ///< shown while it is on
    Link<SceneObject> WhenOff;
    Link<SceneObject> Group;    ///< any object that they share
    bool AllowsNone = true;     ///< tapping the one that is on turns it off

    Signal<bool> OnChanged;

    bool IsOn() const { return _isOn; }
    void Set(bool isOn);
    void SetSilently(bool isOn);

    void OnCreated() override { SetSilently(_isOn); }
    void OnPointerClick(const PointerEvent&) override;

private:
    bool _isOn = false;
};

}  // namespace Engine
