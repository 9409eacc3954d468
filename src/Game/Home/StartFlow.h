#pragma once

#include "Game/Levels/Levels.h"
#include "Game/Lives/LivesManager.h"

namespace Game {

/// Starts the level that the player has reached, wherever he presses a button for it.
class IStartCoreFlow {
public:
    virtual ~IStartCoreFlow() = default;
    virtual Task<> Do() = 0;
};

/// Follows the player from screen to screen, for statistics.
class IJumpScreenTracker {
public:
    virtual ~IJumpScreenTracker() = default;
    virtual void SetTransitionContext(std::string from, std::string to) = 0;
};

}  // namespace Game
