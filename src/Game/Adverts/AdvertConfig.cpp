/*
 * Describes how advert settings are stored and answers lookups on them. The descriptions bind each
 * stored name to a member, with polymorphic lists for requirements and placements of different
 * types. From a loaded configuration, a caller takes the ad unit for a type of advert and lets a
 * placement's configuration create the running placement with it. The ad unit picks its text by
 * the device's platform each time it is asked.
 */
#include "Game/Adverts/AdvertConfig.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Constants.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Basics/Strings.h"
#include "Game/Adverts/AdvertPlacement.h"

namespace Game {

DESCRIBE(AdvertPlacementConfig) {
    is.Stored<&AdvertPlacementConfig::ID>("ID");
    is.Stored<&AdvertPlacementConfig::ProduceRequirements, PolymorphicList<IRequirement>>("ProduceRequirements");
    is.Stored<&AdvertPlacementConfig::DisplayRequirements, PolymorphicList<IRequirement>>("DisplayRequirements");
}
DESCRIBE(AdvertRewardedPlacementConfig) {
    is.A<AdvertPlacementConfig>();
    is.Marked(Polymorph{});
}
DESCRIBE(AdvertConfig) {
    is.A<RemoteConfig<AdvertConfig>>();
    is.Stored<&AdvertConfig::ID>("ID");
    is.Stored<&AdvertConfig::RewardedAdUnit>("RewardedAdUnit");
    is.Stored<&AdvertConfig::InterstitialAdUnit>("InterstitialAdUnit");
    is.Stored<&AdvertConfig::BannerAdUnit>("BannerAdUnit");
    is.Stored<&AdvertConfig::Requirements, PolymorphicList<IRequirement>>("Requirements");
    is.Stored<&AdvertConfig::Placements, PolymorphicList<AdvertPlacementConfig>>("Placements");
}
DESCRIBE(AdvertSettings) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/adverts"});
    is.Stored<&AdvertSettings::Configs>("Configs");
}

// In lower case, because `Get` lowers the device's platform before it compares. `IsKey` uses the
// same list, so a platform added here has its keys accepted too.
static constexpr std::array<std::string_view, 4> Platforms{"ios", "android", "amazon", "wsa"};

std::string AdUnit::Get(const char* what) const {
    const std::string platform = ToLower(Device::Platform());
    const bool hasOwnKeys = Contains(Platforms, platform);
    // For the platform "Android", `Get("ID")` looks up "_androidID". A listed platform without
    // such an entry does not fall back to "_defaultID".
    return Core::Get(Texts, "_" + (hasOwnKeys ? platform : "default") + what);
}

bool AdUnit::IsKey(std::string_view name) {
    const auto isFor = [name](std::string_view platform) {
        return name == fmt::format("_{}ID", platform) || name == fmt::format("_{}Name", platform);
    };
    return isFor("default") || std::ranges::any_of(Platforms, isFor);
}

std::shared_ptr<AdvertPlacement> AdvertPlacementConfig::MakePlacement(Container& container, std::string segment,
                                                                      AdUnit unit) const {
    return container.Make<AdvertPlacement>(this, std::move(segment), std::move(unit));
}

std::shared_ptr<AdvertPlacementConfig> AdvertConfig::GetPlacement(const std::string& id) const {
    // If two placements share an ID, the first in the list wins.
    const auto found = std::ranges::find(Placements, id, &AdvertPlacementConfig::ID);
    return found == Placements.end() ? nullptr : *found;
}

const AdUnit& AdvertConfig::GetAdUnit(AdvertType type) const {
    if (type == AdvertType::Rewarded) return RewardedAdUnit;
    // Every type other than rewarded and interstitial gets the banner unit.
    return type == AdvertType::Interstitial ? InterstitialAdUnit : BannerAdUnit;
}

}  // namespace Game
