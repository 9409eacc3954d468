#include "Game/Home/MetaState.h"

#include "Core/Screens/States/Transitions.h"
#include "Engine/Loop/TaskExtensions.h"
#include "Game/Home/LocationProgressWindow.h"

namespace Game {

DESCRIBE(MetaStateParams) { is.A<IGameStateParams>(); }
DESCRIBE(MetaStateContext) {
    is.A<GameStateContext>();
    is.MadeFrom<IGameStateHolder*>();
    is.Marked(Service{"home"});
}
DESCRIBE(BuildFlow) {
    is.Marked(Service{"home"});
    is.Injected<&BuildFlow::_context, &BuildFlow::_locations, &BuildFlow::_street, &BuildFlow::_windows,
                &BuildFlow::_flies, &BuildFlow::_underway, &BuildFlow::_dispatcher>();
}
DESCRIBE(MetaStateController) {
    is.A<IGameStateController>();
    is.Marked(Service{"home"});
    is.Injected<&MetaStateController::_context, &MetaStateController::_build, &MetaStateController::_street,
                &MetaStateController::_queue, &MetaStateController::_underway, &MetaStateController::_items,
                &MetaStateController::_dispatcher>();
}
DESCRIBE(MetaState) {
    is.A<GameState>();
    is.MadeFrom<std::shared_ptr<IGameStateParams>>();
}

/// It comes back when the handle is let go.
static Handle SendHUDAway(EventDispatcher& dispatcher) {
    dispatcher.Dispatch(Event(HUDEvent::HIDE));
    return Handle([&dispatcher] { dispatcher.Dispatch(Event(HUDEvent::SHOW)); });
}

// ---- Building ------------------------------------------------------------------------------------------------------

bool BuildFlow::HasWork() const {
    return _locations->HasRewards() || _locations->IsCurrentLocationReadyToComplete() ||
           (_locations->HasLocationForUpgrade() && _locations->NotProcessedLevels() > 0);
}

Task<> BuildFlow::Do() {
    if (!HasWork()) co_return;
    Handle away = SendHUDAway(*_dispatcher);
    const Packs given = co_await Build();
    const auto underway = _underway->Hold(given);
    away.Release();
    co_await _flies->Process({given, "location_complete", {}, FlyFrom("fly.item.spawn")});
}

Task<Packs> BuildFlow::Build() {
    Packs given;
    if (_locations->HasRewards()) given = co_await Celebrate();  // a place that was finished when the game ended
    while (HasWork()) {
        if (_locations->NotProcessedLevels() > 0) co_await ShowProgress();
        if (!_locations->IsCurrentLocationReadyToComplete()) break;
        _locations->CompleteLocation();
        std::ranges::move(co_await Celebrate(), std::back_inserter(given));
    }
    co_return given;
}

/// What he has won is built, whether or not that can be shown.
Task<> BuildFlow::ShowProgress() {
    const auto window = std::make_shared<LocationProgressWindowModel>(_locations->GetLocationUpgradeInfo());
    _locations->ClearNotProcessedLevels();
    co_await EndOf(_windows->Show(window)->HideCompletion());
    _context->EndToken().ThrowIfCanceled();
    if (!window->HideCompletion().HasSucceeded()) _dispatcher->Dispatch(LocationEvent(LocationEvent::UPDATED));
}

Task<Packs> BuildFlow::Celebrate() {
    Packs given = co_await _locations->ShowRewards();
    _context->EndToken().ThrowIfCanceled();
    co_await _street->CompleteLocation();
    co_return given;
}

// ---- Coming home ---------------------------------------------------------------------------------------------------

class ShowLocationProgressQueueAction final : public QueueAction {
    DESCRIBED(ShowLocationProgressQueueAction)
    Task<> Execute(CancelToken token) override { return _build->Do().Until(std::move(token)); }
    BuildFlow* _build = nullptr;
};
DESCRIBE(ShowLocationProgressQueueAction) {
    is.A<QueueAction>();
    is.Injected<&ShowLocationProgressQueueAction::_build>();
}

/// They are the player's already: only their flight is left to see.
class PresentRewardsQueueAction final : public QueueAction {
    DESCRIBED(PresentRewardsQueueAction)
public:
    explicit PresentRewardsQueueAction(std::shared_ptr<const Packs> rewards) : _rewards(std::move(rewards)) {}

private:
    Task<> Execute(CancelToken token) override {
        const auto rewards = std::exchange(_rewards, nullptr);  // until they have landed
        co_await _flies->Process({*rewards, "core_rewards", {}, FlyFrom("fly.item.spawn")}).Until(std::move(token));
    }
    std::shared_ptr<const Packs> _rewards;
    FlyItemsSystem* _flies = nullptr;
};
DESCRIBE(PresentRewardsQueueAction) {
    is.A<QueueAction>();
    is.Injected<&PresentRewardsQueueAction::_flies>();
}

/// Supplies that he builds with go from his hand into the building, and don't come out of it again.
Task<> MetaStateController::Initialize() {
    if (_context->Params) {
        Packs rewards = _context->Params->Rewards;
        if (_build->HasWork()) std::erase_if(rewards, [&](const Pack& pack) { return pack.Reference == _items->Soft; });
        _arrival = std::make_shared<PresentRewardsQueueAction>(_underway->Hold(rewards));
    }
    return _street->FirstLocationsLoadingCompleted();
}

Task<> MetaStateController::Start() {
    const auto building = std::make_shared<ShowLocationProgressQueueAction>();
    if (_build->HasWork()) KeepHUDAwayUntil(building->Initiation()).Forget();
    _queue->Enqueue("ShowLocationProgressQueueAction", building);
    if (_arrival) _queue->Enqueue("PresentRewardsQueueAction", std::exchange(_arrival, nullptr));
    return Done();
}

/// It isn't seen for a moment before the building begins, and comes back when that never does. Building keeps it away
/// by itself.
Task<> MetaStateController::KeepHUDAwayUntil(Task<> beginning) {
    const Handle away = SendHUDAway(*_dispatcher);
    co_await beginning;
    co_await NextFrame();
}

/// Leads here from everywhere.
class HomeScreen final : public Object, public IHomeScreen {
    DESCRIBED(HomeScreen)
public:
    bool IsOpen() const override { return !_basics || _basics->IsCompleted(); }
    bool IsHere() const override { return _state->CurrState() == &MetaState::Class(); }
    void Enter(Packs rewards) override {
        const auto params = rewards.empty() ? nullptr : std::make_shared<MetaStateParams>(std::move(rewards));
        _states->Enter<MetaState, DefaultTransition>(params).Forget();
    }

private:
    IBasicsTutorial* _basics = nullptr;
    IGameStateManager* _states = nullptr;
    IGameStateHolder* _state = nullptr;
};
DESCRIBE(HomeScreen) {
    is.A<IHomeScreen>();
    is.Marked(Service{});
    is.Injected<&HomeScreen::_states, &HomeScreen::_state>();
    is.Injected<&HomeScreen::_basics>(Optional);
}

}  // namespace Game
