#pragma once

#include <exception>

#include "Engine/Basics/Log.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// Calls a callback of a component and logs exceptions, so that other components still get theirs.
inline void Guarded(Component& component, void (Component::*callback)()) {
    try {
        (component.*callback)();
    } catch (...) {
        Log::Error("[Scene] {} of {} failed", component.ClassName(), component.Owner().Path());
        Log::Exception(std::current_exception());
    }
}

}  // namespace Engine
