#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Loop/Loop.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// Everything that is in the game's world and on its screen, as trees of objects. `Current<Scene>()` is the one.
class Scene {
public:
    Scene();
    ~Scene();
    Scene(const Scene&) = delete;
    Scene& operator=(const Scene&) = delete;

    /// A new object, active and without components. Inside a rectangle it has one too.
    SceneObject& Create(std::string name, SceneObject* parent = nullptr);

    /// The same, but no callback runs until `Wake`: its fields can be set and its components injected first.
    SceneObject& CreateAsleep(std::string name, SceneObject* parent = nullptr);
    void Wake(SceneObject& object) { object.Wake(); }

    std::span<const std::shared_ptr<SceneObject>> Roots() const { return _roots; }

    /// Tells components that their rectangles have another size, and whether there were any. Happens by itself in every
    /// frame.
    bool AnnounceSizes();

    /// Destroys all that was not told to survive.
    void Clear();

    /// The object, which becomes a root, stays when another scene is loaded.
    void KeepAcrossLoads(SceneObject& object);

private:
    friend class SceneObject;
    friend class Component;
    friend class Transform;

    void Join(const std::shared_ptr<Component>& component);
    void CheckSizeLater(SceneObject& object);
    void RunStarts();
    static void CallAll(std::vector<std::shared_ptr<Component>>& all, void (Component::*callback)(),
                        bool Component::* wantsCalls);
    void RunUpdates();
    void RunLateUpdates();
    void Bury();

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
