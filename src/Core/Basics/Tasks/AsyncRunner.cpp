/*
 * Queues actions and lets one coroutine, `RunAll`, work through them. The shared state holds the
 * queue, the running action's task source and the cancellation, and `RunAll` owns a share of it,
 * so the loop can outlive the runner.
 */
#include "Core/Basics/Tasks/AsyncRunner.h"

#include <deque>

namespace Core {

struct AsyncRunner::State {
    struct Work {
        Action action;
        TaskSource<> end;  // its task is cancelled if the work is dropped
    };
    std::deque<Work> waiting;
    std::optional<TaskSource<>> running;
    CancelSource cancellation;
};

AsyncRunner::AsyncRunner() : _state(std::make_shared<State>()) {}

Task<> AsyncRunner::Run(Action action) {
    const TaskSource<> end;
    _state->waiting.push_back({std::move(action), end});
    if (!_state->running) RunAll(_state).Forget();
    return end.GetTask();
}

Task<> AsyncRunner::RunLatest(Action action) {
    // Held until the return, so the dropped tasks are cancelled only after the new action is
    // queued.
    const auto outdated = std::exchange(_state->waiting, {});
    const auto running = _state->running;
    Task<> latest = Run(std::move(action));
    if (running) running->TryCancel();  // code that awaits it may destroy this runner
    return latest;
}

void AsyncRunner::Terminate() {
    const auto dropped = std::exchange(_state->waiting, {});
    // The new source is in place before the cancelling, so actions started later get a fresh
    // token.
    std::exchange(_state->cancellation, CancelSource()).Cancel();
}

Task<> AsyncRunner::RunAll(std::shared_ptr<State> state) {
    while (!state->waiting.empty()) {
        const State::Work work = std::move(state->waiting.front());
        state->waiting.pop_front();
        state->running = work.end;
        try {
            co_await work.action(state->cancellation.Token());
            // Does nothing if `RunLatest` has already cancelled this task.
            work.end.TrySet();
        } catch (...) { work.end.TryFail(std::current_exception()); }
    }
    state->running.reset();
}

}  // namespace Core
