#pragma once

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Keeps a panel within reach: in a very wide window, it gets no wider than this, and stays in the middle.
class SafeArea final : public Component {
    DESCRIBED(SafeArea)
public:
    float Widest = 0;  ///< 0 is no limit

    void OnCreated() override { GetTransform().UseRect(); }
    void OnEnabled() override { OnUpdate(); }
    void OnUpdate() override;

private:
    float _part = 0;  // of the window's width
};

}  // namespace Core
