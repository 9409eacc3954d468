/*
 * Looks up registered placements by ID and passes calls on to them. Each call searches the list
 * anew, so a placement that was unregistered is treated like one that never existed: it is not
 * ready, its offer is refused and watching it gives `NotReady`. The manager shares ownership of
 * the placements but neither begins nor ends them. It also lets requirements ask whether a
 * placement is ready.
 */
#include "Game/Adverts/AdvertManager.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Setup/ProjectInstaller.h"

namespace Game {

DESCRIBE(RequirementPlacementReady) {
    is.A<Requirement<bool>>();
    is.Marked(Polymorph{});
    is.Stored<&RequirementPlacementReady::Placement>("Placement");
}
DESCRIBE(AdvertManager) {
    is.A<IAdvertManager>();
    is.Marked(Service{});
    is.Injected<&AdvertManager::_container, &AdvertManager::_repository, &AdvertManager::_network,
                &AdvertManager::_tracker>();
    is.InjectedBy<&AdvertManager::AnswerConditions>();
    is.On<&AdvertManager::OnSetup>(SetupEvent::SUCCESS);
}

void AdvertManager::AnswerConditions(RequirementChecker* checker) {
    checker->Answer<RequirementPlacementReady>([this](const auto& condition) { return IsReady(condition.Placement); });
}

void AdvertManager::OnSetup(const SetupEvent& event) {
    if (Contains(event.SetupIDs, SetupID::Advert)) TrackWhenReady().Forget();
}

/// Logs an event once the network is ready. If the network is slow, this is long after the start of the game.
Task<> AdvertManager::TrackWhenReady() const {
    co_await WaitUntil([this] { return _network->IsInitialized(); });
    _tracker->Track("advert_initialized");
}

// The placement is not registered here, so lookups by ID find it only after the caller has passed
// it to `Register`.
std::shared_ptr<AdvertPlacement> AdvertManager::Make(const AdvertPlacementConfig& placement) const {
    const auto& config = _repository->Config();
    if (!_repository->Enabled() || !config) return nullptr;
    return placement.MakePlacement(*_container, config->ID, config->GetAdUnit(placement.Type()));
}

bool AdvertManager::Register(std::shared_ptr<AdvertPlacement> placement) {
    const bool isNew = !Find(placement->ID());
    // The pointer is moved only in the first branch, so the error message can still read the ID.
    if (isNew)
        _placements.push_back(std::move(placement));
    else
        Log::Error("[Advert] Duplicate placement {}", placement->ID());
    return isNew;
}

void AdvertManager::Unregister(const AdvertPlacement& placement) {
    // Compares addresses rather than IDs, so passing a rejected duplicate leaves the registered
    // placement with the same ID in the list.
    std::erase_if(_placements, [&](const auto& one) { return one.get() == &placement; });
}

// The returned pointer carries no ownership, so it must not be relied on after `Unregister`.
AdvertPlacement* AdvertManager::Find(const std::string& placement) const {
    const auto found = std::ranges::find(_placements, placement, [](const auto& one) { return one->ID(); });
    return found == _placements.end() ? nullptr : found->get();
}

bool AdvertManager::IsReady(const std::string& placement) const {
    const AdvertPlacement* found = Find(placement);
    return found && found->IsReady();
}

bool AdvertManager::Offer(const std::string& placement) {
    AdvertPlacement* found = Find(placement);
    // `KeepReady` also updates whether the offer is kept, so even a refused offer can change the
    // placement's state.
    if (!found || !found->KeepReady()) return false;
    found->LogDisplay();
    return true;
}

void AdvertManager::RecordOffer(const std::string& placement) {
    if (AdvertPlacement* found = Find(placement)) found->Display();
}

Handle AdvertManager::KeepOffer(const std::string& placement) {
    AdvertPlacement* found = Find(placement);
    return found ? found->KeepOffer() : Handle();
}

Task<AdvertResult> AdvertManager::Watch(std::string placement) {
    AdvertPlacement* found = Find(placement);
    return found ? found->Watch() : Done(AdvertResult::NotReady);
}

}  // namespace Game
