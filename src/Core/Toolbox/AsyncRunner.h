#pragma once

#include <functional>
#include <memory>

#include "Core/Core.h"

namespace Core {

/// A queue that runs actions one after another, never two at once. Its destructor cancels them all.
class AsyncRunner {
public:
    using Action = std::function<Task<>(CancelToken)>;

    AsyncRunner();
    ~AsyncRunner() { Terminate(); }
    AsyncRunner(const AsyncRunner&) = delete;
    AsyncRunner& operator=(const AsyncRunner&) = delete;

    /// Runs the action after all waiting ones. The returned task succeeds, fails or is cancelled with the action.
    Task<> Run(Action action);

    /// Adds a request that replaces all earlier ones: their tasks are cancelled. The running action is still completed
    /// first; the waiting ones never start.
    Task<> RunLatest(Action action);

    /// Cancels the running action and removes the waiting ones.
    void Terminate();

private:
    struct State;
    static Task<> RunAll(std::shared_ptr<State> state);
    std::shared_ptr<State> _state;
};

}  // namespace Core
