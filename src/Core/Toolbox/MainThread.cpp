/*
 * Runs functions from other threads on the main thread, by way of a queue that a mutex guards.
 */
#include "Core/Toolbox/MainThread.h"

#include "Engine/Basics/Log.h"

namespace Core {

void MainThread::Run(std::function<void()> action) {
    if (std::this_thread::get_id() == _mainThread) return action();
    const std::lock_guard lock(_mutex);
    _waiting.push_back(std::move(action));
}

void MainThread::RunAll() {
    std::vector<std::function<void()>> actions;
    {
        const std::lock_guard lock(_mutex);
        // The lock ends before the actions run, so other threads can queue more meanwhile, for the
        // next call.
        actions.swap(_waiting);
    }
    for (const auto& action : actions) {
        try {
            action();
        } catch (...) { Log::Exception(std::current_exception()); }
    }
}

}  // namespace Core
