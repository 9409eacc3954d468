#pragma once

#include <string>

#include "Core/Screens/UI/UIComponent.h"

namespace Core {

/// Marks classes of views that have only one instance at a time. The view registers when it is created and unregisters
/// when it has closed. In between, `CreateUI` returns this instance.
class ISingleInstance {
public:
    virtual ~ISingleInstance() = default;
};

/// Creates and reuses all views.
class IUIManager {
public:
    virtual ~IUIManager() = default;

    /// Returns the canvas that contains the views of a layer. Null while scenes are changing.
    virtual SceneObject* GetCanvas(UILayer layer) const = 0;

    /// Creates a view of this class from a template. The view is injected, above all others on the canvas of its layer,
    /// and not active yet. Returns null if the token was cancelled or if an error occurred, which is logged.
    template<class T> Task<Link<T>> CreateUI(std::string address, UILayer layer, CancelToken token = {}) {
        const Link<Component> view = co_await CreateUI(ClassOf<T>(), std::move(address), layer, std::move(token));
        co_return view ? static_cast<T*>(view->GetClass().Cast(view->Address(), TypeOf<T>())) : nullptr;
    }
    virtual Task<Link<Component>> CreateUI(const ClassInfo& view, std::string address, UILayer layer,
                                           CancelToken token = {}) = 0;

    /// Returns a view to its pool, or destroys it if it has none.
    virtual void RemoveUI(const Link<Component>& view) = 0;

    // ---- Called by every `ISingleInstance` ----

    virtual void Register(Component& view) = 0;  ///< logs an error if there already is an instance
    virtual void Unregister(const Component& view) = 0;
};

}  // namespace Core
