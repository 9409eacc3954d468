#include "Engine/Interface/Slider.h"

#include "Engine/Graphics/Camera.h"

namespace Engine {

DESCRIBE(Slider) {
    is.A<Selectable>();
    is.Stored<&Slider::Least>("Least");
    is.Stored<&Slider::Most>("Most");
    is.Stored<&Slider::IsWhole>("IsWhole");
    is.Stored<&Slider::Fill>("Fill");
    is.Stored<&Slider::Knob>("Knob");
    is.Stored<&Slider::FillMargin>("FillMargin");
    is.Stored<&Slider::_value>("Value");
}

void Slider::Set(float value) {
    value = std::clamp(IsWhole ? std::round(value) : value, Least, Most);
    if (std::exchange(_value, value) == value) return;
    Show();
    OnChanged(value);
}

void Slider::Show() {
    const float part = Most > Least ? (_value - Least) / (Most - Least) : 0;
    const float width = GetTransform().Size().x - FillMargin;
    if (Fill) {
        Transform& fill = Fill->GetTransform();
        fill.SetSize({width * part, fill.Size().y});
        Fill->SetActive(part > 0);
    }
    if (Knob) {
        Transform& knob = Knob->GetTransform();
        knob.SetAnchors({0, knob.AnchorMin().y}, {0, knob.AnchorMax().y});
        knob.SetAnchoredPosition({FillMargin / 2 + width * part, knob.AnchoredPosition().y});
    }
}

void Slider::Follow(Vector2 screenPoint) {
    const Camera* camera = Camera::Of(Owner().Layer);
    if (!camera || !IsUsable()) return;
    const Rect rect = GetTransform().LocalRect();
    const float x = GetTransform().ToLocal(camera->ScreenToWorld(screenPoint)).x;
    Set(Lerp(Least, Most, std::clamp((x - rect.min.x) / std::max(rect.size.x, 1.0f), 0.0f, 1.0f)));
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    Follow(event.position);
}

void Slider::OnDrag(const PointerEvent& event) { Follow(event.position); }

}  // namespace Engine
