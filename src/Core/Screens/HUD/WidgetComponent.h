#pragma once

#include "Core/Screens/HUD/WidgetController.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Component of a HUD widget that templates use to raise and disable it:
///
///     "Button": { "OnClick": ["#Chest.PushLayer", { "#Chest.SetInteractable": false }] }
///
/// Base of widgets whose look depends on the open screen.
class WidgetComponent : public Component {
    DESCRIBED(WidgetComponent)
public:
    void PushLayer();  ///< draws it above its surroundings until `PopLayer`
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
