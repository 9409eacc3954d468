#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <utility>
#include <vector>

#include "Engine/Basics/Task.h"

namespace Engine {

// More functions for waiting for one or several tasks, in addition to those in `Task.h`.

/// The errors of several tasks.
class AggregateException final : public std::runtime_error {
public:
    explicit AggregateException(std::vector<std::exception_ptr> errors);
    const std::vector<std::exception_ptr> Errors;
};

/// Waits until the frame after all tasks have succeeded. After each success, calls `progress` with the completed share,
/// from 0 to 1. If tasks fail or are cancelled, throws an `AggregateException` with their errors in the next frame; the
/// other tasks continue.
Task<> WhenAll(std::vector<Task<>> tasks, std::function<void(float)> progress);

/// Waits for the tasks one after another and appends their results to a list, which must exist until the returned task
/// is complete. Results from before a failure stay in the list.
template<class T>
    requires(!std::is_void_v<T>)
Task<> WhenAll(std::vector<Task<T>> tasks, std::vector<T>* results) {
    for (const Task<T>& task : tasks) results->push_back(co_await task);
}

/// Waits until the first of the tasks is complete. Returns its index and result, or throws the exception that it failed
/// with.
template<class T>
    requires(!std::is_void_v<T>)
Task<std::pair<size_t, T>> WhenAny(std::vector<Task<T>> tasks) {
    std::vector<Task<>> waits;
    for (const Task<T>& task : tasks) waits.push_back([](Task<T> awaited) -> Task<> { co_await awaited; }(task));
    const size_t first = co_await WhenAny(std::move(waits));
    co_return std::pair(first, tasks[first].Result());
}

/// Waits until the task is complete, and succeeds even if it fails or is cancelled. The error is not logged.
Task<> WhenComplete(Task<> task);

/// Calls `next` after the task has succeeded. Any exception from the task or from `next`, including `Canceled`, is
/// passed to `onError`.
Task<> ContinueWith(Task<> task, std::function<void()> next, std::function<void(const std::exception_ptr&)> onError);

/// Lets any number of coroutines wait for the next call of `Fire`. Can be used repeatedly.
///
/// The coroutines share one task: if the token of one wait is cancelled, so are all waits up to the next `Fire`, even
/// new ones.
class AsyncTrigger {
public:
    Task<> Wait(CancelToken token = {});
    void Fire();

private:
    std::optional<TaskSource<>> _source;
    std::vector<std::unique_ptr<CancelCallback>> _tokens;
};

}  // namespace Engine
