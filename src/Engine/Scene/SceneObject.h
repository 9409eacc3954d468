#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "Engine/Basics/Finally.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/Transform.h"

namespace Engine {

/// Whether a search also looks at what is not active.
enum Search { OnlyActive, IncludeInactive };

/// A thing in the scene: a name, a place, components that give it its abilities, and children.
class SceneObject final : public Object {
    DESCRIBED(SceneObject)
public:
    std::string Name;
    int Layer = 0;  ///< chooses the camera that draws it

    Transform& GetTransform() { return _transform; }
    const Transform& GetTransform() const { return _transform; }
    Scene& GetScene() const { return _scene; }

    // ---- Family ----

    SceneObject* Parent() const { return _parent; }
    std::span<const std::shared_ptr<SceneObject>> Children() const { return _children; }

    /// The object goes to the end of the new parent's children. It keeps its place in the world, or its local one.
    void SetParent(SceneObject* parent, bool keepsWorldPlace = true);

    /// Later siblings are drawn over earlier ones.
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling() { SetSiblingIndex(-1); }

    bool IsInside(const SceneObject& other) const;  ///< or the same

    /// By names: "Panel/Title".
    SceneObject* Find(std::string_view path) const;
    std::string Path() const;  ///< from its root on, for people: "Home/Panel/Title"

    // ---- Activity ----

    bool IsAwake() const { return _isAwake; }  ///< its callbacks run
    bool IsActiveSelf() const { return _isActiveSelf; }
    bool IsActive() const { return _isActive; }  ///< with all its parents
    void SetActive(bool isActive);

    /// While a handle lives the object waits to be used again, as a closed window does: nothing in it or beneath it
    /// hears events.
    [[nodiscard]] Handle Rest();
    bool IsResting() const;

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
        T* known = Get<T>();
        return known ? *known : Add<T>();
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

    // ---- End ----

    /// The object and all beneath it leave the tree now, links to them read null, and their waits end cancelled.
    /// The memory goes at the end of the frame.
    void Destroy();
    bool IsDestroyed() const override { return _life.IsCanceled(); }
    CancelToken LifeToken() const override { return _life.Token(); }

private:
    friend class Scene;
    friend class Component;
    SceneObject(Scene& scene, std::string name) : Name(std::move(name)), _scene(scene), _transform(*this) {}

    void Refresh();
    void Wake();
    void End();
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
    bool _isEnding = false;
    int _rests = 0;
};

inline Transform& Component::GetTransform() const { return _owner->GetTransform(); }
inline Scene& Component::GetScene() const { return _owner->GetScene(); }

}  // namespace Engine
