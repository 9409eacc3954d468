#pragma once

#include "Game/Levels/Levels.h"
#include "Game/Lives/LivesManager.h"

namespace Game {

/// Starts the level that the player has reached. Used by every button that does so.
class IStartCoreFlow {
public:
    virtual ~IStartCoreFlow() = default;
    virtual Task<> Do() = 0;
};

}  // namespace Game
