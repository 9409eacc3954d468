#pragma once

#include <memory>
#include <string>

#include "Core/Core.h"
#include "Engine/Basics/EventDispatcher.h"

namespace Core {

/// Something that must not overlap with other pop-ups or with a change of state: a window, a reward, an offer.
///
/// It is injected, and hears events, from the moment it starts until it ends. A terminated one ends without starting.
class QueueAction : public Object, public IEventListener {
    DESCRIBED(QueueAction)
public:
    Task<> Initiation() const { return _initiation.GetTask(); }
    Task<> Completion() const { return _completion.GetTask(); }

    bool IsListenerActive() const override { return _initiation.GetTask().HasSucceeded(); }
    bool IsListenerKilled() const override { return _completion.HasEnded(); }

    /// Of several with the same priority only the newest waits.
    virtual bool IsSingleton() const { return false; }

    // ---- For the queue ----

    Task<> Run(CancelToken token);
    virtual void Terminate();

protected:
    virtual Task<> Execute(CancelToken token) = 0;

private:
    TaskSource<> _initiation;
    TaskSource<> _completion;
};

/// Where modules post their actions, under a priority name that the configuration knows.
class IActionQueue {
public:
    virtual ~IActionQueue() = default;

    /// Waits for its turn.
    virtual void Enqueue(const std::string& priority, std::shared_ptr<QueueAction> action) = 0;

    /// Runs at once beside the action that is running; otherwise it waits for its turn.
    virtual void Execute(const std::string& priority, std::shared_ptr<QueueAction> action) = 0;
};

}  // namespace Core
