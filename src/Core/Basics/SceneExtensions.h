#pragma once

#include <vector>

#include "Core/Core.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Returns the topmost camera that draws the object's layer. Throws if there is none.
Camera& GetCamera(const SceneObject& object);

/// Converts a world position between the cameras of two objects, so that it stays at the same point of the screen, e.g.
/// from the board to the interface above it.
Vector2 ConvertWorldPosition(Vector2 position, const SceneObject& source, const SceneObject& target);

/// Returns the object's position on the screen, from (0, 0) at the lower left to (1, 1).
Vector2 GetViewportPosition(const SceneObject& object);

/// Returns the axis-aligned bounding box of an object's rectangle, in world space or in the local space of `target`.
Rect GetWorldRect(const SceneObject& object);
Rect TransformBoundsTo(const SceneObject& source, const SceneObject& target);

bool ContainsScreenPoint(const SceneObject& object, Vector2 screenPoint);

/// Counts the children with `IsActiveSelf`, even if the object itself is inactive. With `recursive`, also counts their
/// descendants with `IsActiveSelf`.
int GetActiveChildCount(const SceneObject& object, bool recursive = false);

/// Resizes a rectangle that stretches with its parent to a fraction of the parent's width, from 0 to 1. Throws if the
/// parent has no rectangle.
void SetHorizontalProgress(SceneObject& object, float value);

void DestroyChildren(SceneObject& holder, const std::vector<SceneObject*>& except = {});

/// Moves and zooms the camera so that it shows the whole rectangle as large as possible.
void FitOrthographicCameraWithWorldRect(Camera& camera, Rect rect);

/// Converts a rectangle of the screen to the part of the world that the camera shows there.
Rect ScreenToWorldRect(const Camera& camera, Rect rect);

/// Scrolls smoothly until the item is in the middle of the view, or as close to it as the content allows. First waits
/// 0.1 seconds, so that the layout can settle.
Task<> CenterOnItemAsync(Link<ScrollView> view, Link<SceneObject> item, CancelToken token = {});

/// Like `CenterOnItemAsync`, but without waiting for the layout, and on one axis only: the horizontal one if the view
/// scrolls horizontally. Takes the given number of seconds; 0 jumps to the item.
Task<> ScrollToCenter(ScrollView& view, const SceneObject& item, float seconds);

}  // namespace Core
