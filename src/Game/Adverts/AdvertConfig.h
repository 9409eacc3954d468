#pragma once

#include <map>

#include "Core/Flow/Requirements/Requirement.h"
#include "Core/Services/RemoteConfig/RemoteConfig.h"
#include "Game/Adverts/Adverts.h"

namespace Game {

class AdvertPlacement;

/// The IDs and names that the network uses for one type of advert, by platform: "_androidID" and "_androidName".
/// Platforms other than iOS, Android, Amazon and WSA use "_defaultID" and "_defaultName". Without an ID, adverts of
/// this type are disabled.
class AdUnit {
public:
    std::string ID() const { return Get("ID"); }
    std::string Name() const { return Get("Name"); }
    static bool IsKey(std::string_view name);  ///< whether `Texts` can contain this key
    std::map<std::string, std::string> Texts;

private:
    std::string Get(const char* what) const;
};

}  // namespace Game

template<> struct Engine::JsonForm<Game::AdUnit> {
    static JsonTree Write(const Game::AdUnit& unit, const JsonMode&) { return unit.Texts; }
    static void Read(const JsonTree& json, Game::AdUnit& unit, const JsonMode& mode) {
        JsonForm<decltype(unit.Texts)>::Read(json, unit.Texts, mode);
        for (const auto& [name, text] : unit.Texts) {
            if (mode.rejectsUnknownMembers && !Game::AdUnit::IsKey(name))
                throw JsonException("An ad unit has no member \"" + name + "\"");
        }
    }
};

namespace Game {

/// Settings of a placement: a point in the game at which adverts can be shown. Derive from it for placements that start
/// adverts by themselves or give rewards.
class AdvertPlacementConfig : public Object {
    DESCRIBED(AdvertPlacementConfig)
public:
    std::string ID;
    Requirements ProduceRequirements;  ///< for it to exist; checked when the game enters a state
    Requirements DisplayRequirements;  ///< for an advert to be offered; checked each time
    virtual AdvertType Type() const { return AdvertType::Rewarded; }
    virtual std::shared_ptr<AdvertPlacement> MakePlacement(Container& container, std::string segment,
                                                           AdUnit unit) const;
};

/// A placement where the player starts the advert with a button.
class AdvertRewardedPlacementConfig final : public AdvertPlacementConfig {
    DESCRIBED(AdvertRewardedPlacementConfig)
};

/// The advert settings for one segment of players.
class AdvertConfig final : public RemoteConfig<AdvertConfig> {
    DESCRIBED(AdvertConfig)
public:
    std::string ID;  ///< the segment's name in analytics
    AdUnit RewardedAdUnit;
    AdUnit InterstitialAdUnit;
    AdUnit BannerAdUnit;
    Core::Requirements Requirements;
    std::vector<std::shared_ptr<AdvertPlacementConfig>> Placements;
    const AdUnit& GetAdUnit(AdvertType type) const;
    std::shared_ptr<AdvertPlacementConfig> GetPlacement(const std::string& id) const;  ///< null if there is none
};

class AdvertSettings final : public DataAsset {
    DESCRIBED(AdvertSettings)
public:
    std::vector<std::shared_ptr<AdvertConfig>> Configs;  ///< the first one whose requirements hold applies
};

}  // namespace Game
