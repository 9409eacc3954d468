#pragma once

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Where something goes or stays: a point of the world, or a thing that may move on. When the thing has gone, the spot
/// is where it was at first.
class Spot {
public:
    Spot(Vector2 position = {}) : _position(position) {}
    Spot(const SceneObject& thing);

    const SceneObject* Thing() const { return _thing.Get(); }  ///< null for a point
    Vector2 Position() const;
    float Rotation() const;
    Vector2 Scale() const;

    bool operator==(const Spot& other) const {
        return _thing == other._thing && (_thing || _position == other._position);
    }

private:
    Link<const SceneObject> _thing;
    Vector2 _position;
    float _rotation = 0;
    Vector2 _scale{1, 1};
};

}  // namespace Core
