#pragma once

#include "Engine/Assets/Assets.h"
#include "Game/Game.h"

namespace Game {

/// What it costs to go on with a full hand: a little more each time in one level.
class OutOfSpaceConfig final : public DataAsset {
    DESCRIBED(OutOfSpaceConfig)
public:
    int InitialCost = 0;
    int CostStep = 0;

    int Cost(int continues) const { return InitialCost + CostStep * continues; }
};

}  // namespace Game
