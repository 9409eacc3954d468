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

/// While the context ends nothing goes on any more: a coroutine that would be resumed goes instead, with all that it
/// holds, and so do those who wait for it.
inline bool isContextEnding = false;

/// What a task and its source or coroutine share. Belongs to the main thread.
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
        if (_status == TaskStatus::Pending) throw std::logic_error("The task has not ended yet");
    }

    /// The first end wins. Waiters resume inside this call, in the order in which they came.
    bool End(TaskStatus status, std::exception_ptr error = {});

    /// `Canceled` is no failure.
    bool Fail(const std::exception_ptr& error);

protected:
    TaskState() = default;
    virtual ~TaskState() = default;

private:
    int _holders = 0;
    TaskStatus _status = TaskStatus::Pending;
    bool _isObserved = false;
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

/// A coroutine's wait for a task. It also ends, cancelled, when the object that the coroutine belongs to is destroyed.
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

/// Work that may still be going on. It started when it was made, runs on the main thread, and goes on whether or not
/// anybody keeps this handle. Many may await it; awaiting what has ended does not suspend.
///
/// A member coroutine of an `Object` keeps that object, and the container it came from, alive until it ends.
/// Coroutines take their parameters by value, and a lambda with captures is never itself a coroutine.
template<class T = void> class [[nodiscard]] Task {
public:
    using promise_type = Detail::Promise<T>;

    TaskStatus Status() const { return _state->Status(); }
    bool HasEnded() const { return Status() != TaskStatus::Pending; }
    bool HasSucceeded() const { return Status() == TaskStatus::Succeeded; }

    /// The result of a task that has ended; throws what the task threw.
    T Result() const { return Detail::Awaiter<T>(_state).await_resume(); }

    /// The same task, for one who stops waiting when the token is cancelled. The work itself goes on.
    Task Until(CancelToken token) const;

    /// Says that nobody awaits this task: its failure goes to the log.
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
    /// What the object of a member coroutine must outlive.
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

    /// First the coroutine goes with all that it holds, then those who wait hear of it, and last it lets go of its
    /// object. Whoever has the task holds neither of them.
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

/// The other side of a task that ends when somebody says so. Copies are the same source. When the last one is dropped
/// before it said anything, the task ends cancelled, so nobody waits for ever.
template<class T = void> class TaskSource {
public:
    TaskSource() : _ending(std::make_shared<Ending>()) {}

    /// The first of these three wins, and resumes all who wait before it returns; the others return false.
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

    /// Nobody holds the task any more, so there is no point in going on.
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

/// Ends when all have succeeded, or as soon as one has not.
Task<> WhenAll(std::vector<Task<>> tasks);

/// The same with the results, in the order of the tasks.
template<class T> Task<std::vector<T>> WhenAll(std::vector<Task<T>> tasks);

template<class... Tasks>
    requires(sizeof...(Tasks) > 0 && (std::is_convertible_v<Tasks, Task<>> && ...))
Task<> WhenAll(Tasks... tasks) {
    return WhenAll(std::vector<Task<>>{std::move(tasks)...});
}

/// Ends with the first that ends, and tells which it was.
Task<size_t> WhenAny(std::vector<Task<>> tasks);

// ---- How it is done ------------------------------------------------------------------------------------------------

namespace Detail {

/// The source ends with the task, or cancelled with the token.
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

/// Succeeds together with the task; the failure of the task goes to the source.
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

/// Only those who work on it hold its source, so that it ends when they do.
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
