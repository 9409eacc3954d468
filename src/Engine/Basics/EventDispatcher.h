#pragma once

#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "Engine/Basics/Description.h"

namespace Engine {

/// Lets the owner of event handlers say that it wants none for now, or none any more.
class IEventListener {
public:
    virtual ~IEventListener() = default;
    virtual bool IsListenerActive() const { return true; }
    virtual bool IsListenerKilled() const { return false; }
};

/// One handler of one object.
struct EventHandler {
    std::shared_ptr<Object> target;
    void* part = nullptr;  // the target as the class that declares the handler
    const EventHandlerInfo* info = nullptr;
};

/// The application-wide bus. Objects say in their description what they handle; the container that injects an object
/// registers its handlers and removes them when it is disposed. Lower priorities run first, equal ones in the order of
/// their registration. A handler that fails is logged, and the next one runs.
///
/// A thing of the scene is forgotten once it is destroyed; other owners stay alive as long as they are registered.
class EventDispatcher final : public Object {
    DESCRIBED(EventDispatcher)
public:
    void Dispatch(const Event& event);

    /// False when this handler is registered already.
    bool AddListener(const EventHandler& handler);
    void RemoveListener(const EventHandler& handler);

    /// Forgets the handlers whose owners have been killed or destroyed.
    void Clear();

private:
    struct Entry;
    using Priorities = std::map<int, std::vector<std::shared_ptr<Entry>>>;
    using Key = std::pair<const Object*, const EventHandlerInfo*>;

    static Key KeyOf(const EventHandler& handler) { return {handler.target.get(), handler.info}; }
    void Remove(const Key& key);

    std::unordered_map<std::string, Priorities> _listeners;
    std::map<Key, std::shared_ptr<Entry>> _register;
};

}  // namespace Engine
