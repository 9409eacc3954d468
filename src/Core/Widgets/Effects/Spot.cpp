#include "Core/Widgets/Effects/Spot.h"

namespace Core {

Spot::Spot(const SceneObject& thing)
    : _thing(&thing),
      _position(thing.GetTransform().Position()),
      _rotation(thing.GetTransform().Rotation()),
      _scale(thing.GetTransform().Scale()) {}

Vector2 Spot::Position() const {
    if (_place) return (*_place)();
    return _thing ? _thing->GetTransform().Position() : _position;
}
float Spot::Rotation() const { return _thing ? _thing->GetTransform().Rotation() : _rotation; }
Vector2 Spot::Scale() const { return _thing ? _thing->GetTransform().Scale() : _scale; }

}  // namespace Core
