/*
 * Hands the injection of each overlay event to the module injector, to add or remove it. Events
 * without an injection are ignored, and nobody waits for an added module to load.
 */
#include "Core/Screens/HUD/Overlay.h"

namespace Core {

DESCRIBE(Overlay) {
    is.A<UIComponent<>>();
    is.Stored<&Overlay::_injector>("Modules");
    is.On<&Overlay::Inject, &OverlayEvent::Injection>(OverlayEvent::INJECT);
    is.On<&Overlay::Reject, &OverlayEvent::Injection>(OverlayEvent::REJECT);
}

void Overlay::Inject(std::shared_ptr<UIModuleInjection> injection) {
    if (injection) _injector->Inject(std::move(injection)).Forget();
}

void Overlay::Reject(const std::shared_ptr<UIModuleInjection>& injection) {
    if (injection) _injector->Reject(*injection);
}

}  // namespace Core
