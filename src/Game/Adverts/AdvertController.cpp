/*
 * Runs the adverts of one game state from setup to teardown. `Initialize` refreshes the
 * configuration, hands the ad units to the provider, then creates, registers and begins the
 * placements whose requirements hold; `Tick` updates them and `Dispose` ends them. Only placements
 * that the manager accepted are in `_placements`, so an early return from `Initialize` leaves the
 * other two methods with nothing to do.
 */
#include "Engine/Container/SceneContext.h"
#include "Game/Adverts/AdvertManager.h"

namespace Game {

/// Creates the placements of the current advert configuration when the game enters a state, and removes them when it
/// leaves that state.
class AdvertController final : public Object, public IInitializable, public ITickable, public IDisposable {
    DESCRIBED(AdvertController)
    void Initialize() override;
    void Tick() override {
        for (const auto& placement : _placements) placement->OnTick();
    }
    void Dispose() override;

    std::vector<std::shared_ptr<AdvertPlacement>> _placements;
    Container* _container = nullptr;
    AdvertRepository* _repository = nullptr;
    AdvertManager* _manager = nullptr;
    AdvertProvider* _provider = nullptr;
    AdvertTracker* _tracker = nullptr;
    RequirementChecker* _checker = nullptr;
};
DESCRIBE(AdvertController) {
    is.A<IInitializable>();
    is.A<ITickable>();
    is.A<IDisposable>();
    is.Injected<&AdvertController::_container, &AdvertController::_repository, &AdvertController::_manager,
                &AdvertController::_provider, &AdvertController::_tracker, &AdvertController::_checker>();
}

void AdvertController::Initialize() {
    if (!_repository->Enabled()) return Log::Warning("[Advert] DISABLED!");
    const auto config = _repository->Refresh();
    if (!config) return;
    // The provider gets all three units before any placement begins, even if the configuration
    // turns out to have no placements.
    for (const AdvertType type : {AdvertType::Rewarded, AdvertType::Interstitial, AdvertType::Banner})
        _provider->Setup(type, config->GetAdUnit(type));
    _tracker->SetSegment(config->ID);
    if (config->Placements.empty()) return Log::Error("[Advert] AdvertConfig has no placements!");
    for (const auto& settings : config->Placements) {
        if (!_checker->Check(settings->ProduceRequirements)) continue;
        const auto placement = settings->MakePlacement(*_container, config->ID, config->GetAdUnit(settings->Type()));
        // A placement whose ID is taken is dropped here, so it is never begun, ticked or ended.
        if (_manager->Register(placement)) _placements.push_back(placement);
    }
    // A separate loop, so that a placement which looks up another one in `Begin` finds it
    // registered, whatever their order in the configuration.
    for (const auto& placement : _placements) placement->Begin();
}

void AdvertController::Dispose() {
    for (const auto& placement : _placements) {
        // `End` comes first, while the manager can still find the placement.
        placement->End();
        _manager->Unregister(*placement);
    }
    _placements.clear();
}

/// Adds adverts to the scenes whose context lists this installer.
class AdvertSceneInstaller final : public Object, public IInstaller {
    DESCRIBED(AdvertSceneInstaller)
    void InstallBindings(Container& container) override { container.Bind<AdvertController>().Eagerly(); }
};
DESCRIBE(AdvertSceneInstaller) { is.A<IInstaller>(); }

}  // namespace Game
