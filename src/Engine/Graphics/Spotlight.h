#pragma once

#include "Engine/Graphics/Visual.h"

namespace Engine {

/// Covers its rectangle in its colour, but for a round hole.
class Spotlight final : public Visual {
    DESCRIBED(Spotlight)
public:
    Vector2 Center{0.5f, 0.5f};  ///< of the hole; (0, 0) is the lower left of the rectangle, (1, 1) the upper right
    float Radius = 0.5f;         ///< in parts of the rectangle's width
    float Softness = 0;          ///< how far the edge fades beyond the radius, in the same parts

    void Draw(Painter& painter, Colour tint) override;
};

/// Covers its rectangle in its colour, but for the rectangle of another object.
class Cutout final : public Visual {
    DESCRIBED(Cutout)
public:
    Link<SceneObject> Hole;
    float Rounding = 24;  ///< the radius of the hole's corners
    float Softness = 0;   ///< how far its edge fades

    /// Touches go through the hole.
    bool Covers(Vector2 worldPoint) const override;

    void Draw(Painter& painter, Colour tint) override;

private:
    Rect HoleRect() const;
};

}  // namespace Engine
