/*
 * Combines tasks by attaching callbacks to them, and lets coroutines wait for a trigger. `WhenAll`
 * has `ContinueWith` record each success or error in a shared state, which it then checks once per
 * frame. The trigger hands out one shared task per round, and firing ends the round.
 */
#include "Engine/Loop/TaskExtensions.h"

#include "Engine/Basics/Log.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

namespace {

std::string Describe(const std::vector<std::exception_ptr>& errors) {
    std::string text = "Not all tasks succeeded";
    for (const std::exception_ptr& error : errors) text += "; " + Log::Describe(error);
    return text;
}

}  // namespace

// The base class is initialized before `Errors`, so the text is built before the vector is moved
// away.
AggregateException::AggregateException(std::vector<std::exception_ptr> errors)
    : runtime_error(Describe(errors)), Errors(std::move(errors)) {}

Task<> WhenAll(std::vector<Task<>> tasks, std::function<void(float)> progress) {
    struct State {
        std::function<void(float)> progress;
        size_t succeeded = 0;
        std::vector<std::exception_ptr> errors;
    };
    // Shared with the callbacks, as remaining tasks may still report after a failure has ended
    // this coroutine.
    const auto state = std::make_shared<State>(std::move(progress));
    const size_t total = tasks.size();
    for (const Task<>& task : tasks) {
        const auto report = [state, total] {
            // The second success of four reports 0.5. If `progress` throws, `ContinueWith` passes
            // that to `keepError`, so `WhenAll` fails too.
            state->progress(static_cast<float>(++state->succeeded) / static_cast<float>(total));
        };
        const auto keepError = [state](const std::exception_ptr& error) { state->errors.push_back(error); };
        ContinueWith(task, report, keepError).Forget();
    }
    co_await WaitFramesUntil([&] { return state->succeeded >= total || !state->errors.empty(); });
    if (!state->errors.empty()) throw AggregateException(state->errors);
}

Task<> WhenComplete(Task<> task) {
    try {
        co_await task;
    } catch (...) {}  // the caller only needs to know that it is complete
}

Task<> ContinueWith(Task<> task, std::function<void()> next, std::function<void(const std::exception_ptr&)> onError) {
    try {
        co_await task;
        next();
    } catch (...) { onError(std::current_exception()); }
}

Task<> AsyncTrigger::Wait(CancelToken token) {
    if (token.IsCanceled()) return TaskSource<>().GetTask();  // cancelled, because its source is destroyed
    if (!_source) _source.emplace();
    if (token.CanBeCanceled()) _tokens.push_back(token.OnCancel([source = *_source] { source.TryCancel(); }));
    return _source->GetTask();
}

void AsyncTrigger::Fire() {
    _tokens.clear();
    // The source is taken out before it is completed, so that a coroutine which resumes here and
    // waits again gets a new one.
    if (const auto source = std::exchange(_source, std::nullopt)) source->TrySet();
}

}  // namespace Engine
