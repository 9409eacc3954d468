#pragma once

#include <vector>

#include "Engine/Graphics/Visual.h"

namespace Engine {

/// Draws a band behind a moving object.
class Trail final : public Visual {
    DESCRIBED(Trail)
public:
    float Time = 0.3f;  ///< seconds after which a point of the trail disappears
    float Width = 40;   ///< at the object, in pixels of a 1080 x 1920 screen
    float EndWidth = 0;
    std::vector<Colour> Colours;  ///< spread evenly from the object to the end; without colours, the trail fades out
    Blend blend = Blend::Normal;

    void Clear() { _points.clear(); }  ///< for objects that jump to another position

    void OnDisabled() override { Clear(); }
    void OnLateUpdate() override;
    void Draw(Painter& painter, Colour tint) override;

private:
    struct Point {
        Vector2 position;  // in the world
        float age;
    };
    std::vector<Point> _points;  // from the oldest to the newest
    std::vector<Vertex> _vertices;
    std::vector<int> _indices;
};

}  // namespace Engine
