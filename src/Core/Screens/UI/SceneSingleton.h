#pragma once

#include "Core/Core.h"
#include "Engine/Scene/Scene.h"

namespace Core {

/// Base of components with a single instance that lives until the program ends. The first instance stays, and later
/// instances are destroyed together with their objects.
template<class T> class SceneSingleton : public Component {
public:
    /// Null until the first instance is created.
    static T* Instance() { return Current<Slot>().Instance.Get(); }

    void OnCreated() final {
        if (Instance()) return Owner().Destroy();
        Current<Slot>().Instance = static_cast<T*>(this);
        GetScene().KeepAcrossLoads(Owner());
        Initialize();
    }

protected:
    virtual void Initialize() {}

private:
    struct Slot {
        Link<T> Instance;
    };
};

}  // namespace Core
