/*
 * Runs queued actions in one loop, `RunAll`, which a request starts if none is running and which
 * ends when the queue is empty. The loop shares ownership of the state, so it can outlive the
 * runner.
 */
#include "Core/Toolbox/AsyncRunner.h"

#include <deque>

namespace Core {

struct AsyncRunner::State {
    struct Work {
        Action Action;
        TaskSource<> End;  // its task is cancelled if the work is dropped
    };
    std::deque<Work> Waiting;
    std::optional<TaskSource<>> Running;
    CancelSource Cancellation;
};

AsyncRunner::AsyncRunner() : _state(std::make_shared<State>()) {}

Task<> AsyncRunner::Run(Action action) {
    const TaskSource<> end;
    _state->Waiting.push_back({std::move(action), end});
    if (!_state->Running) RunAll(_state).Forget();
    return end.GetTask();
}

Task<> AsyncRunner::RunLatest(Action action) {
    const auto outdated = std::exchange(_state->Waiting, {});
    const auto running = _state->Running;
    Task<> latest = Run(std::move(action));
    // This cancels only the task that the caller holds; the action itself runs on, and its later
    // `TrySet` has no effect.
    if (running) running->TryCancel();  // code that awaits it may destroy this runner
    return latest;
}

void AsyncRunner::Terminate() {
    const auto dropped = std::exchange(_state->Waiting, {});
    // The source is replaced first, so actions added later get a token that is not cancelled.
    std::exchange(_state->Cancellation, CancelSource()).Cancel();
}

Task<> AsyncRunner::RunAll(std::shared_ptr<State> state) {
    while (!state->Waiting.empty()) {
        const State::Work work = std::move(state->Waiting.front());
        state->Waiting.pop_front();
        state->Running = work.End;
        try {
            co_await work.Action(state->Cancellation.Token());
            work.End.TrySet();
        } catch (...) { work.End.TryFail(std::current_exception()); }
    }
    state->Running.reset();
}

}  // namespace Core
