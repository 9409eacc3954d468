#pragma once

#include <optional>
#include <vector>

#include "Engine/Graphics/Visual.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

/// Draws the scene once in every frame, camera after camera, when the display can be drawn on.
class Renderer {
public:
    Renderer();

private:
    struct Item {
        Visual* visual;
        Sorting sorting;
        Colour tint;
        int layer;
        std::optional<Rect> clip;
    };
    struct Surroundings {
        std::optional<Sorting> group;
        float alpha = 1;
        std::optional<Rect> clip;
    };
    void Collect(const SceneObject& object, Surroundings around);
    void Draw();

    std::vector<Item> _items;  // everything visible, the last one on top
    Handle _everyFrame;
};

}  // namespace Engine
