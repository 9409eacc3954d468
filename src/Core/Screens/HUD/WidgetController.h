#pragma once

#include <string>
#include <vector>

#include "Core/Player/Items/Item.h"
#include "Engine/Basics/EventDispatcher.h"

namespace Core {

/// How a widget of the HUD shows while a screen is on top.
enum class WidgetState { Hidden, Full, Short, Veil };

/// A screen that decides how the HUD's widgets look while it is the topmost of its kind.
class IWidgetVisibilityController {
public:
    virtual ~IWidgetVisibilityController() = default;
    virtual WidgetState GetWidgetVisibility(const std::string& widget) const = 0;
    virtual bool Gives(const ItemReference&) const { return false; }  ///< for this, also a rare counter comes
};

class WidgetVisibilityEvent final : public Event {
public:
    static constexpr std::string_view UPDATE = "WidgetVisibilityEvent.UPDATE";
    explicit WidgetVisibilityEvent(const IWidgetVisibilityController& controller)
        : Event(UPDATE), VisibilityController(&controller) {}
    const IWidgetVisibilityController* const VisibilityController;
};

/// Knows who decides how widgets look, and tells everybody when it is another one.
class WidgetController final : public Object {
    DESCRIBED(WidgetController)
public:
    void Push(IWidgetVisibilityController& controller);

    /// Once; it may have been pushed several times.
    void Remove(IWidgetVisibilityController& controller);

private:
    void Tell(const IWidgetVisibilityController& controller);
    EventDispatcher* _dispatcher = nullptr;
    std::vector<Link<IWidgetVisibilityController>> _controllers;  // the topmost last
};

}  // namespace Core
