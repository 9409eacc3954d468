/*
 * Offers templates actions for the layer and the button of a widget, and passes visibility events
 * on to derived classes through `OnWidgetVisible`.
 */
#include "Core/Screens/HUD/WidgetComponent.h"

#include "Core/Screens/Anchors/Highlight.h"
#include "Engine/Interface/Button.h"

namespace Core {

DESCRIBE(WidgetComponent) {
    is.A<Component>();
    is.On<&WidgetComponent::OnVisibility>(WidgetVisibilityEvent::UPDATE);
    is.Callable<&WidgetComponent::PushLayer>("PushLayer");
    is.Callable<&WidgetComponent::PopLayer>("PopLayer");
    is.Callable<&WidgetComponent::SetInteractable>("SetInteractable");
}

void WidgetComponent::PushLayer() {
    // The handle keeps the widget raised, so repeated calls create one highlight and a single
    // `PopLayer` ends it.
    if (!_layer) _layer = CreateHighlight(Owner(), "UI", 20, true);
}

void WidgetComponent::SetInteractable(bool isInteractable) {
    if (auto* button = Owner().Get<Button>()) button->IsInteractable = isInteractable;
}

}  // namespace Core
