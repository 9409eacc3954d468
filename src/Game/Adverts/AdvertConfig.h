#pragma once

#include <map>

#include "Core/Flow/Requirements/Requirement.h"
#include "Core/Services/RemoteConfig/RemoteConfig.h"
#include "Game/Adverts/Adverts.h"

namespace Game {

class AdvertPlacement;

/// What the network knows one kind of adverts by, on each platform: "_androidID" and "_androidName", or "_defaultID"
/// for those that have none of their own. Without an ID there are no such adverts.
class AdUnit {
public:
    std::string ID() const { return Get("ID"); }
    std::string Name() const { return Get("Name"); }
    static bool IsText(std::string_view name);  ///< which one of them can have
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
            if (mode.rejectsUnknownMembers && !Game::AdUnit::IsText(name))
                throw JsonException("An ad unit has no \"" + name + "\"");
        }
    }
};

namespace Game {

/// One place in the game where an advert may play. Derive from it for one that plays by itself, or gives something.
class AdvertPlacementConfig : public Object {
    DESCRIBED(AdvertPlacementConfig)
public:
    std::string ID;
    Requirements ProduceRequirements;  ///< asked whenever the game enters a state
    Requirements DisplayRequirements;  ///< asked whenever the advert could be offered
    virtual AdvertType Type() const { return AdvertType::Rewarded; }
    virtual std::shared_ptr<AdvertPlacement> MakePlacement(Container& container, std::string segment,
                                                           AdUnit unit) const;
};

/// Behind a button of the game.
class AdvertRewardedPlacementConfig final : public AdvertPlacementConfig {
    DESCRIBED(AdvertRewardedPlacementConfig)
};

/// The adverts for one kind of player.
class AdvertConfig final : public RemoteConfig<AdvertConfig> {
    DESCRIBED(AdvertConfig)
public:
    std::string ID;  ///< names the segment in statistics
    AdUnit RewardedAdUnit;
    AdUnit InterstitialAdUnit;
    AdUnit BannerAdUnit;
    Core::Requirements Requirements;
    std::vector<std::shared_ptr<AdvertPlacementConfig>> Placements;
    const AdUnit& GetAdUnit(AdvertType type) const;
    std::shared_ptr<AdvertPlacementConfig> GetPlacement(const std::string& id) const;  ///< null when there is none
};

class AdvertSettings final : public DataAsset {
    DESCRIBED(AdvertSettings)
public:
    std::vector<std::shared_ptr<AdvertConfig>> Configs;  ///< the first that applies counts
};

}  // namespace Game
