/*
 * Keeps a number within a range and shows it as the width of one object and the place of another.
 * Presses and drags go through Follow, which turns the pointer's place on the track into a value
 * for Set. Set stores and draws it through SetSilently, then notifies listeners if the stored
 * value differs.
 */
#include "Engine/Interface/Slider.h"

namespace Engine {

DESCRIBE(Slider) {
    is.A<Selectable>();
    is.A<IDragHandler>();
    is.Stored<&Slider::Min>("Min");
    is.Stored<&Slider::Max>("Max");
    is.Stored<&Slider::IsWhole>("IsWhole");
    is.Stored<&Slider::Fill>("Fill");
    is.Stored<&Slider::Knob>("Knob");
    is.Stored<&Slider::_value>("Value");
}

namespace {

/// Stretches an object between two points of its parent's width, from 0 to 1. It follows when the parent is resized.
void Span(SceneObject& object, float from, float to) {
    Transform& transform = object.GetTransform();
    // Equal anchors span no width, so the size delta has to carry the present one, read before the
    // anchors change.
    const float width = from == to ? transform.Size().x : 0;
    transform.SetAnchors({from, transform.AnchorMin().y}, {to, transform.AnchorMax().y});
    transform.SetSizeDelta({width, transform.SizeDelta().y});
    transform.SetAnchoredPosition({0, transform.AnchoredPosition().y});
}

}  // namespace

void Slider::Set(float value) {
    const float oldValue = _value;
    SetSilently(value);
    // Compares stored values, so dragging past an end or within one whole step notifies nobody.
    if (_value != oldValue) OnChanged(_value);
}

void Slider::SetSilently(float value) {
    // Applies Min last, so it wins if the two limits are crossed.
    _value = std::max(std::min(IsWhole ? std::round(value) : value, Max), Min);
    const float position = Max > Min ? (_value - Min) / (Max - Min) : 0;
    if (Fill) {
        Fill->SetActive(position > 0);
        if (position > 0) Span(*Fill, 0, position);
    }
    if (Knob) Span(*Knob, position, position);
}

void Slider::Follow(const PointerEvent& event) {
    if (!IsUsable()) return;
    const SceneObject& track = Knob ? *Knob->Parent() : Fill ? *Fill->Parent() : Owner();
    const Rect rect = track.GetTransform().LocalRect();
    if (rect.size.x <= 0) return;
    const float position = (event.PositionOn(track).x - rect.min.x) / rect.size.x;
    Set(Lerp(Min, Max, std::clamp(position, 0.0f, 1.0f)));
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    Follow(event);
}

}  // namespace Engine
