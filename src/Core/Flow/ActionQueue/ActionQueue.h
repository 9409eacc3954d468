#pragma once

#include <map>
#include <string>
#include <vector>

#include "Core/Flow/ActionQueue/QueueAction.h"
#include "Core/Flow/GameState/GameState.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Container/Container.h"

namespace Core {

/// The priority of actions that are added under one name. Lower numbers run first. Among equal numbers, the newest
/// action runs first.
struct ActionPriority {
    DESCRIBED_STRUCT(ActionPriority)
    std::string Scope = "GLOBAL";  ///< "GLOBAL", or the class name of the only state in which it applies
    std::string Group;
    int Priority = 0;
    std::string Action;        ///< the name under which actions are added
    bool IsCountable = false;  ///< counts towards the limits in `ActionPriorityConfig`
    bool IgnoresHold = false;  ///< for actions that the player requests; others wait while an `IQueueHold` holds back
};

struct ActionPriorityGroup {
    DESCRIBED_STRUCT(ActionPriorityGroup)
    std::string Id;
    bool IsLimitless = false;  ///< its actions run even if the limit is reached
};

/// The order of all pop-ups: first by group, in the order of the list, then by priority.
class ActionPriorityConfig final : public DataAsset {
    DESCRIBED(ActionPriorityConfig)
public:
    std::vector<ActionPriorityGroup> Groups;
    std::vector<ActionPriority> Priorities;
    int StartupLimit = 3;  ///< number of countable actions that may run after the start
    int RuntimeLimit = 3;  ///< the same after every later change of state

private:
    void OnLoaded() override;
};

/// A service that can hold back the queue while it shows something to the player, such as flying items. No pop-up opens
/// over that unless the player requests it.
class IQueueHold {
public:
    virtual ~IQueueHold() = default;
    virtual bool HoldsBack() const = 0;
};

/// Controls the queue during a change of state, in this order: `Terminate`, `Prepare`, `Execute`.
class IActionQueueExecutor {
public:
    virtual ~IActionQueueExecutor() = default;
    virtual void Prepare() = 0;
    virtual void Execute() = 0;
    virtual void Terminate() = 0;
};

class ActionQueue final : public Object,
                          public IActionQueue,
                          public IActionQueueExecutor,
                          public ILateTickable,
                          public IDisposable {
    DESCRIBED(ActionQueue)
public:
    void Enqueue(const std::string& priority, std::shared_ptr<QueueAction> action) override;
    void Execute(const std::string& priority, std::shared_ptr<QueueAction> action) override;
    void Prepare() override;
    void Execute() override;
    void Terminate() override;
    void LateTick() override;
    void Dispose() override { Terminate(); }

    /// Lists the waiting actions by group, in the order in which they would run.
    std::string ToString() const;

private:
    struct Group {
        std::string Id;
        bool IsLimitless = false;
        struct Queue {
            bool IsCountable = false;
            bool IgnoresHold = false;
            std::vector<std::shared_ptr<QueueAction>> Actions;
        };
        std::map<int, Queue> Queues;  // by priority
    };
    struct Next {
        std::shared_ptr<QueueAction> Action;
        bool IsCountable;
    };
    struct Executor;

    bool IsHeldBack() const;
    std::optional<Next> Dequeue();
    Task<> Drain();
    Task<> Run(std::shared_ptr<Executor> executor, std::shared_ptr<QueueAction> action);

    IGameStateHolder* _holder = nullptr;
    ActionPriorityConfig* _config = nullptr;
    std::vector<IQueueHold*> _holds;
    std::map<int, Group> _groups;  // by the group's index in the settings
    std::shared_ptr<Executor> _executor;
    int _executed = 0;  // number of countable actions since the last change of state
    int _limit = 0;
    bool _isBlocked = true;  // new actions are refused
    bool _isPaused = true;   // new actions wait, and none is started
};

}  // namespace Core
