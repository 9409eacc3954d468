#pragma once

#include <string>
#include <string_view>

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Lifts a thing of the interface above the others while the handle lives. Without `allowRaycast` it doesn't answer to
/// touches meanwhile. Of several highlights of one thing the newest counts, and the last to go puts it back.
[[nodiscard]] Handle CreateHighlight(SceneObject& target, std::string sortingLayer, int order, bool allowRaycast);

/// The same over everything, for an anchor. Throws when there is none with this id.
[[nodiscard]] Handle HighlightAnchor(std::string_view anchorId);
[[nodiscard]] Handle HighlightAnchorNoRaycast(std::string_view anchorId);

}  // namespace Core
