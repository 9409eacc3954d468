#pragma once

#include <functional>
#include <memory>

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// A position in the world: a fixed point, the position of an object that may move, or the current result of a
/// function. After the object is destroyed, this is where the object was when the spot was created.
class Spot {
public:
    Spot(Vector2 position = {}) : _position(position) {}
    Spot(const SceneObject& object);
    explicit Spot(std::function<Vector2()> function)
        : _function(std::make_shared<const std::function<Vector2()>>(std::move(function))) {}

    const SceneObject* GetObject() const { return _object.Get(); }  ///< null if there is none, or if it is destroyed
    Vector2 Position() const;
    float Rotation() const;
    Vector2 Scale() const;

    bool operator==(const Spot& other) const {
        constexpr float Tolerance = 0.00001f;
        return _object == other._object && _function == other._function &&
               (_object || (_position - other._position).Length() < Tolerance);
    }

private:
    std::shared_ptr<const std::function<Vector2()>> _function;
    Link<const SceneObject> _object;
    Vector2 _position;
    float _rotation = 0;
    Vector2 _scale{1, 1};
};

}  // namespace Core
