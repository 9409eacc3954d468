#pragma once

#include <functional>
#include <memory>

#include "Core/Core.h"

namespace Core {

/// Runs actions one after another, never two at once. When it goes, it cancels them all.
class AsyncRunner {
public:
    using Action = std::function<Task<>(CancelToken)>;

    AsyncRunner();
    ~AsyncRunner() { Terminate(); }
    AsyncRunner(const AsyncRunner&) = delete;
    AsyncRunner& operator=(const AsyncRunner&) = delete;

    /// Runs the action after all that wait already. The task ends as the action does.
    Task<> Run(Action action);

    /// For requests of which only the latest counts: whoever waits for an earlier one is cancelled. The action that
    /// runs comes to its end first; those that wait never start.
    Task<> RunLatest(Action action);

    /// Cancels the action that runs and drops those that wait.
    void Terminate();

private:
    struct State;
    static Task<> RunAll(std::shared_ptr<State> state);
    std::shared_ptr<State> _state;
};

}  // namespace Core
