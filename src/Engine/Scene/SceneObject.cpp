/*
 * Keeps the tree of objects and the state of their components consistent. A change of activity
 * runs down from an object through `Refresh`, which compares the old with the new state and calls
 * `OnEnabled` or `OnDisabled` only where it differs. Objects begin asleep: `Wake` first marks the
 * whole branch, then creates its components, then activates them. Destruction deactivates first,
 * then cancels, detaches and queues the object for the scene, which calls `OnDestroyed` later.
 * Callbacks can alter the tree at any point, so loops that call them run over copies.
 */
#include "Engine/Scene/SceneObject.h"

#include <algorithm>

#include "Engine/Scene/Guarded.h"
#include "Engine/Scene/Scene.h"

namespace Engine {

// ---- Component -----------------------------------------------------------------------------------------------------

DESCRIBE(Component) {}
DESCRIBE(SceneObject) { is.Callable<&SceneObject::SetActive>("SetActive"); }

void Component::SetEnabled(bool isEnabled) {
    _isEnabled = isEnabled;
    Refresh();
}

/// These defaults run once for each component that does not override them, and switch off further calls.
void Component::OnUpdate() { _wantsUpdates = false; }
void Component::OnLateUpdate() { _wantsLateUpdates = false; }

bool Component::IsListenerActive() const { return !_owner->IsSuspended(); }

void Component::Refresh() {
    const bool isActive = _isCreated && _isEnabled && !IsDestroyed() && _owner->IsActive();
    if (isActive == _isActive) return;
    // Stored before the callback, so that a nested `SetEnabled` or `SetActive` compares with the
    // new state and does not repeat the call.
    _isActive = isActive;
    if (isActive) {
        if (!_isStarted) GetScene()._starting.push_back(std::static_pointer_cast<Component>(shared_from_this()));
        Guarded(*this, &Component::OnEnabled);
    } else {
        Guarded(*this, &Component::OnDisabled);  // a failure must not stop the destruction
    }
}

void Component::Destroy() {
    if (IsDestroyed()) return;
    // The owner's list may hold the last reference, so this one keeps the component alive until it
    // is queued.
    const auto self = std::static_pointer_cast<Component>(shared_from_this());
    // `OnDisabled` runs before the life is cancelled, so it still sees a component that is not
    // destroyed.
    SetEnabled(false);
    if (IsDestroyed()) return;  // by `OnDisabled`
    _life.Cancel();
    std::erase(_owner->_components, self);
    GetScene()._destroyed.push_back(self);
}

// ---- Hierarchy -----------------------------------------------------------------------------------------------------

std::vector<std::shared_ptr<SceneObject>>& SceneObject::Siblings() const {
    return _parent ? _parent->_children : _scene._roots;
}

void SceneObject::SetParent(SceneObject* parent, bool keepsWorldPosition) {
    if (parent == _parent) return;
    // A cycle would make every walk up the parents endless, like those in `Path` and `IsInside`.
    if (parent && parent->IsInside(*this)) throw std::logic_error("An object can't be put inside itself: " + Name);
    // World values depend on the parent, so they are read before it changes.
    const Vector2 position = _transform.Position(), scale = _transform.Scale();
    const float rotation = _transform.Rotation();

    const auto self = std::static_pointer_cast<SceneObject>(shared_from_this());
    // This must come before the new parent is set, since `Siblings` would otherwise return the
    // list of the new one.
    std::erase(Siblings(), self);
    _parent = parent;
    Siblings().push_back(self);
    _transform.Invalidate();
    if (keepsWorldPosition) {
        const Vector2 outer = parent ? parent->_transform.Scale() : Vector2{1, 1};
        // A world scale of 2 below a parent with scale 4 becomes a local 0.5. For a parent scaled
        // to 0 no local value could restore it, so 0 avoids the division.
        _transform.SetLocalScale({outer.x == 0 ? 0 : scale.x / outer.x, outer.y == 0 ? 0 : scale.y / outer.y});
        _transform.SetRotation(rotation);
        _transform.SetPosition(position);
    }
    // A sleeping object wakes when it is moved below an awake parent. Otherwise only its activity
    // is updated, as the new parent may be inactive.
    if (parent && parent->_isAwake && !_isAwake)
        Wake();
    else
        Refresh();
    const auto components = _components;
    for (const auto& component : components) {
        if (component->_isCreated) component->OnParentChanged();
    }
}

int SceneObject::SiblingIndex() const {
    return static_cast<int>(std::ranges::find(Siblings(), this, &std::shared_ptr<SceneObject>::get) -
                            Siblings().begin());
}

void SceneObject::SetSiblingIndex(int index) {
    auto& siblings = Siblings();
    const auto self = siblings[static_cast<size_t>(SiblingIndex())];
    std::erase(siblings, self);
    const auto last = static_cast<int>(siblings.size());
    // The index counts without the object itself: moving A in A B C D to 2 gives B C A D. A
    // negative or too large index puts it last.
    siblings.insert(siblings.begin() + (index < 0 || index > last ? last : index), self);
}

bool SceneObject::IsInside(const SceneObject& other) const {
    for (const SceneObject* object = this; object; object = object->_parent) {
        if (object == &other) return true;
    }
    return false;
}

SceneObject* SceneObject::Find(std::string_view path) const {
    const size_t slash = path.find('/');
    const std::string_view name = path.substr(0, slash);
    for (const auto& child : _children) {
        if (child->Name != name) continue;
        if (slash == std::string_view::npos) return child.get();
        // If the rest of the path is missing below this child, the search goes on, since a later
        // sibling may have the same name.
        if (SceneObject* found = child->Find(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

std::string SceneObject::Path() const { return _parent ? _parent->Path() + "/" + Name : Name; }

// ---- Activity ------------------------------------------------------------------------------------------------------

void SceneObject::SetActive(bool isActive) {
    _isActiveSelf = isActive;
    Refresh();
}

Handle SceneObject::Suspend() {
    // Counted, so that with two overlapping suspensions the object resumes only after both handles
    // are gone.
    ++_suspensions;
    return Handle([self = Link(this)] {
        if (self) --self->_suspensions;
    });
}

bool SceneObject::IsSuspended() const { return _suspensions > 0 || (_parent && _parent->IsSuspended()); }

void SceneObject::Refresh() {
    // Looking at the direct parent is enough, because its own flag already includes all objects
    // above it and is updated before its children.
    const bool isActive = _isAwake && _isActiveSelf && !IsDestroyed() && (!_parent || _parent->_isActive);
    if (isActive == _isActive) return;
    _isActive = isActive;
    const auto components = _components;
    for (const auto& component : components) component->Refresh();
    const auto children = _children;
    for (const auto& child : children) child->Refresh();
}

void SceneObject::Wake() {
    if (_isAwake) return;
    std::vector<std::shared_ptr<Component>> created;
    const auto wake = [&](const auto& recurse, SceneObject& object) -> void {
        // The whole branch is marked before the first `OnCreated`, so a component that such a
        // callback adds is registered by `Add` at once.
        object._isAwake = true;
        if (object._transform.HasRect()) _scene.CheckSizeLater(object);
        for (const auto& component : object._components) created.push_back(component);
        for (const auto& child : object._children) recurse(recurse, *child);
    };
    wake(wake, *this);
    for (const auto& component : created) {
        try {
            _scene.Register(component);
        } catch (...) {
            // The caller gets an error of the object's own components, and the remaining ones are
            // then not created.
            if (component->_owner == this) throw;  // a failed component of a child is only removed
            Log::Exception(std::current_exception());
            component->Destroy();
        }
    }
    Refresh();
    for (const auto& component : created) component->Refresh();  // an `OnCreated` may have activated the object already
}

Component& SceneObject::Add(std::shared_ptr<Component> component) {
    component->_owner = this;
    _components.push_back(component);
    // In a sleeping object the component just waits in the list, until `Wake` collects it.
    if (_isAwake) {
        _scene.Register(component);
        component->Refresh();
    }
    return *component;
}

void SceneObject::Destroy() {
    // The second flag covers the time in which `OnDisabled` runs: the life is not cancelled yet,
    // but another `Destroy` must not start over.
    if (IsDestroyed() || _isBeingDestroyed) return;
    _isBeingDestroyed = true;
    const auto self = std::static_pointer_cast<SceneObject>(shared_from_this());
    SetActive(false);
    const auto cancel = [](const auto& recurse, SceneObject& object) -> void {
        object._life.Cancel();
        const auto components = object._components;
        for (const auto& component : components) component->_life.Cancel();
        const auto children = object._children;
        for (const auto& child : children) recurse(recurse, *child);
    };
    // Everything below is cancelled at once, but stays attached to this object. Only the top is
    // queued, and `CallOnDestroyed` walks down from there.
    cancel(cancel, *this);
    std::erase(Siblings(), self);
    _scene._destroyed.push_back(self);
}

/// Calls `OnDestroyed` for the object and its descendants, including those that were added after its destruction.
void SceneObject::CallOnDestroyed() {
    _life.Cancel();
    const auto components = _components;
    for (const auto& component : components) {
        component->_life.Cancel();
        Guarded(*component, &Component::OnDestroyed);
    }
    const auto children = _children;
    for (const auto& child : children) child->CallOnDestroyed();
    // The parent is a plain pointer and may be freed while someone still holds this object.
    _parent = nullptr;
}

}  // namespace Engine
