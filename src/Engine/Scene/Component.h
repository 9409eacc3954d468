#pragma once

#include "Engine/Basics/Description.h"
#include "Engine/Basics/EventDispatcher.h"
#include "Engine/Basics/GeometryForms.h"
#include "Engine/Basics/SignalForm.h"
#include "Engine/Basics/Task.h"
#include "Engine/Scene/Transform.h"

namespace Engine {

class Scene;

/// In templates, a link is written as the path to an object or component.
template<class T> struct JsonForm<Link<T>> {
    static JsonTree Write(const Link<T>&, const JsonMode&) {
        throw JsonException("References to scene objects can't be written to JSON");
    }
    static void Read(const JsonTree& json, Link<T>& link, const JsonMode& mode) {
        std::string path;
        JsonForm<std::string>::Read(json, path, mode);
        if (!mode.links) throw JsonException("Only templates can refer to scene objects");
        link = path.empty() ? nullptr : static_cast<T*>(mode.links->Find(path, TypeOf<T>()));
    }
};

/// A component gives an object of the scene one ability, and is destroyed with it.
///
/// Destroying a component cancels the waits of its coroutines. Deactivating its object does not, so the coroutines of
/// an object that is kept for later use, like that of a closed window, continue.
class Component : public Object, public IEventListener {
    DESCRIBED(Component)
public:
    SceneObject& Owner() const { return *_owner; }
    Transform& GetTransform() const;
    Scene& GetScene() const;

    bool IsEnabled() const { return _isEnabled; }
    void SetEnabled(bool isEnabled);

    /// Whether the component is enabled, and its object and all parents are active.
    bool IsActive() const { return _isActive; }

    bool IsDestroyed() const override { return _life.IsCanceled(); }
    CancelToken LifeToken() const override { return _life.Token(); }
    void Destroy();

    /// Whether it receives events of the `EventDispatcher`. It does so even while it is inactive, but not while its
    /// object is suspended.
    bool IsListenerActive() const override;

    // ---- Callbacks of the scene ----

    virtual void OnCreated() {}  ///< within the call that creates the object, after its members have been set
    virtual void OnEnabled() {}
    virtual void OnDisabled() {}  ///< also before it is destroyed, if it was active
    virtual void OnStart() {}     ///< before its first update
    virtual void OnUpdate();
    virtual void OnLateUpdate();
    virtual void OnRectChanged() {}    ///< after the size of its rectangle has changed
    virtual void OnParentChanged() {}  ///< after its object has moved to another parent
    virtual void OnDestroyed() {}      ///< at the end of the frame in which it was destroyed

private:
    friend class SceneObject;
    friend class Scene;
    void Refresh();

    SceneObject* _owner = nullptr;
    CancelSource _life;
    bool _isCreated = false;
    bool _isEnabled = true;
    bool _isActive = false;
    bool _isStarted = false;
    bool _wantsUpdates = true;
    bool _wantsLateUpdates = true;
};

}  // namespace Engine
