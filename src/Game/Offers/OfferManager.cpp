#include "Game/Offers/OfferManager.h"

#include <algorithm>

#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Player/Profile/ClockWatch.h"
#include "Game/Offers/OfferWindow.h"

namespace Game {

DESCRIBE(OfferManager) {
    is.A<IWidgetSource>();
    is.A<ICheatProvider>();
    is.A<IDisposable>();
    is.Marked(Service{});
    is.Injected<&OfferManager::_catalog, &OfferManager::_profile, &OfferManager::_container>();
    is.Injected<&OfferManager::_repository>(Optional);
    is.On<&OfferManager::OnStateChanged>(GameStateEvent::CHANGED);
    is.On<&OfferManager::OnRemoteConfigUpdate>(RemoteConfigEvent::UPDATE);
    is.On<&OfferManager::OnStarted>(ApplicationEventSignal::STARTED);
    is.On<&OfferManager::OnClockPutRight>(ClockEvent::PUT_RIGHT);
}

// ---- Which there are -----------------------------------------------------------------------------------------------

/// With the first state there is a player to offer them to.
void OfferManager::OnStateChanged(const GameStateEvent& event) {
    if (event.PrevState != &InitState::Class()) return;
    for (const auto& config : _catalog->Offers) {
        config->Update(_repository);
        Register(*config);
    }
}

void OfferManager::Register(const OfferConfig& config) {
    _controllers.push_back(config.MakeController(*_container));
    _controllers.back()->Initialize();
}

void OfferManager::Dispose() {
    for (const auto& controller : std::exchange(_controllers, {})) controller->Stop();
}

void OfferManager::OnRemoteConfigUpdate() {
    for (const auto& controller : std::vector(_controllers)) {
        if (controller->Config->Update(_repository)) Reregister(controller).Forget();
    }
}

/// Others may run now.
void OfferManager::OnClockPutRight() {
    for (const auto& controller : std::vector(_controllers)) Reregister(controller).Forget();
}

/// The player may be looking at it.
Task<> OfferManager::Reregister(std::shared_ptr<OfferController> controller) {
    co_await WaitUntil([controller] { return !controller->Model() || !controller->Model()->IsDisplayed(); });
    if (std::erase(_controllers, controller) == 0) co_return;
    controller->Stop();
    Register(*controller->Config);
}

// ---- Asking for one ------------------------------------------------------------------------------------------------

std::shared_ptr<OfferModel> OfferManager::TryGet(const OfferReference& reference) const {
    for (const auto& controller : _controllers) {
        if (controller->Config->Reference() == reference) return controller->Model();
    }
    return nullptr;
}

bool OfferManager::TryProduce(const std::string& context, std::shared_ptr<OfferModel>& offer) const {
    auto controllers = _controllers;
    std::ranges::stable_sort(controllers, {}, [](const auto& one) { return one->Config->Settings()->Priority; });
    return std::ranges::any_of(controllers, [&](const auto& one) { return one->TryProduce(context, offer); });
}

OfferManager::Widgets OfferManager::GetWidgets() const {
    Widgets widgets;
    for (const auto& controller : _controllers) {
        if (auto widget = controller->Model() ? controller->Model()->GetWidget() : nullptr)
            widgets.push_back(std::move(widget));
    }
    return widgets;
}

// ---- For testers ---------------------------------------------------------------------------------------------------

std::vector<CheatList> OfferManager::Cheats() {
    CheatItems offers;
    for (const auto& controller : _controllers) {
        CheatItems cheats;
        if (controller->Model()) {
            cheats = controller->Model()->Cheats();
            cheats.push_back(CheatButton("Cleanup", [controller] { controller->Cleanup(); }, CheatAction::Hide));
        } else {
            cheats.push_back(CheatButton("Produce", [controller] { controller->Produce("Admin"); }, CheatAction::Hide));
        }
        offers.push_back(CheatColumn(controller->Config->Name(), std::move(cheats)));
    }
    return {{"Offers", std::move(offers), 1400}};
}

}  // namespace Game
