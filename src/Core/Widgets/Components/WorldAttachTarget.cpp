/*
 * Places an object over a point of another one in each late update, converting the position
 * between the two.
 */
#include "Core/Widgets/Components/WorldAttachTarget.h"

#include "Core/Basics/Extensions/SceneExtensions.h"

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
    std::optional<Vector2> place = Pivot->GetTransform().Position();
    // Inactive pivots count too: a hidden match yields no position and pauses the following,
    // instead of falling back to the object itself. The last match decides.
    for (const IPivot* pivot : Pivot->GetAllInChildren<IPivot>(IncludeInactive)) {
        if (pivot->Type() == Type) place = pivot->TryGetWorldPosition();
    }
    if (place) GetTransform().SetPosition(ConvertWorldPosition(*place, *Pivot, Owner()));
}

}  // namespace Core
