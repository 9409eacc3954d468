#pragma once

#include <string>

#include "Engine/Basics/Log.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// Calls a component back. When it fails, that is told, and the others get their turn.
inline void Guarded(Component& component, void (Component::*callback)()) {
    try {
        (component.*callback)();
    } catch (...) {
        Log::Error("[Scene] " + std::string(component.ClassName()) + " of " + component.Owner().Path() + " failed");
        Log::Exception(std::current_exception());
    }
}

}  // namespace Engine
