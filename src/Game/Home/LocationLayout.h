#pragma once

#include <string>
#include <vector>

#include "Engine/Assets/Assets.h"
#include "Engine/Basics/Curve.h"
#include "Game/Game.h"

namespace Game {

/// A part of a place that is built with one of its steps; those of step 0 were always there.
struct LocationPicture {
    DESCRIBED_STRUCT(LocationPicture)
    std::string sprite;
    int step = 0;
    int order = 0;
    Vector2 at;  ///< its top left corner
};

struct LocationStep {
    DESCRIBED_STRUCT(LocationStep)
    std::string name;
    Vector2 target;           ///< where supplies fly to
    std::vector<float> fill;  ///< up to which height it is coloured at 0, 10 .. 100 %

    float FillAt(float progress) const;
};

/// Something that moves by itself, again and again.
struct LocationDetail {
    DESCRIBED_STRUCT(LocationDetail)
    std::string sprite;
    int step = 0;
    int until = 99;  ///< the step with which it goes
    int order = 0;
    Vector2 at;     ///< where its pivot is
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
    Vector2 at;  ///< the top left corner of his field
    float scale = 1;
};

/// How a place is put together: the "layout.json" beside its pictures. All is measured in the picture of a phone, from
/// its top left corner; orders go from back to front.
class LocationLayout final : public DataAsset {
    DESCRIBED(LocationLayout)
public:
    std::vector<LocationStep> steps;
    std::vector<LocationPicture> sprites;
    std::vector<LocationDetail> details;
    std::vector<LocationCharacter> characters;

    std::string AddressOf(const std::string& picture) const;

    /// From the picture to the place's own coordinates, with its middle at (0, 0).
    Vector2 ToPlace(Vector2 point) const;

private:
    Vector2 _size;
};

}  // namespace Game
