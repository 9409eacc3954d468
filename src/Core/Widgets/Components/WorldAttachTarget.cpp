#include "Core/Widgets/Components/WorldAttachTarget.h"

#include "Core/Basics/Extensions/SceneExtensions.h"

namespace Core {

DESCRIBE(WorldAttachTarget) {
    is.A<Component>();
    is.Stored<&WorldAttachTarget::Pivot>("Pivot");
}

void WorldAttachTarget::OnLateUpdate() {
    if (Pivot) GetTransform().SetPosition(ConvertWorldPosition(Pivot->GetTransform().Position(), *Pivot, Owner()));
}

}  // namespace Core
