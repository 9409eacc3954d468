#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <utility>
#include <vector>

#include "Engine/Basics/Task.h"

namespace Engine {

// More of what `Task.h` has for one task and many.

/// Several failures that came together.
class AggregateException final : public std::runtime_error {
public:
    explicit AggregateException(std::vector<std::exception_ptr> errors);
    const std::vector<std::exception_ptr> Errors;
};

/// Ends in the frame after all have succeeded, and tells at each end how large a part that makes. When some have not,
/// it ends with an `AggregateException` of them; the others go on.
Task<> WhenAll(std::vector<Task<>> tasks, std::function<void(float)> progress);

/// Waits for one after another and adds its result to a list, which must be there until the end. What came before a
/// failure stays in the list.
template<class T>
    requires(!std::is_void_v<T>)
Task<> WhenAll(std::vector<Task<T>> tasks, std::vector<T>* results) {
    for (const Task<T>& task : tasks) results->push_back(co_await task);
}

/// Ends with the first that ends, and tells which it was and with what result.
template<class T>
    requires(!std::is_void_v<T>)
Task<std::pair<size_t, T>> WhenAny(std::vector<Task<T>> tasks) {
    std::vector<Task<>> ends;
    for (const Task<T>& task : tasks) ends.push_back([](Task<T> one) -> Task<> { co_await one; }(task));
    const size_t first = co_await WhenAny(std::move(ends));
    co_return std::pair(first, tasks[first].Result());
}

/// Ends with the task, however that ends.
Task<> EndOf(Task<> task);

/// Goes on with a function after a task. What either of the two throws, the cancelling too, goes to the other function.
Task<> ContinueWith(Task<> task, std::function<void()> next, std::function<void(const std::exception_ptr&)> onError);

/// Something that many wait for and one tells, again and again. Whoever waits after that waits for the next time.
///
/// They all wait for the same: when the token of one is cancelled, so are all of this time.
class AsyncTrigger {
public:
    Task<> Wait(CancelToken token = {});
    void Fire();

private:
    std::optional<TaskSource<>> _source;
    std::vector<std::unique_ptr<CancelCallback>> _tokens;
};

}  // namespace Engine
