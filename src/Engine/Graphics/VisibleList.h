#pragma once

#include <optional>
#include <vector>

#include "Engine/Graphics/Visual.h"

namespace Engine {

/// Everything in the scene that can be seen now, the last one on top.
class VisibleList {
public:
    struct Item {
        Visual* visual;
        Sorting sorting;
        size_t place;  ///< in the tree
        float alpha;   ///< of the groups around it
        int layer;
        std::optional<Rect> clip;  ///< in the world; nothing of it is seen outside
        bool isTouchable;          ///< no canvas or group around it keeps touches away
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
