#include "Core/Screens/HUD/VeilWidget.h"

#include "Core/Screens/Anchors/Highlight.h"

namespace Core {

DESCRIBE(VeilWidget) {
    is.A<Component>();
    is.On<&VeilWidget::OnVisibility>(WidgetVisibilityEvent::UPDATE);
}

void VeilWidget::OnVisibility(const WidgetVisibilityEvent& event) {
    const bool isOverVeil = event.VisibilityController->GetWidgetVisibility(Owner().Name) == WidgetState::Veil;
    if (std::exchange(_isOverVeil, isOverVeil) == isOverVeil) return;
    _lift = isOverVeil ? CreateHighlight(Owner(), "UI", 50, false) : Handle();
    if (auto* animator = Owner().Get<Animator>()) animator->Play(isOverVeil ? "Show" : "Hide");
}

}  // namespace Core
