#pragma once

#include "Core/Core.h"
#include "Engine/Scene/Scene.h"

namespace Core {

/// A component of which one instance lives for the whole run. The first one stays; every later one goes, with its
/// object.
template<class T> class SceneSingleton : public Component {
public:
    /// Null before the first one is there.
    static T* Instance() { return Current<Slot>().instance.Get(); }

    void OnCreated() final {
        if (Instance()) return Owner().Destroy();
        Current<Slot>().instance = static_cast<T*>(this);
        GetScene().KeepAcrossLoads(Owner());
        Initialize();
    }

protected:
    virtual void Initialize() {}

private:
    struct Slot {
        Link<T> instance;
    };
};

}  // namespace Core
