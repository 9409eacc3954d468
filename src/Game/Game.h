#pragma once

#include "Core/Core.h"

/// This game, one folder a feature.
namespace Game {
using namespace Core;

/// The pointer that keeps an object alive, for who has only the object itself.
template<class T> std::shared_ptr<T> Shared(T& object) {
    return std::static_pointer_cast<T>(object.shared_from_this());
}

}  // namespace Game
