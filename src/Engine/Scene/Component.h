#pragma once

#include "Engine/Math/GeometryForms.h"
#include "Engine/Objects/Description.h"
#include "Engine/Scene/Transform.h"
#include "Engine/Tasks/Task.h"

namespace Engine {

class Scene;

/// One ability of an object in the scene. It lives and goes with its object.
///
/// Its coroutines end cancelled at their next wait once it is destroyed, so they need no token for that.
class Component : public Object {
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

    // ---- Called by the scene ----

    virtual void OnCreated() {}      ///< inside the call that makes the object, when all its fields are set
    virtual void OnEnabled() {}
    virtual void OnDisabled() {}     ///< also before it is destroyed
    virtual void OnStart() {}        ///< before its first update
    virtual void OnUpdate();
    virtual void OnLateUpdate();
    virtual void OnRectChanged() {}  ///< its rectangle has another size
    virtual void OnDestroyed() {}    ///< at the end of the frame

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
