#pragma once

#include "Engine/Graphics/VisibleList.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

/// Draws the scene once per frame, one camera after another. Does nothing if the display is not drawn.
class Renderer {
public:
    Renderer();

private:
    void Draw();

    VisibleList _visible;
    std::vector<Handle> _phases;
};

}  // namespace Engine
