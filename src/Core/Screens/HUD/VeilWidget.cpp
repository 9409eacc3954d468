/*
 * Decides in every frame whether the widget belongs above the veil of the screen last announced,
 * and touches highlight and animator only when the answer changes.
 */
#include "Core/Screens/HUD/VeilWidget.h"

#include "Core/Screens/Anchors/Highlight.h"
#include "Core/Widgets/ItemViews/ItemViews.h"

namespace Core {

DESCRIBE(VeilWidget) { is.A<WidgetComponent>(); }

void VeilWidget::OnWidgetVisible(const IWidgetVisibilityController& controller) {
    _screen = &controller;
    OnUpdate();
}

void VeilWidget::OnUpdate() {
    if (!_screen) return;
    auto* animator = Owner().Get<Animator>();
    const auto* counter = Owner().Get<ItemView>();
    const bool isNeeded = !animator || !counter || _screen->Gives(counter->Item());
    const bool isOverVeil = isNeeded && _screen->GetWidgetVisibility(Owner().Name) == WidgetState::Veil;
    // `_isOverVeil` starts empty and so differs from both answers: the first check always plays a
    // state, even "Hide".
    if (std::exchange(_isOverVeil, isOverVeil) == isOverVeil) return;
    constexpr int overWindows = 50;
    _highlight = isOverVeil ? CreateHighlight(Owner(), "UI", overWindows, false) : Handle();
    if (animator) animator->Play(isOverVeil ? "Show" : "Hide");
}

}  // namespace Core
