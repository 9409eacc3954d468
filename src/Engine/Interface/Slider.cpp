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

/// Stretches an object between two parts of its parent's width, from 0 to 1. It follows when the parent is resized.
void Span(SceneObject& object, float from, float to) {
    Transform& place = object.GetTransform();
    const float width = from == to ? place.Size().x : 0;
    place.SetAnchors({from, place.AnchorMin().y}, {to, place.AnchorMax().y});
    place.SetSizeDelta({width, place.SizeDelta().y});
    place.SetAnchoredPosition({0, place.AnchoredPosition().y});
}

}  // namespace

void Slider::Set(float value) {
    const float before = _value;
    SetSilently(value);
    if (_value != before) OnChanged(_value);
}

void Slider::SetSilently(float value) {
    _value = std::max(std::min(IsWhole ? std::round(value) : value, Max), Min);
    const float part = Max > Min ? (_value - Min) / (Max - Min) : 0;
    if (Fill) {
        Fill->SetActive(part > 0);
        if (part > 0) Span(*Fill, 0, part);
    }
    if (Knob) Span(*Knob, part, part);
}

void Slider::Follow(const PointerEvent& event) {
    if (!IsUsable()) return;
    const SceneObject& track = Knob ? *Knob->Parent() : Fill ? *Fill->Parent() : Owner();
    const Rect room = track.GetTransform().LocalRect();
    if (room.size.x <= 0) return;
    const float part = (event.PositionOn(track).x - room.min.x) / room.size.x;
    Set(Lerp(Min, Max, std::clamp(part, 0.0f, 1.0f)));
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    Follow(event);
}

}  // namespace Engine
