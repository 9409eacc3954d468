/*
 * Resolves a place anew at each call: a function comes first, then a living object, and the values
 * stored at construction are the fallback.
 */
#include "Core/Widgets/Effects/Spot.h"

namespace Core {

Spot::Spot(const SceneObject& object)
    : _object(&object),
      _position(object.GetTransform().Position()),
      _rotation(object.GetTransform().Rotation()),
      _scale(object.GetTransform().Scale()) {}

Vector2 Spot::Position() const {
    if (_function) return (*_function)();
    return _object ? _object->GetTransform().Position() : _position;
}
// A function supplies only the position.
float Spot::Rotation() const { return _object ? _object->GetTransform().Rotation() : _rotation; }
Vector2 Spot::Scale() const { return _object ? _object->GetTransform().Scale() : _scale; }

}  // namespace Core
