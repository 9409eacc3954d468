#include "Engine/Basics/Task.h"

#include "Engine/Basics/Log.h"

namespace Engine {

namespace Detail {

void TaskState::Release() {
    if (--_holders > 0) return;
    const std::exception_ptr unseen = _isObserved ? nullptr : std::move(_error);
    delete this;
    if (unseen) Log::Exception(unseen);
}

bool TaskState::End(TaskStatus status, std::exception_ptr error) {
    if (_status != TaskStatus::Pending) return false;
    _status = status;
    _error = std::move(error);
    Hold();  // a resumed waiter may drop the last handle
    _waiters.RunAll();
    Release();
    return true;
}

bool TaskState::Fail(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const Canceled&) { return End(TaskStatus::Canceled); } catch (...) {
        return End(TaskStatus::Failed, error);
    }
}

}  // namespace Detail

Task<> WhenAll(std::vector<Task<>> tasks) { return Detail::EndOfAll(tasks); }

namespace {
Task<> ReportCompletion(Task<> task, size_t number, TaskSource<size_t> first) {
    try {
        co_await task;
        first.TrySet(number);
    } catch (...) { first.TryFail(std::current_exception()); }
}
}  // namespace

Task<size_t> WhenAny(std::vector<Task<>> tasks) {
    const TaskSource<size_t> first;
    for (size_t number = 0; number < tasks.size(); ++number) ReportCompletion(tasks[number], number, first).Forget();
    return first.GetTask();
}

}  // namespace Engine
