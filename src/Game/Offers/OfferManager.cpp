/*
 * Keeps one controller for each registered offer and replaces or stops it when the game's
 * circumstances change. Requests made before the game leaves InitState wait in _queue until
 * OnStateChanged has registered the catalogue, and are then answered. Remote configuration updates
 * and clock corrections send controllers through Reregister, which swaps them by Unregister and
 * Register, and Restart removes them all. Offers are matched by reference, not by address.
 * Lookups, TryProduce and GetWidgets all read the same _controllers list.
 */
#include "Game/Offers/OfferManager.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Player/Profile/ClockWatch.h"
#include "Game/Home/MetaState.h"
#include "Game/Offers/OfferWindow.h"

namespace Game {

DESCRIBE(OfferManager) {
    is.A<IWidgetSource>();
    is.A<IDisposable>();
    is.Marked(Service{});
    is.Injected<&OfferManager::_catalog, &OfferManager::_profile, &OfferManager::_container, &OfferManager::_states>();
    // Optional, so _repository may stay null. It is only handed on to OfferConfig::Update.
    is.Injected<&OfferManager::_repository>(Optional);
    is.On<&OfferManager::OnStateChanged>(GameStateEvent::CHANGED);
    is.On<&OfferManager::OnRemoteConfigUpdate>(RemoteConfigEvent::UPDATE);
    is.On<&OfferManager::OnStarted>(ApplicationEventSignal::STARTED);
    is.On<&OfferManager::OnClockCorrected>(ClockEvent::CORRECTED);
    is.On<&OfferManager::Restart>(ApplicationEventSignal::RESTART);
}

// ---- Registration --------------------------------------------------------------------------------------------------

/// Registers all offers when the game enters its first state. Before, there is no player to offer them to.
void OfferManager::OnStateChanged(const GameStateEvent& event) {
    if (event.PrevState != &InitState::Class()) return;
    // Has to be set before the loops, as Register would otherwise put each offer into the queue.
    _isReady = true;
    // The catalogue goes first. A queued request for an offer that it also contains is therefore
    // answered with false, and its parameters are not used.
    for (const auto& config : _catalog->Offers) Register(*config).Forget();
    // The queue is emptied before it is walked, so nothing that runs inside the loop can change
    // the list being iterated. With _isReady set, Register returns a finished task whose result
    // can be read at once.
    for (PendingRegistration& pending : std::exchange(_queue, {}))
        pending.Result.TrySet(Register(*pending.Config, pending.Params).Result());
}

Task<bool> OfferManager::Register(const OfferConfig& config, std::shared_ptr<const OfferParams> params) {
    const auto isForConfig = [&](const auto& one) { return one->Reference() == config.Reference(); };
    const std::string offer =
        fmt::format("{} ({})", config.Name().empty() ? "unknown" : config.Name(), config.Reference().ToString());
    if (!_isReady) {
        if (std::ranges::any_of(_queue, isForConfig, &PendingRegistration::Config)) {
            Log::Warning("[Offer] {} is already queued to register!", offer);
            return Done(false);
        }
        Log::Info("[Offer] {} is queued to register!", offer);
        return _queue.emplace_back(Shared(config), std::move(params)).Result.GetTask();
    }
    if (std::ranges::any_of(_controllers, isForConfig, &OfferController::Config)) {
        Log::Warning("[Offer] {} is already registered!", offer);
        return Done(false);
    }
    Log::Info("[Offer] {} is registered!", offer);
    config.Update(_repository);
    const auto controller = config.Settings()->MakeController(*_container, config, std::move(params));
    // Listed before it is initialized, so that Find and the duplicate check already see the
    // controller while Initialize runs.
    _controllers.push_back(controller);
    controller->Initialize();
    return Done(true);
}

void OfferManager::Unregister(const OfferConfig& config) {
    const auto isForConfig = [&](const auto& one) { return one->Reference() == config.Reference(); };
    std::erase_if(_queue, [&](const PendingRegistration& pending) { return isForConfig(pending.Config); });
    const auto controller = std::ranges::find_if(_controllers, isForConfig, &OfferController::Config);
    if (controller == _controllers.end()) return;
    // This copy keeps the controller alive after it leaves the list. It is removed before Stop, so
    // that a lookup during Stop no longer finds it.
    const auto stopped = *controller;
    _controllers.erase(controller);
    stopped->Stop();
}

/// Stops all offers. They are registered again when the restarted game enters its first state.
void OfferManager::Restart() {
    // Unregister erases from _controllers, so the loop walks a copy. The copy also keeps each
    // Config reference valid during the call.
    for (const auto& controller : std::vector(_controllers)) Unregister(*controller->Config);
    _isReady = false;
}

void OfferManager::OnRemoteConfigUpdate() {
    for (const auto& controller : std::vector(_controllers)) {
        if (controller->Config->Update(_repository)) Reregister(controller).Forget();
    }
}

/// Registers all offers again, since the correction may have resumed or removed some.
void OfferManager::OnClockCorrected() {
    for (const auto& controller : std::vector(_controllers)) Reregister(controller).Forget();
}

/// Replaces the controller as soon as its offer is not displayed.
Task<> OfferManager::Reregister(std::shared_ptr<OfferController> controller) {
    co_await WaitUntil([controller] { return !controller->Model() || !controller->Model()->IsDisplayed(); });
    // Several calls may wait for the same controller, for example after an update and a clock
    // correction. The first to continue replaces it; the others find it gone and leave the new one
    // alone.
    if (!Contains(_controllers, controller)) co_return;
    Unregister(*controller->Config);
    Register(*controller->Config, controller->Params).Forget();
}

// ---- Access --------------------------------------------------------------------------------------------------------

std::shared_ptr<OfferController> OfferManager::Find(const OfferReference& reference) const {
    const auto controller =
        std::ranges::find(_controllers, reference, [](const auto& one) { return one->Config->Reference(); });
    return controller == _controllers.end() ? nullptr : *controller;
}

std::shared_ptr<OfferModel> OfferManager::TryGet(const OfferReference& reference) const {
    const auto controller = Find(reference);
    return controller ? controller->Model() : nullptr;
}

std::shared_ptr<OfferModel> OfferManager::TryProduce(const std::string& context) const {
    auto controllers = _controllers;
    // Lower numbers are asked first, and equal ones in order of registration: priorities 5, 1, 1
    // are asked as 1, 1, 5. The search then stops at the first controller that produces, so later
    // ones are not asked at all.
    std::ranges::stable_sort(controllers, {}, [](const auto& one) { return one->Config->Settings()->Priority; });
    const auto producer = std::ranges::find_if(controllers, [&](const auto& one) { return one->TryProduce(context); });
    return producer == controllers.end() ? nullptr : (*producer)->Model();
}

OfferManager::Widgets OfferManager::GetWidgets() const {
    // Every state other than MetaState counts as a level here.
    const bool isInLevel = _states->CurrState() != &MetaState::Class();
    Widgets widgets;
    for (const auto& controller : _controllers) {
        const auto& offer = controller->Model();
        if (!offer || offer->Visual().ShowInCore != isInLevel) continue;
        if (auto widget = offer->GetWidget()) widgets.push_back(std::move(widget));
    }
    return widgets;
}

}  // namespace Game
