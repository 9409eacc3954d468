#pragma once

#include "Engine/Basics/Geometry.h"

namespace Core {

/// The rotation of a moving object at the middle of three points on its path. It is between the directions of the two
/// sections, and closer to the direction of the shorter section. At 0 degrees, the object moves upwards.
struct MiddleRotation {
    float Degrees = 0;
    float Weight = 0;  ///< 0 for the direction of the first section, 1 for that of the second
};

inline MiddleRotation GetMiddleRotation(Engine::Vector2 from, Engine::Vector2 middle, Engine::Vector2 to) {
    const auto rotationOf = [](Engine::Vector2 direction) {
        return std::atan2(direction.y, direction.x) * 180 / std::numbers::pi_v<float> - 90;
    };
    const Engine::Vector2 first = middle - from, second = to - middle;
    const float weight = first.Length() / (first.Length() + second.Length());
    const float difference = std::remainder(rotationOf(second) - rotationOf(first), 360.0f);
    return {rotationOf(first) + weight * difference, weight};
}

}  // namespace Core
