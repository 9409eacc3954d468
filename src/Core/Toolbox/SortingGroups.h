#pragma once

#include <string>

#include "Engine/Basics/Finally.h"
#include "Engine/Graphics/Visual.h"

namespace Core {

/// Draws an object and everything beneath it as one group in another layer and order while the handle lives.
[[nodiscard]] inline Handle ApplySortingGroup(SceneObject& target, int order, std::string layer) {
    auto& group = target.Add<SortingGroup>();
    group.SortingOrder = order;
    group.SortingLayer = std::move(layer);
    return Handle([group = Link(&group)] {
        if (group) group->Destroy();
    });
}

}  // namespace Core
