/*
 * Keeps a stack of screens and announces the top one whenever control passes to it.
 */
#include "Core/Screens/HUD/WidgetController.h"

#include <algorithm>

namespace Core {

DESCRIBE(WidgetController) {
    is.Injected<&WidgetController::_dispatcher>();
    is.Marked(Service{});
}

void WidgetController::Push(IWidgetVisibilityController& controller) {
    _controllers.push_back(&controller);
    DispatchUpdate(controller);
}

void WidgetController::Remove(IWidgetVisibilityController& controller) {
    const auto isDestroyed = [](const auto& entry) { return !entry; };
    // Has to be determined before anything is erased. With A below B, removing A sends no event,
    // while removing B announces A. A destroyed entry on top counts too, since the screen beneath
    // it takes over.
    const bool wasOnTop =
        !_controllers.empty() && (isDestroyed(_controllers.back()) || _controllers.back() == &controller);
    const auto found = std::ranges::find_if(_controllers, [&](const auto& entry) { return entry == &controller; });
    if (found != _controllers.end()) _controllers.erase(found);
    std::erase_if(_controllers, isDestroyed);  // these were destroyed with their scene
    if (wasOnTop && !_controllers.empty()) DispatchUpdate(*_controllers.back());
}

void WidgetController::DispatchUpdate(const IWidgetVisibilityController& controller) {
    _dispatcher->Dispatch(WidgetVisibilityEvent(controller));
}

}  // namespace Core
