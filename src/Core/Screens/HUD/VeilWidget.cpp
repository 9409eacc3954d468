#include "Core/Screens/HUD/VeilWidget.h"

#include "Core/Screens/Anchors/Highlight.h"

namespace Core {

DESCRIBE(VeilWidget) { is.A<WidgetComponent>(); }

void VeilWidget::OnWidgetVisible(const IWidgetVisibilityController& controller) {
    const bool isOverVeil = controller.GetWidgetVisibility(Owner().Name) == WidgetState::Veil;
    if (std::exchange(_isOverVeil, isOverVeil) == isOverVeil) return;
    constexpr int overWindows = 50;
    _lift = isOverVeil ? CreateHighlight(Owner(), "UI", overWindows, false) : Handle();
    if (auto* animator = Owner().Get<Animator>()) animator->Play(isOverVeil ? "Show" : "Hide");
}

}  // namespace Core
