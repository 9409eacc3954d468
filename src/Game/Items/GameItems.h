#pragma once

#include "Core/Player/Items/ItemManager.h"
#include "Game/Game.h"

namespace Game {

/// All items, and those that the game knows by name.
class GameItemConfig final : public ItemConfig {
    DESCRIBED(GameItemConfig)
public:
    ItemReference Soft;  ///< supplies
    ItemReference Hard;  ///< coins
    ItemReference Lives;
    ItemReference NoAds;
};

}  // namespace Game
