#pragma once

#include "Core/Screens/HUD/WidgetController.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Lets templates raise and disable a HUD widget:
///
///     "Button": { "OnClick": ["#Chest.PushLayer", { "#Chest.SetInteractable": false }] }
///
/// Also the base of widgets whose look depends on the open screen.
class WidgetComponent : public Component {
    DESCRIBED(WidgetComponent)
public:
    void PushLayer();  ///< draws the widget above its surroundings until `PopLayer`
    void PopLayer() { _layer.Release(); }
    void SetInteractable(bool isInteractable);

protected:
    /// Called when another screen takes control of the widgets' look.
    virtual void OnWidgetVisible(const IWidgetVisibilityController&) {}

private:
    void OnVisibility(const WidgetVisibilityEvent& event) { OnWidgetVisible(*event.VisibilityController); }
    Handle _layer;
};

}  // namespace Core
