#pragma once

#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "Engine/Basics/Description.h"

namespace Engine {

/// Lets an object switch off its event handlers: for a while with `IsListenerActive`, or for good with
/// `IsListenerKilled`.
class IEventListener {
public:
    virtual ~IEventListener() = default;
    virtual bool IsListenerActive() const { return true; }
    virtual bool IsListenerKilled() const { return false; }
};

/// An event handler of one object.
struct EventHandler {
    std::shared_ptr<Object> target;
    void* part = nullptr;  // the target, cast to the class that declares the handler
    const EventHandlerInfo* info = nullptr;
};

/// The application-wide event bus. Classes declare their handlers in their descriptions. The container that injects an
/// object registers the handlers, and removes them when the container is disposed. Handlers run in ascending order of
/// priority, and equal priorities in the order of registration. If a handler throws, the error is logged and the next
/// one runs.
///
/// The handlers of objects and components of the scene are removed once these are destroyed. Other objects are kept
/// alive while they have registered handlers.
class EventDispatcher final : public Object {
    DESCRIBED(EventDispatcher)
public:
    void Dispatch(const Event& event);

    /// Returns false if this handler is already registered.
    bool AddListener(const EventHandler& handler);
    void RemoveListener(const EventHandler& handler);

    /// Removes the handlers of objects that have been destroyed or report `IsListenerKilled`.
    void Clear();

private:
    struct Entry;
    using Priorities = std::map<int, std::vector<std::shared_ptr<Entry>>>;
    using Key = std::pair<const Object*, const EventHandlerInfo*>;

    static Key KeyOf(const EventHandler& handler) { return {handler.target.get(), handler.info}; }
    void Remove(const Key& key);

    std::unordered_map<std::string, Priorities> _listeners;
    std::map<Key, std::shared_ptr<Entry>> _entries;
};

}  // namespace Engine
