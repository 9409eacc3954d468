#pragma once

#include "Core/Screens/UI/UIComponent.h"
#include "Core/Screens/UIModules/UIModuleInjector.h"

namespace Core {

/// Adds a module above all screens, or removes it. The ID of the slot is "overlay".
///
///     _dispatcher->Dispatch(OverlayEvent(OverlayEvent::INJECT, _goodNews));
class OverlayEvent final : public Event {
public:
    static constexpr std::string_view INJECT = "OverlayEvent.INJECT";
    static constexpr std::string_view REJECT = "OverlayEvent.REJECT";
    OverlayEvent(std::string_view type, std::shared_ptr<UIModuleInjection> injection)
        : Event(type), Injection(std::move(injection)) {}
    const std::shared_ptr<UIModuleInjection> Injection;
};

/// Handles `OverlayEvent`. Every scene has one.
class Overlay final : public UIComponent<> {
    DESCRIBED(Overlay)
public:
    void OnStart() override { Show().Forget(); }

private:
    void Inject(std::shared_ptr<UIModuleInjection> injection);
    void Reject(const std::shared_ptr<UIModuleInjection>& injection);
    Link<UIModuleInjector> _injector;
};

}  // namespace Core
