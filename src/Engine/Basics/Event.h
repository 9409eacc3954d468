#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// A message on the bus. Its type is the class that declares it, a point, and the constant: "LevelEvent.WIN".
class Event {
public:
    explicit Event(std::string_view type) : Type(type) {}
    virtual ~Event() = default;

    const std::string Type;

    bool IsPropagationStopped() const { return _isPropagationStopped; }

    /// Nobody else of the same priority gets this event; later priorities still do.
    void StopPropagation() const { _isPropagationStopped = true; }

private:
    mutable bool _isPropagationStopped = false;
};

/// An event that says no more than its type.
class SignalEvent final : public Event {
public:
    using Event::Event;
};

}  // namespace Engine
