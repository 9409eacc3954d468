#pragma once

#include "Core/Start/Automation.h"
#include "Game/Adverts/AdvertConfig.h"

namespace Game {

/// All advert configurations, and the one that applies to the player.
class AdvertRepository final : public Object {
    DESCRIBED(AdvertRepository)
public:
    /// Preference with the IDs of the ad units that the network disables at its next start. It exists only while
    /// adverts are disabled.
    static constexpr const char* DISABLED_KEY = "System.Advert.DISABLED";

    bool Enabled() const;

    /// Adds a configuration, unless its ID is empty or already taken. Those in the settings are registered from the
    /// start.
    void Register(std::shared_ptr<AdvertConfig> config);
    void Unregister(const AdvertConfig& config);

    std::vector<std::shared_ptr<const AdvertConfig>> Configs() const;
    std::shared_ptr<const AdvertConfig> Get(const std::string& id) const;

    /// Selects the first configuration whose requirements hold, and returns it. Returns null if there is none.
    std::shared_ptr<const AdvertConfig> Refresh();
    const std::shared_ptr<const AdvertConfig>& Config() const { return _config; }

private:
    void RegisterAll(AdvertSettings* settings);
    void OnRemoteConfigUpdate();

    std::vector<std::shared_ptr<AdvertConfig>> _configs;
    std::shared_ptr<const AdvertConfig> _config;
    bool _isSwitchedOff = false;
    RequirementChecker* _checker = nullptr;
    IAutomationEnvironment* _environment = nullptr;
    IRemoteConfigRepository* _repository = nullptr;
};

}  // namespace Game
