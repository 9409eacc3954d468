/*
 * Decides whether a point in the world lies within a collider's box or ellipse.
 */
#include "Engine/Input/Collider.h"

namespace Engine {

DESCRIBE(Collider) {
    is.A<Visual>();
    is.Stored<&Collider::Size>("Size");
    is.Stored<&Collider::Offset>("Offset");
    is.Stored<&Collider::IsRound>("IsRound");
}

bool Collider::Covers(Vector2 worldPoint) const {
    const Vector2 fromCentre = GetTransform().ToLocal(worldPoint) - Offset;
    // Dividing by the size turns the ellipse into a circle of diameter 1.
    return IsRound ? (fromCentre / Size).Length() <= 0.5f : Visual::Covers(worldPoint);
}

}  // namespace Engine
