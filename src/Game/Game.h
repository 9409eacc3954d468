#pragma once

#include "Core/Core.h"

/// The game itself, built on `Core`. Each feature has a folder of its own.
namespace Game {
using namespace Core;

/// Returns the `shared_ptr` that owns an object, for code that has only a reference to it.
template<class T> std::shared_ptr<T> Shared(T& object) {
    return std::static_pointer_cast<T>(object.shared_from_this());
}

}  // namespace Game
