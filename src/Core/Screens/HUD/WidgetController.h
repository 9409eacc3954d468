#pragma once

#include <string>
#include <vector>

#include "Core/Player/Items/Item.h"
#include "Engine/Basics/EventDispatcher.h"

namespace Core {

/// How a HUD widget is shown while a screen is open: above the screen's veil with `Veil`, beneath it with all others.
enum class WidgetState { Hidden, Full, Short, Veil };

/// A screen that controls how HUD widgets look. Only the topmost one is in control.
class IWidgetVisibilityController {
public:
    virtual ~IWidgetVisibilityController() = default;
    virtual WidgetState GetWidgetVisibility(const std::string& widget) const = 0;

    /// Whether the screen gives this item to the player. Its counter is then visible even if it usually is not.
    virtual bool Gives(const ItemReference&) const { return false; }
};

class WidgetVisibilityEvent final : public Event {
public:
    static constexpr std::string_view UPDATE = "WidgetVisibilityEvent.UPDATE";
    explicit WidgetVisibilityEvent(const IWidgetVisibilityController& controller)
        : Event(UPDATE), VisibilityController(&controller) {}
    const IWidgetVisibilityController* const VisibilityController;
};

/// Keeps track of the screens that control how widgets look, and sends a `WidgetVisibilityEvent` when another screen
/// takes control.
class WidgetController final : public Object {
    DESCRIBED(WidgetController)
public:
    void Push(IWidgetVisibilityController& controller);

    /// Removes one entry of the controller, which may have been pushed several times.
    void Remove(IWidgetVisibilityController& controller);

private:
    void DispatchUpdate(const IWidgetVisibilityController& controller);
    EventDispatcher* _dispatcher = nullptr;
    std::vector<Link<IWidgetVisibilityController>> _controllers;  // topmost last
};

}  // namespace Core
