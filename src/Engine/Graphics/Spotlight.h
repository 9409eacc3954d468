#pragma once

#include "Engine/Graphics/Visual.h"

namespace Engine {

/// Fills its rectangle with its colour, except for a round hole.
class Spotlight final : public Visual {
    DESCRIBED(Spotlight)
public:
    Vector2 Center{0.5f, 0.5f};  ///< of the hole; (0, 0) is the lower left of the rectangle, (1, 1) the upper right
    float Radius = 0.5f;         ///< relative to the width of the rectangle
    float Softness = 0;          ///< width of the soft edge around the hole, relative to the same width

    void Draw(Painter& painter, Colour tint) override;
};

/// Fills its rectangle with its colour, except for the rectangle of another object.
class Cutout final : public Visual {
    DESCRIBED(Cutout)
public:
    Link<SceneObject> Hole;
    float Rounding = 24;  ///< the radius of the hole's corners
    float Softness = 0;   ///< width of the soft edge around the hole

    /// False inside the hole, so that touches pass through it.
    bool Covers(Vector2 worldPoint) const override;

    void Draw(Painter& painter, Colour tint) override;

private:
    Rect HoleRect() const;
};

}  // namespace Engine
