#pragma once

#include "Engine/Basics/Geometry.h"

namespace Core {

/// How a thing is turned that comes from the first point, is at the second and goes on to the third. It stood upright
/// when it went up. The nearer the first point, the more it is still turned as on its way there.
struct MiddleRotation {
    float degrees = 0;
    float weight = 0;  ///< 0 as on the way there, 1 as on the way on
};

inline MiddleRotation GetMiddleRotation(Engine::Vector2 from, Engine::Vector2 middle, Engine::Vector2 to) {
    const auto rotationOf = [](Engine::Vector2 way) {
        return std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float> - 90;
    };
    const Engine::Vector2 there = middle - from, on = to - middle;
    const float weight = there.Length() / (there.Length() + on.Length()), first = rotationOf(there);
    return {first + weight * std::remainder(rotationOf(on) - first, 360.0f), weight};
}

}  // namespace Core
