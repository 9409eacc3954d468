#pragma once

#include "Engine/Graphics/VisibleList.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

/// Draws the scene once in every frame, camera after camera, when the display can be drawn on.
class Renderer {
public:
    Renderer();

private:
    void Draw();

    VisibleList _visible;
    std::vector<Handle> _phases;
};

}  // namespace Engine
