/*
 * Registers the asset "settings/out-of-space" with the two stored numbers from which
 * `OutOfSpaceConfig::Cost` calculates the price.
 */
#include "Game/Level/OutOfSpaceConfig.h"

#include "Core/Basics/Setup/ProjectInstaller.h"

namespace Game {

DESCRIBE(OutOfSpaceConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/out-of-space"});
    is.Stored<&OutOfSpaceConfig::InitialCost>("InitialCost");
    is.Stored<&OutOfSpaceConfig::CostStep>("CostStep");
}

}  // namespace Game
