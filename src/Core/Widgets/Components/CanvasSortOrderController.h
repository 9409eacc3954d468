#pragma once

#include "Core/Core.h"
#include "Engine/Scene/Component.h"

namespace Core {

/// Sorts the canvas beside it above the one of the next controller around it: their orders add up, to the first that is
/// a root.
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
