#pragma once

#include <coroutine>
#include <exception>
#include <memory>
#include <optional>
#include <stdexcept>
#include <type_traits>
#include <utility>
#include <vector>

#include "Engine/Basics/Cancellation.h"
#include "Engine/Basics/Object.h"

namespace Engine {

enum class TaskStatus { Pending, Succeeded, Failed, Canceled };

namespace Detail {

/// True while a `Context` is being destroyed. A coroutine that would resume then is destroyed instead, and so are the
/// coroutines that await it.
inline bool isContextEnding = false;

/// The reference-counted state that a task shares with its source or coroutine. For the main thread only.
class TaskState {
public:
    TaskState(const TaskState&) = delete;
    TaskState& operator=(const TaskState&) = delete;

    void Hold() { ++_holders; }
    void Release();
    bool HasOneHolder() const { return _holders == 1; }

    TaskStatus Status() const { return _status; }
    const std::exception_ptr& Error() const { return _error; }
    void Await(Callback& waiter) { waiter.Join(_waiters); }

    void ThrowUnlessSucceeded() {
        _isObserved = true;
        if (_status == TaskStatus::Failed) std::rethrow_exception(_error);
        if (_status == TaskStatus::Canceled) throw Canceled();
        if (_status == TaskStatus::Pending) throw std::logic_error("The task has not completed yet");
    }

    /// Completes the task and resumes its waiters, in the order in which they began to wait, before it returns. Returns
    /// false, and changes nothing, if the task is already complete.
    bool End(TaskStatus status, std::exception_ptr error = {});

    /// Completes the task as failed, or as cancelled if the error is `Canceled`.
    bool Fail(const std::exception_ptr& error);

protected:
    TaskState() = default;
    virtual ~TaskState() = default;

private:
    int _holders = 0;
    TaskStatus _status = TaskStatus::Pending;
    bool _isObserved = false;  // otherwise a failure is logged when the last handle is dropped
    std::exception_ptr _error;
    CallbackList _waiters;
};

template<class T> class ResultState final : public TaskState {
public:
    std::optional<T> result;
};
template<> class ResultState<void> final : public TaskState {};

template<class State> class Holder {
public:
    explicit Holder(State* state = nullptr) : _state(state) {
        if (_state) _state->Hold();
    }
    Holder(const Holder& other) : Holder(other._state) {}
    Holder(Holder&& other) noexcept : _state(std::exchange(other._state, nullptr)) {}
    Holder& operator=(Holder other) noexcept {
        std::swap(_state, other._state);
        return *this;
    }
    ~Holder() {
        if (_state) _state->Release();
    }
    State* operator->() const { return _state; }
    State* Get() const { return _state; }

private:
    State* _state;
};

template<class T> class Promise;
template<class T> class PromiseBase;

/// Suspends a coroutine until a task is complete. If the object that the coroutine belongs to is destroyed first, the
/// coroutine resumes at once and `co_await` throws `Canceled`.
template<class T> class Awaiter {
public:
    explicit Awaiter(Holder<ResultState<T>> task) : _task(std::move(task)) {}

    bool await_ready() const { return _task->Status() != TaskStatus::Pending; }

    template<class Coroutine> bool await_suspend(std::coroutine_handle<Coroutine> coroutine) {
        const CancelToken& life = coroutine.promise().Life();
        if (life.IsCanceled()) {
            _isOrphaned = true;
            return false;
        }
        _coroutine = coroutine;
        _drop = [](std::coroutine_handle<> dropped) {
            Coroutine::End(std::coroutine_handle<Coroutine>::from_address(dropped.address()), TaskStatus::Canceled);
        };
        _task->Await(_ended);
        life.Join(_orphaned);
        return true;
    }

    T await_resume() {
        if (_isOrphaned) throw Canceled();
        _task->ThrowUnlessSucceeded();
        if constexpr (std::is_copy_constructible_v<T>) {
            return *_task->result;
        } else if constexpr (!std::is_void_v<T>) {
            return std::move(*_task->result);
        }
    }

private:
    struct Wait : Callback {
        Wait(Function run, Awaiter& awaiter) : Callback(run), awaiter(awaiter) {}
        Awaiter& awaiter;
    };
    static void Ended(Callback& callback) {
        Awaiter& awaiter = static_cast<Wait&>(callback).awaiter;
        awaiter._orphaned.Leave();
        awaiter.GoOn();
    }
    static void Orphaned(Callback& callback) {
        Awaiter& awaiter = static_cast<Wait&>(callback).awaiter;
        awaiter._ended.Leave();
        awaiter._isOrphaned = true;
        awaiter.GoOn();
    }

    void GoOn() {
        if (isContextEnding)
            _drop(_coroutine);
        else
            _coroutine.resume();
    }

    Holder<ResultState<T>> _task;
    std::coroutine_handle<> _coroutine;
    void (*_drop)(std::coroutine_handle<>) = nullptr;
    bool _isOrphaned = false;
    Wait _ended{&Ended, *this};
    Wait _orphaned{&Orphaned, *this};
};

}  // namespace Detail

/// An asynchronous operation: a coroutine that returns `Task`, or anything that is completed through a `TaskSource`. A
/// coroutine starts when it is called, runs on the main thread, and continues even if this handle is dropped.
///
/// A task is complete once it has succeeded, failed with an exception, or been cancelled. Any number of coroutines may
/// await it. Awaiting a complete task does not suspend.
///
/// A member coroutine of an `Object` keeps the object, and the container that injected it, alive until it is complete.
/// Coroutines take their parameters by value, and a lambda with captures must not be a coroutine: references and
/// captures may be gone by the time it resumes.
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
        struct Last {
            bool await_ready() noexcept { return false; }
            void await_suspend(std::coroutine_handle<Promise<T>> coroutine) noexcept {
                End(coroutine, coroutine.promise()._end);
            }
            void await_resume() noexcept {}
        };
        return Last{};
    }

    /// Destroys the coroutine with its local variables, then resumes its waiters, and finally releases its object. A
    /// task handle keeps neither the coroutine nor the object alive.
    static void End(std::coroutine_handle<Promise<T>> coroutine, TaskStatus status) {
        PromiseBase& promise = coroutine.promise();
        const auto keeper = std::move(promise._keeper);
        const auto state = promise._state;
        auto failure = std::move(promise._failure);
        coroutine.destroy();
        state->End(status, std::move(failure));
    }
    void unhandled_exception() noexcept {
        try {
            throw;
        } catch (const Canceled&) { _end = TaskStatus::Canceled; } catch (...) {
            _end = TaskStatus::Failed;
            _failure = std::current_exception();
        }
    }

protected:
    const Holder<ResultState<T>> _state{new ResultState<T>()};

private:
    TaskStatus _end = TaskStatus::Succeeded;
    std::exception_ptr _failure;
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

/// Creates a task that is completed by calling `TrySet`, `TryFail` or `TryCancel`. Copies share the same task. If the
/// last copy is destroyed before the task is complete, the task is cancelled, so that nothing waits for it for ever.
template<class T = void> class TaskSource {
public:
    TaskSource() : _ending(std::make_shared<Ending>()) {}

    /// These three complete the task and resume its waiters before they return. They return false, and change nothing,
    /// if the task is already complete.
    template<class... Value> bool TrySet(Value&&... value) const {
        const auto alive = _ending;
        if (alive->state->Status() != TaskStatus::Pending) return false;
        if constexpr (!std::is_void_v<T>) alive->state->result.emplace(std::forward<Value>(value)...);
        return alive->state->End(TaskStatus::Succeeded);
    }
    bool TryFail(const std::exception_ptr& error) const {
        const auto alive = _ending;
        return alive->state->Fail(error);
    }
    bool TryCancel() const {
        const auto alive = _ending;
        return alive->state->End(TaskStatus::Canceled);
    }

    Task<T> GetTask() const { return Task<T>(_ending->state); }
    bool HasEnded() const { return _ending->state->Status() != TaskStatus::Pending; }

    /// Whether no handle to the task is left, so that its result is no longer needed.
    bool IsAbandoned() const { return _ending->state->HasOneHolder(); }

    bool operator==(const TaskSource&) const = default;

private:
    struct Ending {
        Detail::Holder<Detail::ResultState<T>> state{new Detail::ResultState<T>()};
        Ending() = default;
        Ending(const Ending&) = delete;
        Ending& operator=(const Ending&) = delete;
        ~Ending() { state->End(TaskStatus::Canceled); }
    };
    std::shared_ptr<Ending> _ending;
};

inline Task<> Done() { co_return; }
template<class T> Task<T> Done(T value) { co_return value; }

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

/// Completes the source with the outcome of the task, or cancels it when the token is cancelled.
template<class T> Task<> EndWith(Task<T> task, TaskSource<T> source, CancelToken token) {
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
template<class T> Task<> FailWith(Task<T> task, TaskSource<> source) {
    try {
        co_await task;
    } catch (...) { source.TryFail(std::current_exception()); }
}

template<class T> Task<> EndAfter(std::vector<Task<T>> tasks, TaskSource<> source) {
    for (const Task<T>& task : tasks) {
        co_await FailWith(task, source);
        if (source.HasEnded()) co_return;
    }
    source.TrySet();
}

/// Only the coroutines started here hold the source, so the returned task is cancelled if they are destroyed early.
template<class T> Task<> EndOfAll(const std::vector<Task<T>>& tasks) {
    const TaskSource<> all;
    for (const Task<T>& task : tasks) FailWith(task, all).Forget();
    EndAfter(tasks, all).Forget();
    return all.GetTask();
}

}  // namespace Detail

template<class T> Task<T> Task<T>::Until(CancelToken token) const {
    if (HasEnded() || !token.CanBeCanceled()) return *this;
    const TaskSource<T> wait;
    Detail::EndWith(*this, wait, std::move(token)).Forget();
    return wait.GetTask();
}

template<class T> Task<std::vector<T>> WhenAll(std::vector<Task<T>> tasks) {
    co_await Detail::EndOfAll(tasks);
    std::vector<T> results;
    for (const Task<T>& task : tasks) results.push_back(task.Result());
    co_return results;
}

}  // namespace Engine
