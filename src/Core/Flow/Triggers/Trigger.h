#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "Core/Flow/ActionQueue/QueueAction.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Flow/Requirements/Requirement.h"

namespace Core {

/// An occasion that configurations know by its class name, and to which modules bind callbacks.
class Trigger : public Object {
    DESCRIBED(Trigger)
public:
    using Callback = std::function<void()>;

    std::string ID() const { return std::string(ClassName()); }
    void Bind(const void* target, Callback callback) { _actions.emplace_back(target, std::move(callback)); }
    void Unbind(const void* target);
    void Fire();
    void Fire(const void* target);

protected:
    virtual void Execute(Callback callback) { callback(); }

private:
    std::vector<std::pair<const void*, Callback>> _actions;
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
    void Bind(const std::string& triggerID, const void* target, Trigger::Callback callback);
    void Unbind(const std::string& triggerID, const void* target);

private:
    void Inject(std::vector<Trigger*> triggers);
    Trigger* Find(const std::string& triggerID) const;
    std::map<std::string, Trigger*> _triggers;
};

}  // namespace Core
