/*
 * Moves an interface element to a pivot of an object in the world, or to the object itself.
 */
#include "Core/Toolbox/WorldAttachTarget.h"

#include "Core/Basics/SceneExtensions.h"

namespace Core {

DESCRIBE(Pivot) {
    is.A<Component>();
    is.Stored<&Pivot::_type>("Type");
}
DESCRIBE(WorldAttachTarget) {
    is.A<Component>();
    is.Stored<&WorldAttachTarget::Pivot>("Pivot");
    is.Stored<&WorldAttachTarget::Type>("Type");
}

std::optional<Vector2> Pivot::TryGetWorldPosition() const {
    return IsActive() ? std::optional(GetTransform().Position()) : std::nullopt;
}

void WorldAttachTarget::OnLateUpdate() {
    if (!Pivot) return;
    std::optional<Vector2> position = Pivot->GetTransform().Position();
    for (const IPivot* pivot : Pivot->GetAllInChildren<IPivot>(IncludeInactive)) {
        // Inactive pivots are included on purpose: one of the right type clears the position, and
        // the element stays where it is instead of jumping to the object's own position. The last
        // match decides.
        if (pivot->Type() == Type) position = pivot->TryGetWorldPosition();
    }
    if (position) GetTransform().SetPosition(ConvertWorldPosition(*position, *Pivot, Owner()));
}

}  // namespace Core
