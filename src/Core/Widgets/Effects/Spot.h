#pragma once

#include <functional>
#include <memory>

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// A place in the world: a fixed point, an object that may move, or the current result of a function. If the object is
/// destroyed, its place is the initial one.
class Spot {
public:
    Spot(Vector2 position = {}) : _position(position) {}
    Spot(const SceneObject& thing);
    explicit Spot(std::function<Vector2()> place)
        : _place(std::make_shared<const std::function<Vector2()>>(std::move(place))) {}

    const SceneObject* Thing() const { return _thing.Get(); }  ///< null if it is not an object, or is destroyed
    Vector2 Position() const;
    float Rotation() const;
    Vector2 Scale() const;

    bool operator==(const Spot& other) const {
        constexpr float Noticed = 0.00001f;
        return _thing == other._thing && _place == other._place &&
               (_thing || (_position - other._position).Length() < Noticed);
    }

private:
    std::shared_ptr<const std::function<Vector2()>> _place;
    Link<const SceneObject> _thing;
    Vector2 _position;
    float _rotation = 0;
    Vector2 _scale{1, 1};
};

}  // namespace Core
