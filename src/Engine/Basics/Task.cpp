/*
 * Ends tasks and combines them. Completing a state runs its waiters synchronously, and the last
 * holder to let go deletes it.
 */
#include "Engine/Basics/Task.h"

#include "Engine/Basics/Log.h"

namespace Engine {

namespace Detail {

void TaskState::Release() {
    if (--_holders > 0) return;
    // Takes the error out first, because the state is gone by the time it is logged.
    const std::exception_ptr unobserved = _isObserved ? nullptr : std::move(_error);
    delete this;
    if (unobserved) Log::Exception(unobserved);
}

bool TaskState::Complete(TaskStatus outcome, std::exception_ptr error) {
    if (_status != TaskStatus::Pending) return false;
    // Set before the waiters run, so that they see the outcome and a nested call returns false.
    _status = outcome;
    _error = std::move(error);
    Hold();  // a resumed waiter may drop the last handle
    _waiters.RunAll();
    Release();
    return true;
}

bool TaskState::Fail(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const Canceled&) { return Complete(TaskStatus::Canceled); } catch (...) {
        return Complete(TaskStatus::Failed, error);
    }
}

}  // namespace Detail

Task<> WhenAll(std::vector<Task<>> tasks) { return Detail::WhenAllSucceed(tasks); }

namespace {
Task<> ReportCompletion(Task<> task, size_t index, TaskSource<size_t> first) {
    try {
        co_await task;
        first.TrySet(index);
    } catch (...) { first.TryFail(std::current_exception()); }
}
}  // namespace

// The first outcome wins and later ones, even failures, are dropped. Among tasks already complete,
// the lowest index wins. An empty list gives a cancelled task, as `first` is the only source.
Task<size_t> WhenAny(std::vector<Task<>> tasks) {
    const TaskSource<size_t> first;
    for (size_t index = 0; index < tasks.size(); ++index) ReportCompletion(tasks[index], index, first).Forget();
    return first.GetTask();
}

}  // namespace Engine
