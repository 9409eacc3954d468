#pragma once

#include <memory>
#include <string>

#include "Core/Core.h"
#include "Engine/Basics/EventDispatcher.h"

namespace Core {

/// An action that must not overlap with other pop-ups or with a change of state: a window, a reward, an offer.
///
/// Its dependencies are injected when it starts, and it handles events until it ends. An action that is terminated
/// while it waits is cancelled without starting.
class QueueAction : public Object, public IEventListener {
    DESCRIBED(QueueAction)
public:
    Task<> Initiation() const { return _initiation.GetTask(); }  ///< completes when the action starts
    Task<> Completion() const { return _completion.GetTask(); }

    bool IsListenerActive() const override { return _initiation.GetTask().HasSucceeded(); }
    bool IsListenerKilled() const override { return _completion.HasEnded(); }

    /// Whether this action replaces waiting actions of the same class and priority.
    virtual bool IsSingleton() const { return false; }

    // ---- Called by the queue ----

    Task<> Run(CancelToken token);
    virtual void Terminate();

protected:
    virtual Task<> Execute(CancelToken token) = 0;

private:
    TaskSource<> _initiation;
    TaskSource<> _completion;
};

/// The queue for the actions of all modules. Its settings define the priority names.
class IActionQueue {
public:
    virtual ~IActionQueue() = default;

    /// Adds an action, which runs when it is next in the queue.
    virtual void Enqueue(const std::string& priority, std::shared_ptr<QueueAction> action) = 0;

    /// For actions that may run together with another one: if one is running, the new one starts at once. Otherwise, it
    /// is added to the queue.
    virtual void Execute(const std::string& priority, std::shared_ptr<QueueAction> action) = 0;
};

}  // namespace Core
