#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "Core/Flow/ActionQueue/QueueAction.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Flow/Requirements/Requirement.h"

namespace Core {

/// An occasion that configurations know by its class name, and to which modules bind callbacks. Each is bound for a
/// target, and never called once that has gone.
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
    /// The callback may wait for its turn: it does nothing when it has been unbound, or its target has gone meanwhile.
    virtual void Execute(Callback callback) { callback(); }

private:
    struct Binding {
        Link<const Object> target;
        Callback callback;
    };
    void FireFor(const Object* target);
    std::vector<std::shared_ptr<const Binding>> _bindings;
};

/// Its callbacks take their turn among the pop-ups.
class ActionQueueTrigger : public Trigger {
    DESCRIBED(ActionQueueTrigger)
protected:
    void Execute(Callback callback) override;

private:
    IActionQueue* _actionQueue = nullptr;
};

/// How configurations name a trigger. Whoever binds to it asks the requirements when it fires.
struct TriggerData {
    DESCRIBED_STRUCT(TriggerData)
    std::string trigger;
    std::vector<std::shared_ptr<IRequirement>> requirements;
};

/// Every trigger of the application, by its name.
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
