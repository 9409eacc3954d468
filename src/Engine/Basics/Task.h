#pragma once

#include <exception>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "Engine/Basics/TaskDetails.h"

// Anything that takes longer than a frame is a coroutine. Coroutines run on the main thread, so they need no locks.
//
//     Task<int> Counter::Serve(Dish dish) {         // starts when it is called
//         co_await _guest->Arrive();                // continues in the frame in which the guest has arrived
//         co_await WhenAll(dish.Fly(), Delay(0.5f));
//         co_return dish.Price;
//     }
//
//     const int paid = co_await counter.Serve(soup);  // in another coroutine; throws if `Serve` throws
//     counter.Serve(soup).Forget();                   // anywhere, without waiting
//
// `TaskSource` makes a task of anything else that takes time. See `Engine/Loop` for `Delay`, `NextFrame` and
// `WaitUntil`.

namespace Engine {

/// An asynchronous operation: a coroutine that returns `Task`, or anything that is completed through a `TaskSource`. A
/// coroutine starts when it is called, runs on the main thread, and continues even if this handle is dropped.
///
/// A task is complete once it has succeeded, failed with an exception, or been cancelled. Any number of coroutines may
/// await it. Awaiting a complete task does not suspend.
///
/// If the `Object` of a member coroutine is destroyed in the scene, `co_await` throws `Canceled`; deactivating it
/// cancels nothing. The memory of the object, and of the container that injected it, stays valid until the coroutine is
/// complete.
///
/// Coroutines take their parameters by value, and a lambda with captures must not be a coroutine: references and
/// captures may no longer exist when it resumes.
template<class T = void> class [[nodiscard]] Task {
public:
    using promise_type = Detail::Promise<T>;

    TaskStatus Status() const { return _state->Status(); }
    bool HasEnded() const { return Status() != TaskStatus::Pending; }
    bool HasSucceeded() const { return Status() == TaskStatus::Succeeded; }

    /// Returns the result of a complete task, or throws the exception that it failed with. As with `co_await`, a result
    /// that cannot be copied can be read only once.
    T Result() const { return Detail::Awaiter<T>(_state).await_resume(); }

    /// Returns a task with the same outcome that is also cancelled when the token is. This only ends the wait: the
    /// operation itself continues.
    Task Until(CancelToken token) const;

    /// States that the task is deliberately not awaited. If it fails, the error is logged.
    void Forget() const {}

    Detail::Awaiter<T> operator co_await() const { return Detail::Awaiter<T>(_state); }

private:
    template<class> friend class TaskSource;
    friend class Detail::PromiseBase<T>;
    explicit Task(Detail::Holder<Detail::ResultState<T>> state) : _state(std::move(state)) {}
    Detail::Holder<Detail::ResultState<T>> _state;
};

/// Creates a task that is completed by calling `TrySet`, `TryFail` or `TryCancel`. Copies share the same task. If the
/// last copy is destroyed before the task is complete, the task is cancelled, so that nothing waits for it for ever.
template<class T = void> class TaskSource {
public:
    TaskSource() : _owner(std::make_shared<Owner>()) {}

    /// These three complete the task and resume its waiters before they return. They return false, and change nothing,
    /// if the task is already complete.
    template<class... Value> bool TrySet(Value&&... value) const {
        const auto owner = _owner;  // a waiter may destroy this source
        if (owner->state->Status() != TaskStatus::Pending) return false;
        if constexpr (!std::is_void_v<T>) owner->state->result.emplace(std::forward<Value>(value)...);
        return owner->state->Complete(TaskStatus::Succeeded);
    }
    bool TryFail(const std::exception_ptr& error) const {
        const auto owner = _owner;
        return owner->state->Fail(error);
    }
    bool TryCancel() const {
        const auto owner = _owner;
        return owner->state->Complete(TaskStatus::Canceled);
    }

    Task<T> GetTask() const { return Task<T>(_owner->state); }
    bool HasEnded() const { return _owner->state->Status() != TaskStatus::Pending; }

    /// Whether all handles to the task have been dropped, so that its result is no longer needed.
    bool IsAbandoned() const { return _owner->state->HasOneHolder(); }

    bool operator==(const TaskSource&) const = default;

private:
    /// Shared by all copies of the source. Cancels the task with the last of them.
    struct Owner {
        Detail::Holder<Detail::ResultState<T>> state{new Detail::ResultState<T>()};
        Owner() = default;
        Owner(const Owner&) = delete;
        Owner& operator=(const Owner&) = delete;
        ~Owner() { state->Complete(TaskStatus::Canceled); }
    };
    std::shared_ptr<Owner> _owner;
};

/// Returns a task that has already succeeded.
Task<> Done();
template<class T> Task<T> Done(T value);

/// Succeeds when all tasks have succeeded. Fails or is cancelled as soon as one of them fails or is cancelled.
Task<> WhenAll(std::vector<Task<>> tasks);

/// The same for tasks with results. Returns them in the order of the tasks.
template<class T> Task<std::vector<T>> WhenAll(std::vector<Task<T>> tasks);

template<class... Tasks>
    requires(sizeof...(Tasks) > 0 && (std::is_convertible_v<Tasks, Task<>> && ...))
Task<> WhenAll(Tasks... tasks) {
    return WhenAll(std::vector<Task<>>{std::move(tasks)...});
}

/// Waits until the first of the tasks is complete. Returns its index, or throws the exception that it failed with.
Task<size_t> WhenAny(std::vector<Task<>> tasks);

// ---- Implementation ------------------------------------------------------------------------------------------------

namespace Detail {

template<class T> class PromiseBase {
public:
    /// Receives the coroutine's arguments, of which the first is the object of a member coroutine. An `Object` is kept
    /// alive while the coroutine runs, and its destruction in the scene cancels the coroutine's waits.
    template<class First, class... Rest> explicit PromiseBase(First& first, Rest&...) {
        if constexpr (std::is_base_of_v<Object, std::remove_cv_t<First>>) {
            _keeper = first.Keeper();
            _life = first.LifeToken();
        }
    }
    PromiseBase() = default;

    const CancelToken& Life() const { return _life; }

    Task<T> get_return_object() { return Task<T>(_state); }
    std::suspend_never initial_suspend() noexcept { return {}; }
    auto final_suspend() noexcept {
        struct FinalAwaiter {
            bool await_ready() noexcept { return false; }
            void await_suspend(std::coroutine_handle<Promise<T>> coroutine) noexcept {
                Finish(coroutine, coroutine.promise()._outcome);
            }
            void await_resume() noexcept {}
        };
        return FinalAwaiter{};
    }

    /// Destroys the coroutine with its local variables, then resumes its waiters, and finally releases its object. A
    /// task handle keeps neither the coroutine nor the object alive.
    static void Finish(std::coroutine_handle<Promise<T>> coroutine, TaskStatus outcome) {
        PromiseBase& promise = coroutine.promise();
        const auto keeper = std::move(promise._keeper);
        const auto state = promise._state;
        auto error = std::move(promise._error);
        coroutine.destroy();
        state->Complete(outcome, std::move(error));
    }
    void unhandled_exception() noexcept {
        try {
            throw;
        } catch (const Canceled&) { _outcome = TaskStatus::Canceled; } catch (...) {
            _outcome = TaskStatus::Failed;
            _error = std::current_exception();
        }
    }

protected:
    const Holder<ResultState<T>> _state{new ResultState<T>()};

private:
    TaskStatus _outcome = TaskStatus::Succeeded;
    std::exception_ptr _error;
    ObjectKeeper _keeper;
    CancelToken _life;
};

template<class T> class Promise final : public PromiseBase<T> {
public:
    using PromiseBase<T>::PromiseBase;
    template<class Value> void return_value(Value&& value) { this->_state->result.emplace(std::forward<Value>(value)); }
};

template<> class Promise<void> final : public PromiseBase<void> {
public:
    using PromiseBase<void>::PromiseBase;
    void return_void() {}
};

}  // namespace Detail

inline Task<> Done() { co_return; }
template<class T> Task<T> Done(T value) { co_return value; }

namespace Detail {

/// Completes the source with the outcome of the task, or cancels it when the token is cancelled.
template<class T> Task<> ForwardOutcome(Task<T> task, TaskSource<T> source, CancelToken token) {
    const auto callback = token.OnCancel([&source] { source.TryCancel(); });
    try {
        if constexpr (std::is_void_v<T>) {
            co_await task;
            source.TrySet();
        } else {
            source.TrySet(co_await task);
        }
    } catch (...) { source.TryFail(std::current_exception()); }
}

/// Waits for the task and passes a failure or cancellation on to the source. Succeeds in any case.
template<class T> Task<> ForwardFailure(Task<T> task, TaskSource<> source) {
    try {
        co_await task;
    } catch (...) { source.TryFail(std::current_exception()); }
}

/// Completes the source as succeeded after all tasks, unless one of them fails or is cancelled.
template<class T> Task<> SucceedAfter(std::vector<Task<T>> tasks, TaskSource<> source) {
    for (const Task<T>& task : tasks) {
        co_await ForwardFailure(task, source);
        if (source.HasEnded()) co_return;
    }
    source.TrySet();
}

/// Only the coroutines started here hold the source, so the returned task is cancelled if they are destroyed early.
template<class T> Task<> WhenAllSucceed(const std::vector<Task<T>>& tasks) {
    const TaskSource<> all;
    for (const Task<T>& task : tasks) ForwardFailure(task, all).Forget();
    SucceedAfter(tasks, all).Forget();
    return all.GetTask();
}

}  // namespace Detail

template<class T> Task<T> Task<T>::Until(CancelToken token) const {
    if (HasEnded() || !token.CanBeCanceled()) return *this;
    const TaskSource<T> wait;
    Detail::ForwardOutcome(*this, wait, std::move(token)).Forget();
    return wait.GetTask();
}

template<class T> Task<std::vector<T>> WhenAll(std::vector<Task<T>> tasks) {
    co_await Detail::WhenAllSucceed(tasks);
    std::vector<T> results;
    for (const Task<T>& task : tasks) results.push_back(task.Result());
    co_return results;
}

}  // namespace Engine
