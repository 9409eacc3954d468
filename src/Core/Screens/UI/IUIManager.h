#pragma once

#include <string>

#include "Core/Screens/UI/UIComponent.h"

namespace Core {

/// Marks a class of views of which there is one at a time. It tells the manager when it comes and when it has gone;
/// between the two, `CreateUI` gives just this one.
class ISingleInstance {
public:
    virtual ~ISingleInstance() = default;
};

/// The one factory of views.
class IUIManager {
public:
    virtual ~IUIManager() = default;

    /// The canvas on which the views of a layer lie; null between two scenes.
    virtual SceneObject* GetCanvas(UILayer layer) const = 0;

    /// A view of this class from the template at the address: injected, above all others on the canvas of its layer,
    /// and not active yet. Null when it was cancelled, or could not be made, which the log tells.
    template<class T> Task<Link<T>> CreateUI(std::string address, UILayer layer, CancelToken token = {}) {
        const Link<Component> view = co_await CreateUI(ClassOf<T>(), std::move(address), layer, std::move(token));
        co_return view ? static_cast<T*>(view->GetClass().Cast(view->Address(), TypeOf<T>())) : nullptr;
    }
    virtual Task<Link<Component>> CreateUI(const ClassInfo& view, std::string address, UILayer layer,
                                           CancelToken token = {}) = 0;

    /// Takes a view back, to use it again.
    virtual void RemoveUI(const Link<Component>& view) = 0;

    // ---- For each `ISingleInstance` ----

    virtual void Register(Component& view) = 0;  ///< the first one counts
    virtual void Unregister(const Component& view) = 0;
};

}  // namespace Core
