/*
 * Turns pointer events and the usable state of a control into a visible look. The pointer handlers
 * only record who holds it and whether it counts as pressed; in OnLateUpdate, this state selects a
 * look for ApplyLook and an amount for Squeeze. Replaced sprites and colours and the moved content
 * leave undo steps in _undoLook, which run before another look is applied. The scale is tracked
 * separately, because it keeps swinging after the pressed look has ended.
 */
#include "Engine/Interface/Button.h"

#include <cmath>
#include <ranges>

#include "Engine/Basics/Context.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Loop/Loop.h"
#include "Engine/Text/Label.h"

namespace Engine {

DESCRIBE(Selectable) {
    is.A<Component>();
    is.Stored<&Selectable::IsInteractable>("IsInteractable");
    is.Stored<&Selectable::Picture>("Picture");
    is.Stored<&Selectable::PressedSprite>("PressedSprite");
    is.Stored<&Selectable::DisabledSprite>("DisabledSprite");
    is.Stored<&Selectable::DisabledColour>("DisabledColour");
    is.Stored<&Selectable::Content>("Content");
    is.Stored<&Selectable::PressedOffset>("PressedOffset");
    is.Stored<&Selectable::PressedScale>("PressedScale");
    is.Stored<&Selectable::Lettering>("Lettering");
    is.Stored<&Selectable::DisabledLettering>("DisabledLettering");
}

DESCRIBE(Button) {
    is.A<Selectable>();
    is.Stored<&Button::OnClick>("OnClick");
}

namespace {

/// The minimum time for which a press is visible, in seconds. Otherwise, a quick tap might never be drawn.
constexpr double MinPressTime = 0.08;

/// Returns how much of the squeeze is left this many seconds after the release. It overshoots slightly.
float Swing(double seconds) {
    // The result starts at 1, crosses 0 after a third of the time and is negative from there on:
    // at 0.125 seconds, time is 0.5 and the result 0.25 * cos(0.75 pi), about -0.18. From 0.25
    // seconds on, it is exactly 0, so that Squeeze leaves the scale alone.
    constexpr double Length = 0.25;
    const auto time = static_cast<float>(seconds / Length);
    return time >= 1 ? 0 : (1 - time) * (1 - time) * std::cos(time * 1.5f * std::numbers::pi_v<float>);
}

}  // namespace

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

void Selectable::OnPointerDown(const PointerEvent& event) {
    // The pointer is remembered even if the control is not usable now, so OnPointerEnter can still
    // press it later.
    _heldBy = event.id;
    SetPressed(IsUsable());
}

void Selectable::OnPointerUp(const PointerEvent&) {
    _heldBy.reset();
    SetPressed(false);
}

void Selectable::OnPointerEnter(const PointerEvent& event) {
    if (_heldBy == event.id) SetPressed(IsUsable());
}

void Selectable::OnPointerExit(const PointerEvent& event) {
    if (_heldBy == event.id) SetPressed(false);
}

void Selectable::OnDisabled() {
    _heldBy.reset();
    SetPressed(false);
    ApplyLook(Look::Normal);
    Squeeze(0);
}

void Selectable::SetPressed(bool isPressed) {
    if (isPressed) _pressedAt = Current<Loop>().UnscaledTime();
    if (std::exchange(_isPressed, isPressed) != isPressed) OnPressedChanged(isPressed);
}

void Selectable::OnLateUpdate() {
    const double now = Current<Loop>().UnscaledTime();
    // After a press at 10.00 seconds and a release at 10.02, it looks pressed until 10.08.
    // ApplyLook sets _releasedAt only when that look ends, so it has to run before Squeeze.
    const bool looksPressed = _isPressed || (_pressedAt >= 0 && now < _pressedAt + MinPressTime);
    ApplyLook(!IsUsable() ? Look::Disabled : looksPressed ? Look::Pressed : Look::Normal);
    Squeeze(_look == Look::Pressed ? 1 : _releasedAt >= 0 ? Swing(now - _releasedAt) : 0);
}

/// Replaces a value until the look changes. If other code has set the value by then, it is not restored.
template<class T> void Selectable::Replace(Component& owner, T& value, const std::type_identity_t<T>& replacement) {
    const T original = std::exchange(value, replacement);
    _undoLook.push_back([owner = Link<Component>(&owner), &value, original, replacement] {
        if (owner && value == replacement) value = original;
    });
}

void Selectable::ApplyLook(Look look) {
    if (look == _look) return;
    if (_look == Look::Pressed) _releasedAt = Current<Loop>().UnscaledTime();
    _look = look;
    // Runs backwards because one value can be replaced twice, such as the colour of a picture that
    // is also in Lettering. Each undo expects to find its own replacement; in forward order, the
    // first would not match and the second would leave DisabledColour behind.
    for (const auto& undo : std::exchange(_undoLook, {}) | std::views::reverse) undo();
    if (look == Look::Normal) return;

    if (Image* picture = Picture ? Picture.Get() : Owner().Get<Image>()) {
        const auto& sprite = look == Look::Pressed ? PressedSprite : DisabledSprite;
        if (sprite) Replace(*picture, picture->sprite, sprite);
        if (look == Look::Disabled && DisabledColour) Replace(*picture, picture->colour, *DisabledColour);
    }
    if (look == Look::Pressed && Content) {
        // Adds an offset instead of restoring a saved position, so that movement by other code
        // during the press is kept.
        const auto move = [content = Content](Vector2 offset) {
            if (!content) return;
            Transform& transform = content->GetTransform();
            transform.SetLocalPosition(transform.LocalPosition() + offset);
        };
        move(PressedOffset);
        _undoLook.push_back([move, back = -PressedOffset] { move(back); });
    }
    if (look == Look::Disabled && DisabledLettering) {
        for (const Link<Visual>& visual : Lettering) {
            if (!visual) continue;
            Replace(*visual, visual->colour, *DisabledLettering);
            if (auto* label = dynamic_cast<Label*>(visual.Get())) Replace(*label, label->Shadow, std::nullopt);
        }
    }
}

/// If other code has changed the scale during a squeeze, returns that scale.
Vector2 Selectable::RestingScale() const {
    const Vector2 scale = GetTransform().LocalScale();
    return _squeeze != 0 && scale == _squeezedScale ? _normalScale : scale;
}

void Selectable::Squeeze(float amount) {
    if (amount == _squeeze) return;
    // Must come before the new values are stored, since RestingScale compares the current scale
    // with that of the previous squeeze. A scale set by other code in between becomes the new
    // normal one.
    _normalScale = RestingScale();
    _squeeze = amount;
    _squeezedScale = _normalScale * Lerp(1, PressedScale, amount);
    GetTransform().SetLocalScale(_squeezedScale);
}

}  // namespace Engine
