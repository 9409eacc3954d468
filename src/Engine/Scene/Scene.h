#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Loop/Loop.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// All objects of the game's world and interface, as trees. `Current<Scene>()` returns the only instance.
class Scene {
public:
    Scene();
    ~Scene();
    Scene(const Scene&) = delete;
    Scene& operator=(const Scene&) = delete;

    /// Creates an active object without components. It has a rectangle if its parent has one.
    SceneObject& Create(std::string name, SceneObject* parent = nullptr);

    /// The same, but components get no callbacks until `Wake` is called, so that they can be filled and injected first.
    SceneObject& CreateAsleep(std::string name, SceneObject* parent = nullptr);
    void Wake(SceneObject& object) { object.Wake(); }

    std::span<const std::shared_ptr<SceneObject>> Roots() const { return _roots; }

    /// Calls `OnRectChanged` for all components whose rectangle has changed its size. Returns whether there were any.
    /// This happens automatically in every frame.
    bool AnnounceSizes();

    /// Destroys all objects except those passed to `KeepAcrossLoads`.
    void Clear();

    /// Makes the object a root and keeps it when another scene is loaded.
    void KeepAcrossLoads(SceneObject& object);

private:
    friend class SceneObject;
    friend class Component;
    friend class Transform;

    void Register(const std::shared_ptr<Component>& component);
    void CheckSizeLater(SceneObject& object);
    void RunStarts();
    static void CallAll(std::vector<std::shared_ptr<Component>>& components, void (Component::*callback)(),
                        bool Component::* wantsCalls);
    void RunUpdates();
    void RunLateUpdates();
    void ReleaseDestroyed();

    std::vector<std::shared_ptr<SceneObject>> _roots;
    std::vector<std::weak_ptr<Object>> _survivors;
    std::vector<std::shared_ptr<Component>> _starting;
    std::vector<std::shared_ptr<Component>> _updating;
    std::vector<std::shared_ptr<Component>> _lateUpdating;
    std::vector<std::weak_ptr<Object>> _resized;
    std::vector<std::shared_ptr<Object>> _destroyed;
    std::vector<Handle> _phases;
};

}  // namespace Engine
