#pragma once

#include "Engine/Graphics/Visual.h"

namespace Engine {

/// Lets touches hit an object in the world, within a box or an ellipse. It is sorted like any other visual.
class Collider final : public Visual {
    DESCRIBED(Collider)
public:
    Collider() { IsRaycastTarget = true; }

    Vector2 Size{1, 1};  ///< in units
    Vector2 Offset;      ///< of its centre
    bool IsRound = false;

    Rect LocalBounds() const override { return {Offset - Size / 2, Size}; }
    bool Covers(Vector2 worldPoint) const override;
    void Draw(Painter&, Colour) override {}
};

}  // namespace Engine
