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
    std::string Sprite;
    int Step = 0;
    int Order = 0;
    Vector2 At;  ///< top left corner
};

struct LocationStep {
    DESCRIBED_STRUCT(LocationStep)
    std::string Name;
    Vector2 Target;           ///< where supplies fly to
    std::vector<float> Fill;  ///< y coordinate that the rising colour has reached at 0, 10 .. 100 %

    float FillAt(float progress) const;
};

/// A picture with a looping animation.
struct LocationDetail {
    DESCRIBED_STRUCT(LocationDetail)
    std::string Sprite;
    int Step = 0;
    int Until = 99;  ///< the step with which it disappears
    int Order = 0;
    Vector2 At;     ///< position of the pivot
    Vector2 Pivot;  ///< from the picture's top left corner
    float Length = 0;
    Curve X, Y, Angle;
    Curve ScaleX{1}, ScaleY{1}, Alpha{1};
};

struct LocationCharacter {
    DESCRIBED_STRUCT(LocationCharacter)
    std::string Guest;
    int Step = 0;
    int Order = 0;
    Vector2 At;  ///< top left corner of the area of its rig
    float Scale = 1;
};

/// The layout of a location, stored as "layout.json" beside its pictures. Positions are in pixels of a 1080 x 1920
/// picture, from its top left corner. Objects with a higher `Order` are in front.
class LocationLayout final : public DataAsset {
    DESCRIBED(LocationLayout)
public:
    std::vector<LocationStep> Steps;
    std::vector<LocationPicture> Sprites;
    std::vector<LocationDetail> Details;
    std::vector<LocationCharacter> Characters;

    std::string AddressOf(const std::string& picture) const;

    /// Converts a position to local coordinates of the location, whose centre is at (0, 0).
    Vector2 ToLocal(Vector2 point) const;

private:
    Vector2 _size;
};

}  // namespace Game
