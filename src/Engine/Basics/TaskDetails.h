#pragma once

#include <coroutine>
#include <exception>
#include <optional>
#include <stdexcept>
#include <type_traits>
#include <utility>

#include "Engine/Basics/Cancellation.h"
#include "Engine/Basics/Object.h"

// What `Task.h` is made of: the state of a task, and how coroutines wait for it.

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

    /// Sets the outcome and resumes all waiters, in the order in which they began to wait, before it returns. Returns
    /// false, and changes nothing, if the task is already complete.
    bool Complete(TaskStatus outcome, std::exception_ptr error = {});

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

/// A handle that holds a reference to a `TaskState`.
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

/// Suspends a coroutine until a task is complete. If the coroutine's object is destroyed in the scene before that,
/// `co_await` throws `Canceled` at once.
template<class T> class Awaiter {
public:
    explicit Awaiter(Holder<ResultState<T>> task) : _task(std::move(task)) {}

    bool await_ready() const { return _task->Status() != TaskStatus::Pending; }

    template<class AnyPromise> bool await_suspend(std::coroutine_handle<AnyPromise> coroutine) {
        const CancelToken& life = coroutine.promise().Life();
        if (life.IsCanceled()) {
            _isOrphaned = true;
            return false;
        }
        _coroutine = coroutine;
        _cancel = [](std::coroutine_handle<> canceled) {
            AnyPromise::Finish(std::coroutine_handle<AnyPromise>::from_address(canceled.address()),
                               TaskStatus::Canceled);
        };
        _task->Await(_onCompleted);
        life.Join(_onOrphaned);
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
    static void OnCompleted(Callback& callback) {
        Awaiter& awaiter = static_cast<Wait&>(callback).awaiter;
        awaiter._onOrphaned.Leave();
        awaiter.Resume();
    }
    static void OnOrphaned(Callback& callback) {
        Awaiter& awaiter = static_cast<Wait&>(callback).awaiter;
        awaiter._onCompleted.Leave();
        awaiter._isOrphaned = true;
        awaiter.Resume();
    }

    void Resume() {
        if (isContextEnding)
            _cancel(_coroutine);
        else
            _coroutine.resume();
    }

    Holder<ResultState<T>> _task;
    std::coroutine_handle<> _coroutine;
    void (*_cancel)(std::coroutine_handle<>) = nullptr;  // destroys the coroutine instead of resuming it
    bool _isOrphaned = false;                            // whether the coroutine's object has been destroyed
    Wait _onCompleted{&OnCompleted, *this};
    Wait _onOrphaned{&OnOrphaned, *this};
};

}  // namespace Detail

}  // namespace Engine
