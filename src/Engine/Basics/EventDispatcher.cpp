#include "Engine/Basics/EventDispatcher.h"

#include "Engine/Basics/Log.h"

namespace Engine {

DESCRIBE(EventDispatcher) {}

struct EventDispatcher::Entry {
    Key key;
    std::weak_ptr<Object> target;
    std::shared_ptr<Object> owner;  // null for what the scene owns
    IEventListener* listener;
    void* part;
};

bool EventDispatcher::AddListener(const EventHandler& handler) {
    const Key key = KeyOf(handler);
    const auto known = _register.find(key);
    if (known != _register.end()) {
        if (!known->second->target.expired()) return false;
        Remove(key);  // a new object reuses the address of a destroyed one
    }
    const bool isOfTheScene = handler.target->LifeToken().CanBeCanceled();
    auto entry = std::make_shared<Entry>(Entry{key, handler.target, isOfTheScene ? nullptr : handler.target,
                                               dynamic_cast<IEventListener*>(handler.target.get()), handler.part});
    _listeners[handler.info->type][handler.info->priority].push_back(entry);
    _register.emplace(key, std::move(entry));
    return true;
}

void EventDispatcher::RemoveListener(const EventHandler& handler) { Remove(KeyOf(handler)); }

void EventDispatcher::Remove(const Key& key) {
    const auto found = _register.find(key);
    if (found == _register.end()) return;
    const std::shared_ptr<Entry> entry = std::move(found->second);
    _register.erase(found);
    std::erase(_listeners[key.second->type][key.second->priority], entry);
}

void EventDispatcher::Dispatch(const Event& event) {
    const auto found = _listeners.find(event.Type);
    if (found == _listeners.end()) return;
    const Priorities snapshot = found->second;
    for (const auto& [priority, entries] : snapshot) {
        for (const auto& entry : entries) {
            try {
                const std::shared_ptr<Object> target = entry->target.lock();
                if (!target || target->IsDestroyed() || (entry->listener && entry->listener->IsListenerKilled())) {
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
    const auto handlers = _register;
    for (const auto& [key, entry] : handlers) {
        try {
            const std::shared_ptr<Object> target = entry->target.lock();
            if (!target || target->IsDestroyed() || (entry->listener && entry->listener->IsListenerKilled()))
                Remove(key);
        } catch (...) { Log::Exception(std::current_exception()); }
    }
}

}  // namespace Engine
