#include "Engine/Interface/Button.h"

#include "Engine/Interface/Canvas.h"
#include "Engine/Scene/Scene.h"

namespace Engine {

DESCRIBE(Selectable) {
    is.A<Component>();
    is.Stored<&Selectable::Picture>("Picture");
    is.Stored<&Selectable::PressedSprite>("PressedSprite");
    is.Stored<&Selectable::DisabledSprite>("DisabledSprite");
    is.Stored<&Selectable::Content>("Content");
    is.Stored<&Selectable::PressedOffset>("PressedOffset");
    is.Stored<&Selectable::PressedScale>("PressedScale");
    is.Stored<&Selectable::DisabledColour>("DisabledColour");
    is.Stored<&Selectable::IsInteractable>("IsInteractable");
}

DESCRIBE(Button) { is.A<Selectable>(); }

DESCRIBE(Toggle) {
    is.A<Selectable>();
    is.Stored<&Toggle::WhenOn>("WhenOn");
    is.Stored<&Toggle::WhenOff>("WhenOff");
    is.Stored<&Toggle::Group>("Group");
    is.Stored<&Toggle::AllowsNone>("AllowsNone");
    is.Stored<&Toggle::_isOn>("IsOn");
}

bool Selectable::IsUsable() const {
    if (!IsInteractable || !IsActive()) return false;
    for (const SceneObject* object = &Owner(); object; object = object->Parent()) {
        const auto* group = object->Get<CanvasGroup>();
        if (!group) continue;
        if (!group->IsInteractable) return false;
        if (group->IgnoresParentGroups) break;
    }
    return true;
}

void Selectable::OnPointerDown(const PointerEvent&) { SetPressed(IsUsable()); }
void Selectable::OnPointerUp(const PointerEvent&) { SetPressed(false); }
void Selectable::OnDisabled() { SetPressed(false); }

void Selectable::SetPressed(bool isPressed) {
    if (std::exchange(_isPressed, isPressed) != isPressed) OnPressedChanged(isPressed);
}

/// Every look is put on over the normal one, and taken off again.
void Selectable::OnLateUpdate() {
    const bool isDisabled = !IsUsable(), isPressed = _isPressed && !isDisabled;
    if (isPressed == _looksPressed && isDisabled == _looksDisabled) return;
    Transform& place = GetTransform();
    if (_looksPressed) {
        place.SetLocalScale(_normalScale);
        if (Content) Content->GetTransform().SetLocalPosition(_normalPosition);
    }
    if (Picture && (_looksPressed || _looksDisabled)) {
        Picture->sprite = _normalSprite;
        Picture->colour = _normalColour;
    }
    _looksPressed = isPressed;
    _looksDisabled = isDisabled;
    if (Picture && (isPressed || isDisabled)) {
        _normalSprite = Picture->sprite;
        _normalColour = Picture->colour;
        if (const auto& sprite = isPressed ? PressedSprite : DisabledSprite) Picture->sprite = sprite;
        if (isDisabled && DisabledColour) Picture->colour = *DisabledColour;
    }
    if (isPressed) {
        _normalScale = place.LocalScale();
        place.SetLocalScale(_normalScale * PressedScale);
        if (Content) {
            _normalPosition = Content->GetTransform().LocalPosition();
            Content->GetTransform().SetLocalPosition(_normalPosition + PressedOffset);
        }
    }
}

void Toggle::SetSilently(bool isOn) {
    _isOn = isOn;
    if (WhenOn) WhenOn->SetActive(isOn);
    if (WhenOff) WhenOff->SetActive(!isOn);
    if (!isOn || !Group) return;
    for (const auto& root : GetScene().Roots()) {
        for (Toggle* other : root->GetAllInChildren<Toggle>(IncludeInactive)) {
            if (other != this && other->Group == Group) other->Set(false);
        }
    }
}

void Toggle::Set(bool isOn) {
    if (isOn == _isOn) return;
    SetSilently(isOn);
    OnChanged(isOn);
}

void Toggle::OnPointerClick(const PointerEvent&) {
    if (IsUsable() && (AllowsNone || !_isOn)) Set(!_isOn);
}

}  // namespace Engine
