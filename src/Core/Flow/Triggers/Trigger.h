#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "Core/Flow/ActionQueue/QueueAction.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Flow/Requirements/Requirement.h"

namespace Core {

/// A named event, such as a change of state, that runs callbacks of other modules. Settings refer to it by its class
/// name. Each callback is bound for a target object, and is no longer called once that is destroyed.
class Trigger : public Object {
    DESCRIBED(Trigger)
public:
    using Callback = std::function<void()>;

    std::string ID() const { return std::string(ClassName()); }
    void Bind(const Object& target, Callback callback);
    void Unbind(const Object& target);
    void Fire() { FireFor(nullptr); }
    void Fire(const Object& target) { FireFor(&target); }

protected:
    /// Runs a callback, at once or later. A callback that has been unbound by then, or whose target is destroyed, does
    /// nothing.
    virtual void Execute(Callback callback) { callback(); }

private:
    struct Binding {
        Link<const Object> Target;
        Callback Callback;
    };
    void FireFor(const Object* target);
    std::vector<std::shared_ptr<const Binding>> _bindings;
};

/// A trigger whose callbacks wait in the action queue, together with the pop-ups.
class ActionQueueTrigger : public Trigger {
    DESCRIBED(ActionQueueTrigger)
protected:
    void Execute(Callback callback) override;

private:
    IActionQueue* _actionQueue = nullptr;
};

/// A trigger in settings. When it fires, the module that has bound a callback to it checks the conditions.
struct TriggerData {
    DESCRIBED_STRUCT(TriggerData)
    std::string Trigger;
    std::vector<std::shared_ptr<IRequirement>> Requirements;
};

/// All triggers of the application by name.
class TriggerManager final : public Object {
    DESCRIBED(TriggerManager)
public:
    void Register(const std::string& triggerID, Trigger& trigger);
    void Unregister(const std::string& triggerID) { _triggers.erase(triggerID); }
    void Bind(const std::string& triggerID, const Object& target, Trigger::Callback callback);
    void Unbind(const std::string& triggerID, const Object& target);

private:
    void Inject(std::vector<Trigger*> triggers);
    Trigger* Find(const std::string& triggerID) const;
    std::map<std::string, Trigger*> _triggers;
};

}  // namespace Core
