#pragma once

#include <string>

#include "Engine/Graphics/Camera.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// The root of a part of the interface. It lies before the camera that shows its layer and fills its view, so that its
/// rectangle is the screen, measured in pixels of the reference resolution. A canvas inside another one keeps its own
/// place and only has a sorting of its own.
class Canvas final : public Component {
    DESCRIBED(Canvas)
public:
    Vector2 ReferenceResolution{1080, 1920};
    std::string SortingLayer = "Default";
    int SortingOrder = 0;
    bool OverridesSorting = true;  ///< an inner canvas without it is sorted like its surroundings

    bool IsRoot() const;

    /// Pixels of the screen for one of the canvas.
    float ScaleFactor() const;

    /// Lies before its camera again; happens by itself in every frame.
    void Fit();

    void OnEnabled() override;
    void OnDisabled() override;
};

/// Makes all beneath it more transparent, or deaf.
class CanvasGroup final : public Component {
    DESCRIBED(CanvasGroup)
public:
    float Alpha = 1;
    bool IsInteractable = true;  ///< buttons beneath it answer
    bool BlocksRaycasts = true;  ///< touches hit what is beneath it
    bool IgnoresParentGroups = false;
};

/// Lets touches reach what is on this canvas.
class GraphicRaycaster final : public Component {
    DESCRIBED(GraphicRaycaster)
};

}  // namespace Engine
