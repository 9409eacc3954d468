#pragma once

#include "Core/Core.h"
#include "Engine/Graphics/Visual.h"

namespace Core {

/// An invisible rectangle that catches touches.
class TouchZone final : public Visual {
    DESCRIBED(TouchZone)
public:
    TouchZone() { IsRaycastTarget = true; }
    void Draw(Painter&, Colour) override {}
};

}  // namespace Core
