#pragma once

#include "Core/Start/Automation.h"
#include "Game/Adverts/AdvertConfig.h"

namespace Game {

/// All configurations of adverts, and which of them applies to this player.
class AdvertRepository final : public Object {
    DESCRIBED(AdvertRepository)
public:
    /// Beside the profile while adverts are switched off from afar, for the next start of the network.
    static constexpr const char* DISABLED_KEY = "System.Advert.DISABLED";

    bool Enabled() const;

    /// Those of the settings are there from the start. Of two with one ID the first counts.
    void Register(std::shared_ptr<AdvertConfig> config);
    void Unregister(const AdvertConfig& config);

    std::vector<std::shared_ptr<const AdvertConfig>> Configs() const;
    std::shared_ptr<const AdvertConfig> Get(const std::string& id) const;

    /// Applies the first one whose conditions hold now; null when there is none.
    std::shared_ptr<const AdvertConfig> Refresh();
    const std::shared_ptr<const AdvertConfig>& Config() const { return _config; }

private:
    void Take(AdvertSettings* settings);
    void OnRemoteConfigUpdate();

    std::vector<std::shared_ptr<AdvertConfig>> _configs;
    std::shared_ptr<const AdvertConfig> _config;
    bool _isSwitchedOff = false;
    RequirementChecker* _checker = nullptr;
    IAutomationEnvironment* _environment = nullptr;
    IRemoteConfigRepository* _repository = nullptr;
};

}  // namespace Game
