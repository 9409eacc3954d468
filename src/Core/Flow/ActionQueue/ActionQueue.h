#pragma once

#include <map>
#include <string>
#include <vector>

#include "Core/Flow/ActionQueue/QueueAction.h"
#include "Core/Flow/GameState/GameState.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Container/Container.h"

namespace Core {

/// One priority name. Lower numbers run first; of equal ones the newest.
struct ActionPriority {
    DESCRIBED_STRUCT(ActionPriority)
    std::string scope = "GLOBAL";  ///< or the class name of the one state it is for
    std::string group;
    int priority = 0;
    std::string action;
    bool isCountable = false;
    bool isAtOnce = false;  ///< the player has asked for it; what comes by itself minds the `IQueueBrake`s
};

struct ActionPriorityGroup {
    DESCRIBED_STRUCT(ActionPriorityGroup)
    std::string id;
    bool isLimitless = false;  ///< its actions run however many have run
};

/// The order of all pop-ups: groups one after another, priorities within them.
class ActionPriorityConfig final : public DataAsset {
    DESCRIBED(ActionPriorityConfig)
public:
    std::vector<ActionPriorityGroup> Groups;
    std::vector<ActionPriority> Priorities;
    int StartupLimit = 3;  ///< countable actions after the start
    int RuntimeLimit = 3;  ///< and after every later change of state

private:
    void OnLoaded() override;
};

/// A service that has something for the player to see. While it holds the queue back, nothing opens by itself over
/// that.
class IQueueBrake {
public:
    virtual ~IQueueBrake() = default;
    virtual bool HoldsBack() const = 0;
};

/// How a change of state drives the queue: terminate, prepare, execute.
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

    /// What waits, group by group, in the order in which it would run.
    std::string ToString() const;

private:
    struct Group {
        std::string id;
        bool isLimitless = false;
        struct Line {
            bool isCountable = false;
            bool isAtOnce = false;
            std::vector<std::shared_ptr<QueueAction>> actions;
        };
        std::map<int, Line> lines;
    };
    struct Next {
        std::shared_ptr<QueueAction> action;
        bool isCountable;
    };
    struct Executor;

    bool IsHeldBack() const;
    std::optional<Next> Dequeue();
    Task<> Drain();
    Task<> Run(std::shared_ptr<Executor> executor, std::shared_ptr<QueueAction> action);

    IGameStateHolder* _holder = nullptr;
    ActionPriorityConfig* _config = nullptr;
    std::vector<IQueueBrake*> _brakes;
    std::map<int, Group> _groups;  // by rank
    std::shared_ptr<Executor> _executor;
    int _executed = 0;
    int _limit = 0;
    bool _isBlocked = true;  // every post is refused
    bool _isHeld = true;     // posts wait, and nothing starts
};

}  // namespace Core
