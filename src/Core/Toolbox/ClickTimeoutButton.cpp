/*
 * Accepts a click and starts a new timeout in unscaled time; ignored clicks do not prolong it.
 */
#include "Core/Toolbox/ClickTimeoutButton.h"

namespace Core {

DESCRIBE(ClickTimeoutButton) { is.A<Button>(); }

bool ClickTimeoutButton::TryHandleClick() {
    const double now = Current<Loop>().UnscaledTime();
    if (now <= _nextClickTime) return false;
    _nextClickTime = now + CLICK_TIMEOUT;
    return true;
}

}  // namespace Core
