#pragma once

#include <string>
#include <vector>

#include "Engine/Assets/Assets.h"
#include "Engine/Basics/Curve.h"
#include "Game/Game.h"

namespace Game {

/// A picture of a location. It is built with one of the steps, or always visible if the step is 0.
struct LocationPicture {
    DESCRIBED_STRUCT(LocationPicture)
    std::string sprite;
    int step = 0;
    int order = 0;
    Vector2 at;  ///< top left corner
};

struct LocationStep {
    DESCRIBED_STRUCT(LocationStep)
    std::string name;
    Vector2 target;           ///< where supplies fly to
    std::vector<float> fill;  ///< y coordinate that the rising colour has reached at 0, 10 .. 100 %

    float FillAt(float progress) const;
};

/// A picture with a looping animation.
struct LocationDetail {
    DESCRIBED_STRUCT(LocationDetail)
    std::string sprite;
    int step = 0;
    int until = 99;  ///< the step with which it disappears
    int order = 0;
    Vector2 at;     ///< position of the pivot
    Vector2 pivot;  ///< from the picture's top left corner
    float length = 0;
    Curve x, y, angle;
    Curve scaleX{1}, scaleY{1}, alpha{1};
};

struct LocationCharacter {
    DESCRIBED_STRUCT(LocationCharacter)
    std::string guest;
    int step = 0;
    int order = 0;
    Vector2 at;  ///< top left corner of the area of its rig
    float scale = 1;
};

/// The layout of a location, stored as "layout.json" beside its pictures. Positions are in pixels of a 1080 x 1920
/// picture, from its top left corner. Objects with a higher `order` are in front.
class LocationLayout final : public DataAsset {
    DESCRIBED(LocationLayout)
public:
    std::vector<LocationStep> steps;
    std::vector<LocationPicture> sprites;
    std::vector<LocationDetail> details;
    std::vector<LocationCharacter> characters;

    std::string AddressOf(const std::string& picture) const;

    /// Converts a position to local coordinates of the location, whose centre is at (0, 0).
    Vector2 ToLocal(Vector2 point) const;

private:
    Vector2 _size;
};

}  // namespace Game
