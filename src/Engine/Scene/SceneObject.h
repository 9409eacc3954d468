#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "Engine/Basics/Finally.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/Transform.h"

namespace Engine {

/// Whether a search includes inactive objects.
enum Search { OnlyActive, IncludeInactive };

/// An object of the scene, with a name, a transform, components and children.
class SceneObject final : public Object {
    DESCRIBED(SceneObject)
public:
    std::string Name;
    int Layer = 0;  ///< selects the camera that draws it

    Transform& GetTransform() { return _transform; }
    const Transform& GetTransform() const { return _transform; }
    Scene& GetScene() const { return _scene; }

    // ---- Hierarchy ----

    SceneObject* Parent() const { return _parent; }
    std::span<const std::shared_ptr<SceneObject>> Children() const { return _children; }

    /// Moves the object to the end of the new parent's children; null makes it a root. It keeps its position, rotation
    /// and scale in the world, or otherwise those relative to its parent.
    void SetParent(SceneObject* parent, bool keepsWorldPosition = true);

    /// Later siblings are drawn over earlier ones.
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling() { SetSiblingIndex(-1); }

    bool IsInside(const SceneObject& other) const;  ///< also true for itself

    /// Finds a descendant by its path of names: "Panel/Title". Returns null if there is none.
    SceneObject* Find(std::string_view path) const;
    std::string Path() const;  ///< from the root, for messages: "Home/Panel/Title"

    // ---- Activity ----

    bool IsAwake() const { return _isAwake; }  ///< whether its components get callbacks
    bool IsActiveSelf() const { return _isActiveSelf; }
    bool IsActive() const { return _isActive; }  ///< awake, and active with all its parents
    void SetActive(bool isActive);

    /// Suspends the object until the handle is released, like a closed window that will be reused. Its components and
    /// those of its descendants receive no events meanwhile.
    [[nodiscard]] Handle Suspend();
    bool IsSuspended() const;

    // ---- Components, by class or interface ----

    template<class T> T& Add() { return static_cast<T&>(Add(std::make_shared<T>())); }
    Component& Add(std::shared_ptr<Component> component);

    template<class T> T* Get() const {
        for (const auto& component : _components) {
            if (T* found = dynamic_cast<T*>(component.get())) return found;
        }
        return nullptr;
    }
    template<class T> T& GetOrAdd() {
        T* existing = Get<T>();
        return existing ? *existing : Add<T>();
    }
    template<class T> T* GetInChildren(Search search = OnlyActive) const {  ///< itself first, then depth first
        if (search == OnlyActive && !_isActive) return nullptr;
        if (T* found = Get<T>()) return found;
        for (const auto& child : _children) {
            if (T* found = child->GetInChildren<T>(search)) return found;
        }
        return nullptr;
    }
    template<class T> T* GetInParents(Search search = IncludeInactive) const {  ///< itself first
        for (const SceneObject* object = this; object; object = object->_parent) {
            if (search == OnlyActive && !object->_isActive) continue;
            if (T* found = object->Get<T>()) return found;
        }
        return nullptr;
    }
    template<class T> std::vector<T*> GetAll() const {
        std::vector<T*> all;
        for (const auto& component : _components) {
            if (T* found = dynamic_cast<T*>(component.get())) all.push_back(found);
        }
        return all;
    }
    template<class T> std::vector<T*> GetAllInChildren(Search search = OnlyActive) const {
        std::vector<T*> all;
        CollectInChildren(all, search);
        return all;
    }
    std::span<const std::shared_ptr<Component>> Components() const { return _components; }

    // ---- Destruction ----

    /// Removes the object and its descendants from the scene. Links to them become null and their waits are cancelled
    /// at once. They are freed at the end of the frame.
    void Destroy();
    bool IsDestroyed() const override { return _life.IsCanceled(); }
    CancelToken LifeToken() const override { return _life.Token(); }

private:
    friend class Scene;
    friend class Component;
    SceneObject(Scene& scene, std::string name) : Name(std::move(name)), _scene(scene), _transform(*this) {}

    void Refresh();
    void Wake();
    void CallOnDestroyed();
    std::vector<std::shared_ptr<SceneObject>>& Siblings() const;

    template<class T> void CollectInChildren(std::vector<T*>& all, Search search) const {
        if (search == OnlyActive && !_isActive) return;
        for (const auto& component : _components) {
            if (T* found = dynamic_cast<T*>(component.get())) all.push_back(found);
        }
        for (const auto& child : _children) child->CollectInChildren(all, search);
    }

    Scene& _scene;
    Transform _transform;
    SceneObject* _parent = nullptr;
    std::vector<std::shared_ptr<SceneObject>> _children;
    std::vector<std::shared_ptr<Component>> _components;
    CancelSource _life;
    bool _isAwake = false;
    bool _isActiveSelf = true;
    bool _isActive = false;
    bool _isBeingDestroyed = false;
    int _suspensions = 0;
};

inline Transform& Component::GetTransform() const { return _owner->GetTransform(); }
inline Scene& Component::GetScene() const { return _owner->GetScene(); }

}  // namespace Engine
