#pragma once

#include <string>

#include "Engine/Graphics/Camera.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// The root of a part of the interface. Its rectangle covers the view of the camera that shows its layer, and is
/// measured in pixels of the reference resolution. A nested canvas keeps its rectangle, and only has its own sorting.
class Canvas final : public Component {
    DESCRIBED(Canvas)
public:
    Vector2 ReferenceResolution{1080, 1920};
    std::string SortingLayer = "Default";
    int SortingOrder = 0;
    bool OverridesSorting = true;  ///< if false, a nested canvas is sorted with its surroundings

    bool IsRoot() const;

    /// The number of screen pixels for each pixel of the canvas.
    float ScaleFactor() const;

    /// Adapts the rectangle to the screen and the camera. Called by the layout in every frame.
    void Fit();

    void OnEnabled() override;
    void OnDisabled() override;
};

/// Controls the opacity and input of its object and everything below it.
class CanvasGroup final : public Component {
    DESCRIBED(CanvasGroup)
public:
    float Alpha = 1;
    bool IsInteractable = true;  ///< buttons and other controls in the group can be used
    bool BlocksRaycasts = true;  ///< touches can hit the objects in the group
    bool IgnoresParentGroups = false;
};

/// Lets touches hit the objects on this canvas.
class GraphicRaycaster final : public Component {
    DESCRIBED(GraphicRaycaster)
};

}  // namespace Engine
