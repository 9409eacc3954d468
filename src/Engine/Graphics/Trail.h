#pragma once

#include <vector>

#include "Engine/Graphics/Visual.h"

namespace Engine {

/// A band behind an object that moves.
class Trail final : public Visual {
    DESCRIBED(Trail)
public:
    float Time = 0.3f;  ///< how many seconds it reaches back
    float Width = 40;   ///< at the object, in pixels of a 1080 x 1920 screen
    float EndWidth = 0;
    std::vector<Colour> Colours;  ///< from the object to the end, evenly; without any it fades out
    Blend blend = Blend::Normal;

    void Clear() { _points.clear(); }  ///< for an object that jumped

    void OnDisabled() override { Clear(); }
    void OnLateUpdate() override;
    void Draw(Painter& painter, Colour tint) override;

private:
    struct Point {
        Vector2 position;  // in the world
        float age;
    };
    std::vector<Point> _points;  // the newest one last
    std::vector<Vertex> _vertices;
    std::vector<int> _indices;
};

}  // namespace Engine
