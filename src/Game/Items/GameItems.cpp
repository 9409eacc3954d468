/*
 * Fills the item references of `GameItemConfig` from the settings asset "settings/items", each
 * under the name of its field.
 */
#include "Game/Items/GameItems.h"

#include "Core/Basics/Setup/ProjectInstaller.h"

namespace Game {

DESCRIBE(GameItemConfig) {
    is.A<ItemConfig>();
    is.Marked(SettingsAsset{"settings/items"});
    is.Stored<&GameItemConfig::Soft>("Soft");
    is.Stored<&GameItemConfig::Hard>("Hard");
    is.Stored<&GameItemConfig::Lives>("Lives");
    is.Stored<&GameItemConfig::NoAds>("NoAds");
}

}  // namespace Game
