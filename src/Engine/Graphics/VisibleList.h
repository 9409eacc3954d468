#pragma once

#include <optional>
#include <vector>

#include "Engine/Graphics/Visual.h"

namespace Engine {

/// The active visuals of the scene in drawing order, the topmost last.
class VisibleList {
public:
    struct Item {
        Visual* visual;
        Sorting sorting;
        size_t treePosition;  ///< in the order of the scene tree
        float alpha = 1;      ///< opacity of the groups around it
        int layer;
        std::optional<Rect> clip;  ///< in the world; nothing is drawn outside
        bool isTouchable = true;   ///< no canvas or group around it blocks touches
    };

    const std::vector<Item>& Collect();

private:
    struct Surroundings {
        std::optional<Sorting> group;
        float alpha = 1;
        std::optional<Rect> clip;
        bool isTouchable = true;
    };
    void Collect(const SceneObject& object, Surroundings around);

    std::vector<Item> _items;
};

}  // namespace Engine
