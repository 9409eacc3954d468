#include "Game/Adverts/AdvertManager.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Flow/GameState/GameState.h"
#include "Engine/Device/Device.h"

namespace Game {

DESCRIBE(RequirementPlacementReady) {
    is.A<Requirement<bool>>();
    is.Marked(Polymorph{});
    is.Stored<&RequirementPlacementReady::Placement>("Placement");
}
DESCRIBE(AdvertManager) {
    is.A<IAdvertManager>();
    is.A<IDisposable>();
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&AdvertManager::_container, &AdvertManager::_settings, &AdvertManager::_provider,
                &AdvertManager::_tracker, &AdvertManager::_journal, &AdvertManager::_network,
                &AdvertManager::_dispatcher, &AdvertManager::_checker>();
    is.Injected<&AdvertManager::_environment, &AdvertManager::_repository>(Optional);
    is.InjectedBy<&AdvertManager::AnswerConditions>();
    is.On<&AdvertManager::OnSetup>(SetupEvent::SUCCESS);
    is.On<&AdvertManager::OnRemoteConfigUpdate>(RemoteConfigEvent::UPDATE);
    is.On<&AdvertManager::Begin>(GameStateEvent::CHANGE);
}

void AdvertManager::AnswerConditions(RequirementChecker* checker) {
    checker->Answer<RequirementPlacementReady>([this](const auto& one) { return IsReady(one.Placement); });
}

void AdvertManager::OnSetup(const SetupEvent& event) {
    if (std::ranges::find(event.SetupIDs, SetupID::Advert) != event.SetupIDs.end())
        _tracker->Track("advert_initialized");
}

// ---- The placements ------------------------------------------------------------------------------------------------

bool AdvertManager::IsEnabled() const {
    return !_isSwitchedOff && !(_environment && _environment->GetBool(AutomationParameters::NO_ADS, false));
}

void AdvertManager::Begin() {
    End();
    if (!IsEnabled()) return Log::Warning("[Advert] DISABLED!");
    const auto applied = std::ranges::find_if(
        _settings->Configs, [this](const auto& config) { return _checker->Check(config->Get()->Requirements); });
    if (applied == _settings->Configs.end()) {
        _config = nullptr;
        return Log::Warning("[Advert] No suitable AdvertConfig found, advert is disabled");
    }
    _config = (*applied)->Get();
    Log::Info(fmt::format("[Advert] AdvertConfig {} is applied!", _config->ID));
    for (const AdvertType type : {AdvertType::Rewarded, AdvertType::Interstitial, AdvertType::Banner})
        _provider->Setup(type, _config->GetAdUnit(type));
    _tracker->SetSegment(_config->ID);
    for (const auto& placement : _config->Placements) {
        if (!_checker->Check(placement->ProduceRequirements)) continue;
        if (Find(placement->ID))
            Log::Error(fmt::format("[Advert] There are two placements {}", placement->ID));
        else
            _placements.push_back(Make(*placement));
    }
    for (const auto& placement : _placements) placement->Begin();
}

void AdvertManager::End() {
    for (const auto& placement : _placements) placement->End();
    _placements.clear();
}

std::shared_ptr<AdvertPlacement> AdvertManager::Make(const AdvertPlacementConfig& placement) const {
    if (!IsEnabled() || !_config) return nullptr;
    return placement.MakePlacement(*_container, _config->ID, _config->GetAdUnit(placement.Type()));
}

AdvertPlacement* AdvertManager::Find(const std::string& placement) const {
    const auto found = std::ranges::find(_placements, placement, [](const auto& one) { return one->ID(); });
    return found == _placements.end() ? nullptr : found->get();
}

bool AdvertManager::IsReady(const std::string& placement) const {
    const AdvertPlacement* found = Find(placement);
    return found && found->IsReady();
}

void AdvertManager::Display(const std::string& placement) {
    if (AdvertPlacement* found = Find(placement)) found->Display();
}

bool AdvertManager::Offer(const std::string& placement) {
    AdvertPlacement* found = Find(placement);
    if (!found || !found->Promise()) return false;
    found->NoteDisplay();
    return true;
}

Task<AdvertResult> AdvertManager::Watch(std::string placement) {
    AdvertPlacement* found = Find(placement);
    return found ? found->Watch() : Done(AdvertResult::NotReady);
}

// ---- From afar -----------------------------------------------------------------------------------------------------

/// What changes counts from the game's next state on.
void AdvertManager::OnRemoteConfigUpdate() {
    if (!_repository) return;
    for (const auto& config : _settings->Configs) {
        config->Set(_repository->Get<AdvertConfig>(config->ID));
        config->Apply();
    }
    _isSwitchedOff = _repository->GetFlag("advert_disabled");
    auto& preferences = Current<Preferences>();
    if (!_isSwitchedOff) return preferences.Remove(DISABLED_KEY);
    const auto empty = std::ranges::find(_settings->Configs, "AdvertConfig:Empty", &AdvertConfig::ID);
    if (empty == _settings->Configs.end()) return;
    const auto config = (*empty)->Get();
    preferences.Set(DISABLED_KEY, config->RewardedAdUnit.ID() + "," + config->InterstitialAdUnit.ID());
}

}  // namespace Game
