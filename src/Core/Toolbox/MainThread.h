#pragma once

#include <functional>
#include <mutex>
#include <thread>
#include <vector>

#include "Engine/Basics/Context.h"
#include "Engine/Loop/Loop.h"

namespace Core {

/// Lets other threads run functions on the main thread, to which nearly all objects belong. Get the reference to it on
/// the main thread, and pass it to the other one:
///
///     StartDownload([&main = Current<MainThread>()](std::string text) { main.Run([text] { Show(text); }); });
class MainThread {
public:
    /// Calls the function at once if called on the main thread, otherwise in the next `Phase::Tasks`, where exceptions
    /// are logged.
    void Run(std::function<void()> action);

private:
    void RunAll();

    const std::thread::id _mainThread = std::this_thread::get_id();
    std::mutex _mutex;
    std::vector<std::function<void()>> _waiting;
    Handle _everyFrame = Current<Loop>().Every(Phase::Tasks, [this] { RunAll(); });
};

}  // namespace Core
