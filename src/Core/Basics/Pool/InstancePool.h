#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Keeps instances of templates for reuse: windows, effects, the items of a list. The one that came back last goes out
/// first; what is idle stays where it was, inactive, hears no events, and goes with the pool.
class InstancePool {
public:
    enum Activity { Active, Inactive };

    /// Whoever has something to prepare takes inactive instances, and activates them himself.
    explicit InstancePool(Activity activity = Active) : _activity(activity) {}
    ~InstancePool() { Destroy(); }
    InstancePool(const InstancePool&) = delete;
    InstancePool& operator=(const InstancePool&) = delete;

    /// An idle instance or a new one of the template with this address or GUID, and injected. It stands where
    /// its template places it, or at the given place as the parent sees it. Null when the token was cancelled or the
    /// pool or the parent has gone meanwhile; fails when there is no such template.
    Task<Link<SceneObject>> Spawn(std::string key, SceneObject* parent, CancelToken token = {});
    Task<Link<SceneObject>> Spawn(std::string key, SceneObject* parent, Vector2 position, float rotation = 0,
                                  CancelToken token = {});

    /// Takes an object that was made elsewhere as an idle instance.
    void Insert(const std::string& key, SceneObject& object);

    /// Gives an instance back to the pool it came from. One that came from none, or whose pool has gone, is destroyed.
    static void Despawn(const Link<SceneObject>& instance);

    /// Destroys idle instances; those that are out can still come back.
    void Clear(const std::string& key);
    void Clear();

    /// The same, and nothing is spawned any more.
    void Destroy();

private:
    friend class PooledInstance;
    struct Stack;
    struct Place {
        Vector2 position;
        float rotation = 0;
    };
    Task<Link<SceneObject>> Spawn(const std::string& key, SceneObject* parent, std::optional<Place> place,
                                  CancelToken token);
    static Task<Link<SceneObject>> Fetch(std::shared_ptr<Stack> stack, std::optional<Link<SceneObject>> parent,
                                         std::optional<Place> place, CancelToken token);
    static void EndUse(SceneObject& instance);
    std::shared_ptr<Stack> StackOf(const std::string& key);

    const Activity _activity;
    std::map<std::string, std::shared_ptr<Stack>> _stacks;
    bool _isDestroyed = false;
};

}  // namespace Core
