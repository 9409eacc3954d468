/*
 * Switches a view container between two states and can announce it. The container alone holds the
 * state, which a click reads and inverts.
 */
#include "Core/Widgets/Components/StateButton.h"

namespace Core {

DESCRIBE(StateButton) {
    is.A<Component>();
    is.Stored<&StateButton::_container>("StateViewContainer");
    is.Stored<&StateButton::Changed>("Changed");
    is.Callable<&StateButton::OnClick>("OnClick");
    is.Callable<&StateButton::SetState>("SetState");
}

void StateButton::OnCreated() {
    // SetState uses the container without a check.
    if (!_container) _container = &Owner().GetOrAdd<StateViewContainer>();
}

void StateButton::SetState(bool state, bool notify) {
    _container->SetState(state ? "On" : "Off");
    if (notify) Changed();
}

}  // namespace Core
