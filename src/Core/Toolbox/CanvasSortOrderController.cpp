/*
 * Sets the canvas order anew in each late update, so changes of the order or the hierarchy take
 * effect.
 */
#include "Core/Toolbox/CanvasSortOrderController.h"

#include "Engine/Graphics/Canvas.h"

namespace Core {

DESCRIBE(CanvasSortOrderController) {
    is.A<Component>();
    is.Stored<&CanvasSortOrderController::_root>("Root");
    is.Stored<&CanvasSortOrderController::_order>("Order");
}

int CanvasSortOrderController::Order() const {
    // The search starts at the parent, so the controller does not find itself. Orders 5 under 10
    // under a root with 100 give 115.
    const SceneObject* around = _root ? nullptr : Owner().Parent();
    const auto* parent = around ? around->GetInParents<CanvasSortOrderController>() : nullptr;
    return _order + (parent ? parent->Order() : 0);
}

void CanvasSortOrderController::OnLateUpdate() {
    Canvas* canvas = Owner().Get<Canvas>();
    if (!canvas) return;
    canvas->OverridesSorting = true;
    canvas->SortingOrder = Order();
}

}  // namespace Core
