#pragma once

#include "Game/Game.h"

namespace Game {

/// Sells coins, and more.
class IBankManager {
public:
    virtual ~IBankManager() = default;
    virtual Task<> Show(std::string source) = 0;  ///< ends when the player has closed it
};

}  // namespace Game
