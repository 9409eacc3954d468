#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// A pool of template instances for reuse, e.g. windows, effects and list items. The instance that was returned last is
/// reused first. Idle instances stay where they are in the scene, but are inactive and receive no events. They are
/// destroyed with the pool.
class InstancePool {
public:
    enum Activity { Active, Inactive };

    /// With `Inactive`, the pool returns inactive instances, which the caller can prepare before activating them.
    explicit InstancePool(Activity activity = Active) : _activity(activity) {}
    ~InstancePool() { Destroy(); }
    InstancePool(const InstancePool&) = delete;
    InstancePool& operator=(const InstancePool&) = delete;

    /// Returns an idle or new instance of the template with this address or GUID, with its dependencies injected. Its
    /// position is that of the template, or the given one in the parent's local space. The result is null if the token
    /// is cancelled, or if the pool or the parent is destroyed meanwhile. Fails if there is no such template.
    Task<Link<SceneObject>> Spawn(std::string key, SceneObject* parent, CancelToken token = {});
    Task<Link<SceneObject>> Spawn(std::string key, SceneObject* parent, Vector2 position, float rotation = 0,
                                  CancelToken token = {});

    /// Adds an object that was created elsewhere as an idle instance.
    void Insert(const std::string& key, SceneObject& object);

    /// Returns an instance to its pool. Destroys it if it does not belong to one, or if the pool is destroyed.
    static void Despawn(const Link<SceneObject>& instance);

    /// Destroys the idle instances of one template or of all. Those in use can still be returned.
    void Clear(const std::string& key);
    void Clear();

    /// Destroys all idle instances and closes the pool: it spawns no more instances, and destroys those that are
    /// returned.
    void Destroy();

private:
    friend class PooledInstance;
    struct Stack;
    struct Pose {
        Vector2 Position;
        float Rotation = 0;
    };
    Task<Link<SceneObject>> Spawn(const std::string& key, SceneObject* parent, std::optional<Pose> pose,
                                  CancelToken token);
    static Task<Link<SceneObject>> Fetch(std::shared_ptr<Stack> stack, std::optional<Link<SceneObject>> parent,
                                         std::optional<Pose> pose, CancelToken token);
    static void EndUse(SceneObject& instance);
    std::shared_ptr<Stack> StackOf(const std::string& key);

    const Activity _activity;
    std::map<std::string, std::shared_ptr<Stack>> _stacks;
    bool _isDestroyed = false;
};

}  // namespace Core
