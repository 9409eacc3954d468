/*
 * Brings the player home and lets them build there. `HomeScreen::Enter` wraps rewards in the
 * state's parameters, `Initialize` turns them into a waiting animation, and `Start` enqueues the
 * building ahead of it. `BuildFlow` shows the construction, completes locations and collects the
 * rewards given on the way, which then fly to the HUD together. Progress lives in
 * `LocationsManager`, so `BuildFlow` asks it again before each round.
 */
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
                &BuildFlow::_flies, &BuildFlow::_incoming, &BuildFlow::_dispatcher>();
}
DESCRIBE(MetaStateController) {
    is.A<IGameStateController>();
    is.Marked(Service{"home"});
    is.Injected<&MetaStateController::_context, &MetaStateController::_build, &MetaStateController::_street,
                &MetaStateController::_queue, &MetaStateController::_incoming, &MetaStateController::_items,
                &MetaStateController::_dispatcher>();
}
DESCRIBE(MetaState) {
    is.A<GameState>();
    is.MadeFrom<std::shared_ptr<IGameStateParams>>();
}

/// Hides the HUD until the handle is released.
static Handle KeepHUDHidden(EventDispatcher& dispatcher) {
    dispatcher.Dispatch(Event(HUDEvent::HIDE));
    return Handle([&dispatcher] { dispatcher.Dispatch(Event(HUDEvent::SHOW)); });
}

// ---- Building ------------------------------------------------------------------------------------------------------

bool BuildFlow::HasWork() const {
    // A location can be ready to complete with no construction left to show, since the number of
    // unseen levels is not saved. Unseen levels count as work only while there is a location to
    // build.
    return _locations->HasRewards() || _locations->IsCurrentLocationReadyToComplete() ||
           (_locations->HasLocationForUpgrade() && _locations->NotProcessedLevels() > 0);
}

Task<> BuildFlow::Do() {
    if (!HasWork()) co_return;
    Handle hidden = KeepHUDHidden(*_dispatcher);
    const Packs given = co_await Build();
    // The hold lasts to the end of the coroutine, so it covers the time when the HUD is back but
    // the rewards are still flying.
    const auto incoming = _incoming->Hold(given);
    hidden.Release();
    co_await _flies->Process({given, "location_complete", {}, FlyFrom("fly.item.spawn")});
}

Task<Packs> BuildFlow::Build() {
    Packs given;
    if (_locations->HasRewards()) given = co_await Celebrate();  // finished before the game was closed
    // Each round deals with one location. If 5 levels are waiting and the current location lacks
    // 3, the first round builds with 3 and completes it. The second builds with the other 2 in the
    // next location and, if that needs more, leaves the loop.
    while (HasWork()) {
        if (_locations->NotProcessedLevels() > 0) co_await ShowProgress();
        if (!_locations->IsCurrentLocationReadyToComplete()) break;
        _locations->CompleteLocation();
        std::ranges::move(co_await Celebrate(), std::back_inserter(given));
    }
    co_return given;
}

/// Shows the construction with the levels won. They count as built even if the window fails.
Task<> BuildFlow::ShowProgress() {
    // The model takes its figures before the levels are cleared; the other way round, there would
    // be no new levels to show.
    const auto window = std::make_shared<LocationProgressWindowModel>(_locations->GetLocationUpgradeInfo());
    _locations->ClearNotProcessedLevels();
    co_await WhenComplete(_windows->Show(window)->HideCompletion());
    // The state may have ended while the window was open. The exception then leaves `Build` too,
    // so no location is completed after that.
    _context->EndToken().ThrowIfCanceled();
    if (!window->HideCompletion().HasSucceeded()) _dispatcher->Dispatch(LocationEvent(LocationEvent::UPDATED));
}

// The street moves on only after the rewards are given, and not at all if the state has ended
// meanwhile.
Task<Packs> BuildFlow::Celebrate() {
    Packs given = co_await _locations->ShowRewards();
    _context->EndToken().ThrowIfCanceled();
    co_await _street->CompleteLocation();
    co_return given;
}

// ---- Arriving at home ----------------------------------------------------------------------------------------------

class ShowLocationProgressQueueAction final : public QueueAction {
    DESCRIBED(ShowLocationProgressQueueAction)
    Task<> Execute(CancelToken token) override { return _build->Do().Until(std::move(token)); }
    BuildFlow* _build = nullptr;
};
DESCRIBE(ShowLocationProgressQueueAction) {
    is.A<QueueAction>();
    is.Injected<&ShowLocationProgressQueueAction::_build>();
}

/// Shows the animation of rewards that have already been granted.
class PresentRewardsQueueAction final : public QueueAction {
    DESCRIBED(PresentRewardsQueueAction)
public:
    explicit PresentRewardsQueueAction(std::shared_ptr<const Packs> rewards) : _rewards(std::move(rewards)) {}

private:
    Task<> Execute(CancelToken token) override {
        // Moving the hold out of the member ties it to this run. The action therefore works once:
        // a second run would dereference null.
        const auto rewards = std::exchange(_rewards, nullptr);  // held until they have arrived
        co_await _flies->Process({*rewards, "core_rewards", {}, FlyFrom("fly.item.spawn")}).Until(std::move(token));
    }
    std::shared_ptr<const Packs> _rewards;
    FlyItemsSystem* _flies = nullptr;
};
DESCRIBE(PresentRewardsQueueAction) {
    is.A<QueueAction>();
    is.Injected<&PresentRewardsQueueAction::_flies>();
}

/// Prepares the animation of the rewards. Supplies are left out if the player is about to build with them, as they go
/// directly into the building.
Task<> MetaStateController::Initialize() {
    if (_context->Params) {
        Packs rewards = _context->Params->Rewards;
        if (_build->HasWork()) std::erase_if(rewards, [&](const Pack& pack) { return pack.Reference == _items->Soft; });
        // With supplies and coins won and building ahead, only the coins are held and shown. The
        // hold starts here, before the animation is even enqueued.
        _arrival = std::make_shared<PresentRewardsQueueAction>(_incoming->Hold(rewards));
    }
    return _street->FirstLocationsLoadingCompleted();
}

Task<> MetaStateController::Start() {
    const auto building = std::make_shared<ShowLocationProgressQueueAction>();
    if (_build->HasWork()) KeepHUDHiddenUntil(building->Initiation()).Forget();
    _queue->Enqueue("ShowLocationProgressQueueAction", building);
    if (_arrival) _queue->Enqueue("PresentRewardsQueueAction", std::exchange(_arrival, nullptr));
    return Done();
}

/// Hides the HUD until the building begins, so that it does not appear for a moment before. `BuildFlow` then keeps it
/// hidden. If the building is cancelled, the HUD appears again.
Task<> MetaStateController::KeepHUDHiddenUntil(Task<> beginning) {
    const Handle hidden = KeepHUDHidden(*_dispatcher);
    co_await beginning;
    // The extra frame lets `BuildFlow` hide the HUD itself before this handle lets go.
    co_await NextFrame();
}

/// Lets other features open the street.
class HomeScreen final : public Object, public IHomeScreen {
    DESCRIBED(HomeScreen)
public:
    // The tutorial is an optional dependency; without one, the street is open from the start.
    bool IsOpen() const override { return !_basics || _basics->IsCompleted(); }
    bool IsCurrent() const override { return _state->CurrState() == &MetaState::Class(); }
    void Enter(Packs rewards) override {
        // Without rewards there are no parameters, which `Initialize` takes as nothing to animate.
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
