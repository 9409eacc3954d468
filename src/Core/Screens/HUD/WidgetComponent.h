#pragma once

#include "Core/Screens/HUD/WidgetController.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Stands on a widget of the HUD, which templates lift and switch off by it:
///
///     "Button": { "OnClick": ["#Chest.PushLayer", { "#Chest.SetInteractable": false }] }
///
/// Widgets that look different under some screens derive from it.
class WidgetComponent : public Component {
    DESCRIBED(WidgetComponent)
public:
    void PushLayer();  ///< above its surroundings, until `PopLayer`
    void PopLayer() { _layer.Release(); }
    void SetInteractable(bool isInteractable);

protected:
    /// Another screen decides now how widgets look.
    virtual void OnWidgetVisible(const IWidgetVisibilityController&) {}

private:
    void OnVisibility(const WidgetVisibilityEvent& event) { OnWidgetVisible(*event.VisibilityController); }
    Handle _layer;
};

}  // namespace Core
