/*
 * Keeps each registered handler as one shared entry in two indexes: by event type and priority for
 * dispatching, and by object and handler for finding duplicates and removing. `AddListener` fills
 * both and `Remove` clears both, so they must change together. Obsolete entries go when `Dispatch`
 * meets them or `Clear` sweeps them out.
 */
#include "Engine/Basics/EventDispatcher.h"

#include "Engine/Basics/Log.h"

namespace Engine {

DESCRIBE(EventDispatcher) {}

struct EventDispatcher::Entry {
    Key key;
    std::weak_ptr<Object> target;
    std::shared_ptr<Object> keptAlive;  // null for objects and components of the scene
    IEventListener* listener;
    void* part;

    /// Whether the object has been destroyed or has switched off its handlers for good.
    bool IsObsolete() const {
        const std::shared_ptr<Object> object = target.lock();
        return !object || object->IsDestroyed() || (listener && listener->IsListenerKilled());
    }
};

bool EventDispatcher::AddListener(const EventHandler& handler) {
    const Key key = KeyOf(handler);
    const auto existing = _entries.find(key);
    if (existing != _entries.end()) {
        if (!existing->second->target.expired()) return false;
        Remove(key);  // of a destroyed object, whose address the new one reuses
    }
    // An object whose life token can be canceled is held only weakly. For others the entry owns
    // the object, so its target cannot expire before the handler is removed.
    const bool isInScene = handler.target->LifeToken().CanBeCanceled();
    auto entry = std::make_shared<Entry>(Entry{key, handler.target, isInScene ? nullptr : handler.target,
                                               dynamic_cast<IEventListener*>(handler.target.get()), handler.part});
    _listeners[handler.info->type][handler.info->priority].push_back(entry);
    _entries.emplace(key, std::move(entry));
    return true;
}

void EventDispatcher::RemoveListener(const EventHandler& handler) { Remove(KeyOf(handler)); }

void EventDispatcher::Remove(const Key& key) {
    const auto found = _entries.find(key);
    if (found == _entries.end()) return;
    // Holding the entry until the end means that an object it kept alive is released only after
    // both indexes are updated.
    const std::shared_ptr<Entry> entry = std::move(found->second);
    _entries.erase(found);
    std::erase(_listeners[key.second->type][key.second->priority], entry);
}

void EventDispatcher::Dispatch(const Event& event) {
    const auto found = _listeners.find(event.Type);
    if (found == _listeners.end()) return;
    // Handlers may add or remove listeners, which would invalidate the iteration. Those added
    // meanwhile wait for the next event.
    const Priorities snapshot = found->second;
    for (const auto& [priority, entries] : snapshot) {
        for (const auto& entry : entries) {
            try {
                const std::shared_ptr<Object> alive = entry->target.lock();  // until the handler returns
                if (entry->IsObsolete()) {
                    Remove(entry->key);
                    continue;
                }
                if (entry->listener && !entry->listener->IsListenerActive()) continue;
                entry->key.second->call(entry->part, event);
            } catch (...) {
                Log::Error("[EventDispatcher] Exception while dispatching event: \"{}\"", event.Type);
                Log::Exception(std::current_exception());
            }
            if (event.IsPropagationStopped()) break;
        }
    }
}

void EventDispatcher::Clear() {
    // A copy, because `Remove` erases from `_entries`.
    const auto snapshot = _entries;
    for (const auto& [key, entry] : snapshot) {
        try {
            if (entry->IsObsolete()) Remove(key);
        } catch (...) { Log::Exception(std::current_exception()); }
    }
}

}  // namespace Engine
