#pragma once

#include <vector>

#include "Core/Core.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// The camera that shows an object; throws when none does.
Camera& GetCamera(const SceneObject& object);

/// From the world of one object to that of another, so that it stays at the same place of the screen: from the board to
/// the interface above it.
Vector2 ConvertWorldPosition(Vector2 position, const SceneObject& source, const SceneObject& target);

/// Where an object is on the screen, from (0, 0) to (1, 1).
Vector2 GetViewportPosition(const SceneObject& object);

/// The upright rectangle around an object's own, in the world or as another object sees it.
Rect GetWorldRect(const SceneObject& object);
Rect TransformBoundsTo(const SceneObject& source, const SceneObject& target);

bool ContainsScreenPoint(const SceneObject& object, Vector2 screenPoint);

/// The children that are switched on, whatever their parents are; recursively, with theirs and so on.
int GetActiveChildCount(const SceneObject& object, bool recursive = false);

/// Lets a rectangle that stretches with its parent fill so much of its width, from 0 to 1.
void SetHorizontalProgress(SceneObject& object, float value);

void DestroyChildren(SceneObject& holder, const std::vector<SceneObject*>& except = {});

/// Shows the whole rectangle, as large as it can.
void FitOrthographicCameraWithWorldRect(Camera& camera, Rect rect);

/// What a rectangle of the screen shows of the world.
Rect ScreenToWorldRect(const Camera& camera, Rect rect);

/// Scrolls until an item lies in the middle of the view, or as close to it as the content allows. The layout gets a
/// moment to settle first.
Task<> CenterOnItemAsync(Link<ScrollView> view, Link<SceneObject> item, CancelToken token = {});

/// The same from where things are now, in so many seconds or at once, and on one axis only: the horizontal one if the
/// view has it.
Task<> ScrollToCenter(ScrollView& view, const SceneObject& item, float seconds);

}  // namespace Core
