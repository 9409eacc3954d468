#pragma once

#include "Core/Core.h"
#include "Engine/Graphics/Visual.h"

namespace Core {

/// Catches touches over its rectangle, and can't be seen.
class TouchZone final : public Visual {
    DESCRIBED(TouchZone)
public:
    TouchZone() { IsRaycastTarget = true; }
    void Draw(Painter&, Colour) override {}
};

}  // namespace Core
