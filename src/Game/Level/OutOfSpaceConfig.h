#pragma once

#include "Engine/Assets/Assets.h"
#include "Game/Game.h"

namespace Game {

/// The price for continuing with a full hand. It rises with each use in a level.
class OutOfSpaceConfig final : public DataAsset {
    DESCRIBED(OutOfSpaceConfig)
public:
    int InitialCost = 0;
    int CostStep = 0;

    int Cost(int continues) const { return InitialCost + CostStep * continues; }
};

}  // namespace Game
