#pragma once

#include <string>

#include "Core/Core.h"
#include "Engine/Scene/Component.h"

namespace Core {

/// The canvases of a scene. The number is that of the layer which the camera sees.
enum class UILayer { None = -1, Gameplay = 3, UI = 5, Overlay = 10 };

/// A view that comes and goes.
class IUIComponent {
public:
    virtual ~IUIComponent() = default;
    virtual Task<> Show() = 0;
    virtual Task<> Hide() = 0;
};

/// The one factory of views.
class IUIManager {
public:
    virtual ~IUIManager() = default;

    /// A view of this class from the template at the address: injected, on the canvas of its layer, and not active yet.
    /// Null when it can't be made.
    virtual Task<Link<Component>> CreateUI(const ClassInfo& view, std::string address, UILayer layer,
                                           CancelToken token = {}) = 0;
};

}  // namespace Core
