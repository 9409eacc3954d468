#pragma once

#include "Core/Core.h"
#include "Engine/Scene/Component.h"

namespace Core {

/// Sorts the canvas on the same object relative to that of the nearest controller above it in the hierarchy. The orders
/// of all controllers are added, up to the first one that is marked as root.
class CanvasSortOrderController final : public Component {
    DESCRIBED(CanvasSortOrderController)
public:
    int Order() const;
    void SetOrder(int order) { _order = order; }
    void OnLateUpdate() override;

private:
    bool _root = false;
    int _order = 0;
};

}  // namespace Core
