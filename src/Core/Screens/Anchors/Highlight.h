#pragma once

#include <string>
#include <string_view>

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Draws an interface object above others while the handle lives. If `allowRaycast` is false, the object receives no
/// touches meanwhile, unless it has its own raycaster. If an object is highlighted several times, the last call
/// determines its layer and order, and releasing the last handle restores the object.
[[nodiscard]] Handle CreateHighlight(SceneObject& target, std::string sortingLayer, int order, bool allowRaycast);

/// Highlights the object of an anchor above all windows. Throws `std::logic_error` if there is no anchor with this ID.
[[nodiscard]] Handle HighlightAnchor(std::string_view anchorId);
[[nodiscard]] Handle HighlightAnchorNoRaycast(std::string_view anchorId);

}  // namespace Core
