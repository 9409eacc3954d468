#pragma once

#include "Core/Player/Items/ItemManager.h"
#include "Game/Game.h"

namespace Game {

/// All items, with references to those that the code uses.
class GameItemConfig final : public ItemConfig {
    DESCRIBED(GameItemConfig)
public:
    ItemReference Soft;  ///< supplies
    ItemReference Hard;  ///< coins
    ItemReference Lives;
    ItemReference NoAds;
};

}  // namespace Game
