#pragma once

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Keeps something of the interface over a thing of the world: a bubble over a guest, a timer over a building.
class WorldAttachTarget final : public Component {
    DESCRIBED(WorldAttachTarget)
public:
    Link<SceneObject> Pivot;
    void OnLateUpdate() override;
};

}  // namespace Core
