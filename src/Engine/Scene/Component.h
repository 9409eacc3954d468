#pragma once

#include "Engine/Basics/Description.h"
#include "Engine/Basics/EventDispatcher.h"
#include "Engine/Basics/GeometryForms.h"
#include "Engine/Basics/SignalForm.h"
#include "Engine/Basics/Task.h"
#include "Engine/Scene/Transform.h"

namespace Engine {

class Scene;

/// In templates, a thing of the scene is the path to it.
template<class T> struct JsonForm<Link<T>> {
    static JsonTree Write(const Link<T>&, const JsonMode&) {
        throw JsonException("Things of the scene are not written");
    }
    static void Read(const JsonTree& json, Link<T>& link, const JsonMode& mode) {
        std::string path;
        JsonForm<std::string>::Read(json, path, mode);
        if (!mode.links) throw JsonException("Only a template can point at things of the scene");
        link = path.empty() ? nullptr : static_cast<T*>(mode.links->Find(path, TypeOf<T>()));
    }
};

/// One ability of an object in the scene. It lives and goes with its object.
///
/// Its coroutines end cancelled at their next wait once it is destroyed, so they need no token for that.
class Component : public Object, public IEventListener {
    DESCRIBED(Component)
public:
    SceneObject& Owner() const { return *_owner; }
    Transform& GetTransform() const;
    Scene& GetScene() const;

    bool IsEnabled() const { return _isEnabled; }
    void SetEnabled(bool isEnabled);

    /// Enabled, on an object that is active with all its parents.
    bool IsActive() const { return _isActive; }

    bool IsDestroyed() const override { return _life.IsCanceled(); }
    CancelToken LifeToken() const override { return _life.Token(); }
    void Destroy();

    /// It hears events also while it is not active, but not while its object rests.
    bool IsListenerActive() const override;

    // ---- Called by the scene ----

    virtual void OnCreated() {}  ///< inside the call that makes the object, when all its fields are set
    virtual void OnEnabled() {}
    virtual void OnDisabled() {}  ///< also before it is destroyed
    virtual void OnStart() {}     ///< before its first update
    virtual void OnUpdate();
    virtual void OnLateUpdate();
    virtual void OnRectChanged() {}    ///< its rectangle has another size
    virtual void OnParentChanged() {}  ///< its object has another parent
    virtual void OnDestroyed() {}      ///< at the end of the frame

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
