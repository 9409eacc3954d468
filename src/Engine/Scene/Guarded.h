#pragma once

#include <string>

#include "Engine/Basics/Log.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// Calls a callback of a component and logs exceptions, so that other components still get theirs.
inline void Guarded(Component& component, void (Component::*callback)()) {
    try {
        (component.*callback)();
    } catch (...) {
        Log::Error("[Scene] " + std::string(component.ClassName()) + " of " + component.Owner().Path() + " failed");
        Log::Exception(std::current_exception());
    }
}

}  // namespace Engine
