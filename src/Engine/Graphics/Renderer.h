#pragma once

#include "Engine/Graphics/VisibleList.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

/// Draws the scene once in every frame, camera after camera, when the display can be drawn on.
class Renderer {
public:
    Renderer() : _everyFrame(Current<Loop>().Every(Phase::Render, [this] { Draw(); })) {}

private:
    void Draw();

    VisibleList _visible;
    Handle _everyFrame;
};

}  // namespace Engine
