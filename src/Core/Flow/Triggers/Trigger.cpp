/*
 * Keeps the callbacks that other modules bind to named events and runs them when such an event
 * fires. A game state or resume event reaches a service trigger, whose `Fire` goes through
 * `FireFor` to the virtual `Execute`. The triggers defined here inherit the `Execute` that puts
 * each callback into the action queue, so it runs as a `TriggerQueueAction`. `TriggerManager`
 * finds triggers by class name, the form in which settings store them, and can bind only to those
 * already registered.
 */
#include "Core/Flow/Triggers/Trigger.h"

#include "Core/Basics/Json/KnownName.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"

namespace Core {

DESCRIBE(Trigger) {}
DESCRIBE(ActionQueueTrigger) {
    is.A<Trigger>();
    is.Injected<&ActionQueueTrigger::_actionQueue>();
}

static bool IsTrigger(const std::string& name) {
    const ClassInfo* info = Classes::Find(name);
    return info && info->Is<Trigger>();
}
DESCRIBE(TriggerData) {
    is.Stored<&TriggerData::Trigger, KnownName<&IsTrigger>>("Trigger");
    is.Stored<&TriggerData::Requirements, PolymorphicList<IRequirement>>("Requirements");
}
DESCRIBE(TriggerManager) {
    is.InjectedBy<&TriggerManager::Inject>();
    is.Marked(Service{});
}

void Trigger::Bind(const Object& target, Callback callback) {
    // Nothing looks for an earlier binding, so a target that binds twice is called twice. The
    // shared pointer lets `FireFor` hand out weak references to a binding.
    _bindings.push_back(std::make_shared<Binding>(Binding{&target, std::move(callback)}));
}

void Trigger::Unbind(const Object& target) {
    std::erase_if(_bindings, [&](const auto& binding) { return binding->Target == &target; });
}

void Trigger::FireFor(const Object* target) {
    std::erase_if(_bindings, [](const auto& binding) { return !binding->Target; });
    const auto snapshot = _bindings;  // so that all are called, even if the first ones unbind others
    for (const auto& binding : snapshot) {
        // Without a target every binding passes; with one, only its own bindings do.
        if (target && binding->Target != target) continue;
        // A queued callback holds its binding weakly: if `Unbind` removes it after `FireFor` has
        // returned, `lock` gives null and nothing runs. During the loop the snapshot still owns
        // it. `bound` keeps the callback alive while it runs, even if it unbinds itself.
        Execute([weak = std::weak_ptr(binding)] {
            const auto bound = weak.lock();
            if (bound && bound->Target) bound->Callback();
        });
    }
}

// ---- Triggers that use the action queue ----------------------------------------------------------------------------

class TriggerQueueAction final : public QueueAction {
    DESCRIBED(TriggerQueueAction)
public:
    explicit TriggerQueueAction(Trigger::Callback callback) : _callback(std::move(callback)) {}

private:
    Task<> Execute(CancelToken) override {
        _callback();
        co_return;
    }
    Trigger::Callback _callback;
};
DESCRIBE(TriggerQueueAction) { is.A<QueueAction>(); }

void ActionQueueTrigger::Execute(Callback callback) {
    _actionQueue->Execute("Trigger", std::make_shared<TriggerQueueAction>(std::move(callback)));
}

namespace {

// Null is not initial, so a change that starts without a previous state differs from one that
// leaves `InitState`.
bool IsInitial(const ClassInfo* state) { return state == &InitState::Class(); }

}  // namespace

/// A trigger that fires once, when the first state after `InitState` has been entered.
class ApplicationStartedTrigger final : public ActionQueueTrigger {
    DESCRIBED(ApplicationStartedTrigger)
    void OnChanged(const GameStateEvent& event) {
        if (IsInitial(event.PrevState)) Fire();
    }
};
DESCRIBE(ApplicationStartedTrigger) {
    is.A<ActionQueueTrigger>();
    is.Marked(Service{});
    // After the handlers with the default priority, because some of them bind to this trigger at the same event.
    is.On<&ApplicationStartedTrigger::OnChanged>(GameStateEvent::CHANGED, 1);
}

class ApplicationResumedTrigger final : public ActionQueueTrigger {
    DESCRIBED(ApplicationResumedTrigger)
    void OnResume() { Fire(); }
};
DESCRIBE(ApplicationResumedTrigger) {
    is.A<ActionQueueTrigger>();
    is.Marked(Service{});
    is.On<&ApplicationResumedTrigger::OnResume>(ApplicationEventSignal::RESUME);
}

class GameStateChangedTrigger final : public ActionQueueTrigger {
    DESCRIBED(GameStateChangedTrigger)
    void OnChanged(const GameStateEvent& event) {
        // Entering or leaving `InitState` does not count: null to `InitState` and `InitState` to A
        // stay silent, A to B fires.
        if (!IsInitial(event.PrevState) && !IsInitial(event.CurrState)) Fire();
    }
};
DESCRIBE(GameStateChangedTrigger) {
    is.A<ActionQueueTrigger>();
    is.Marked(Service{});
    is.On<&GameStateChangedTrigger::OnChanged>(GameStateEvent::CHANGED);
}

class GameStateFinishChangedTrigger final : public ActionQueueTrigger {
    DESCRIBED(GameStateFinishChangedTrigger)
    void OnChanged(const GameStateEvent& event) {
        // `GameStateManager` sends FINISH_CHANGE with the new state on both sides. The change from
        // `InitState` to A therefore arrives as A to A and fires here, unlike in
        // `GameStateChangedTrigger`.
        if (!IsInitial(event.PrevState) && !IsInitial(event.CurrState)) Fire();
    }
};
DESCRIBE(GameStateFinishChangedTrigger) {
    is.A<ActionQueueTrigger>();
    is.Marked(Service{});
    is.On<&GameStateFinishChangedTrigger::OnChanged>(GameStateEvent::FINISH_CHANGE);
}

// ---- Access by name ------------------------------------------------------------------------------------------------

void TriggerManager::Inject(std::vector<Trigger*> triggers) {
    for (Trigger* trigger : triggers) Register(trigger->ID(), *trigger);
}

void TriggerManager::Register(const std::string& triggerID, Trigger& trigger) {
    // The first trigger under a name stays; a later one is only reported. The map does not own the
    // triggers, so an entry must be unregistered before its trigger is destroyed.
    if (!_triggers.try_emplace(triggerID, &trigger).second)
        Log::Warning("[Trigger] Register: {} is already registered!", triggerID);
}

Trigger* TriggerManager::Find(const std::string& triggerID) const {
    const auto trigger = _triggers.find(triggerID);
    if (trigger != _triggers.end()) return trigger->second;
    Log::Warning("[Trigger] Bind: {} is not registered!", triggerID);
    return nullptr;
}

void TriggerManager::Bind(const std::string& triggerID, const Object& target, Trigger::Callback callback) {
    // A name that is not registered yet loses the callback: `Find` logs a warning, and nothing
    // binds it later.
    if (Trigger* trigger = Find(triggerID)) trigger->Bind(target, std::move(callback));
}

void TriggerManager::Unbind(const std::string& triggerID, const Object& target) {
    if (Trigger* trigger = Find(triggerID)) trigger->Unbind(target);
}

}  // namespace Core
