#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// An event for the `EventDispatcher`. Its type names the class and the constant that declare it: "LevelEvent.WIN".
class Event {
public:
    explicit Event(std::string_view type) : Type(type) {}
    virtual ~Event() = default;

    const std::string Type;

    bool IsPropagationStopped() const { return _isPropagationStopped; }

    /// Skips the remaining handlers of the same priority. Of each later priority, only the first active handler still
    /// runs.
    void StopPropagation() const { _isPropagationStopped = true; }

private:
    mutable bool _isPropagationStopped = false;
};

/// An event without data besides its type.
class SignalEvent final : public Event {
public:
    using Event::Event;
};

}  // namespace Engine
