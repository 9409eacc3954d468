/*
 * Keeps the registered advert configurations and selects the one that applies to the player. The
 * settings are registered on injection, remote settings are applied to them later, and Refresh
 * picks the first match in the order of registration. A remote update does not select anew:
 * _config keeps pointing to the same configuration until Refresh runs again.
 */
#include "Game/Adverts/AdvertRepository.h"

#include <algorithm>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Basics/Strings.h"
#include "Engine/Device/Device.h"

namespace Game {

DESCRIBE(AdvertRepository) {
    is.Marked(Service{});
    is.Injected<&AdvertRepository::_checker>();
    is.Injected<&AdvertRepository::_environment, &AdvertRepository::_repository>(Optional);
    is.InjectedBy<&AdvertRepository::RegisterAll>();
    is.On<&AdvertRepository::OnRemoteConfigUpdate>(RemoteConfigEvent::UPDATE);
}

void AdvertRepository::RegisterAll(AdvertSettings* settings) {
    for (const auto& config : settings->Configs) Register(config);
}

bool AdvertRepository::Enabled() const {
    return !_isSwitchedOff && !(_environment && _environment->GetBool(AutomationParameters::NO_ADS, false));
}

void AdvertRepository::Register(std::shared_ptr<AdvertConfig> config) {
    // The first configuration with an ID wins, and a later one with the same ID is dropped without
    // a message.
    if (!IsBlank(config->ID) && !Get(config->ID)) _configs.push_back(std::move(config));
}

void AdvertRepository::Unregister(const AdvertConfig& config) {
    // Compares IDs, so any object with the same ID removes the registered one.
    std::erase_if(_configs, [&](const auto& one) { return one->ID == config.ID; });
}

std::vector<std::shared_ptr<const AdvertConfig>> AdvertRepository::Configs() const {
    std::vector<std::shared_ptr<const AdvertConfig>> configs;
    for (const auto& config : _configs) configs.push_back(config->Get());
    return configs;
}

std::shared_ptr<const AdvertConfig> AdvertRepository::Get(const std::string& id) const {
    const auto found = std::ranges::find(_configs, id, &AdvertConfig::ID);
    return found == _configs.end() ? nullptr : (*found)->Get();
}

std::shared_ptr<const AdvertConfig> AdvertRepository::Refresh() {
    // Cleared first, so Config returns null if no configuration fits.
    _config = nullptr;
    for (const auto& config : Configs()) {
        if (!_checker->Check(config->Requirements)) continue;
        Log::Info("[Advert] AdvertConfig {} is applied!", config->ID);
        return _config = config;
    }
    Log::Warning("[Advert] No suitable AdvertConfig found, advert is disabled");
    return nullptr;
}

/// Applies remote settings. Changed configurations take effect when the game enters its next state.
void AdvertRepository::OnRemoteConfigUpdate() {
    if (!_repository) return;
    for (const auto& config : _configs) {
        config->Set(_repository->Get<AdvertConfig>(config->ID));
        config->Apply();
    }
    // Must be read before Enabled is called, since its answer depends on this flag.
    _isSwitchedOff = _repository->GetFlag("advert_disabled");
    auto& preferences = Current<Preferences>();
    if (Enabled()) return preferences.Remove(DISABLED_KEY);
    // With units r1 and i1, the preference becomes "r1,i1". It stays as it was if this
    // configuration is not registered.
    if (const auto empty = Get("AdvertConfig:Empty"))
        preferences.Set(DISABLED_KEY, empty->RewardedAdUnit.ID() + "," + empty->InterstitialAdUnit.ID());
}

}  // namespace Game
