#pragma once

#include <functional>
#include <mutex>
#include <thread>
#include <vector>

#include "Engine/Basics/Context.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

/// Lets other threads have something done on the main one, to which nearly everything belongs. They are given it there:
///
///     StartDownload([&main = Current<MainThread>()](std::string text) { main.Run([text] { Show(text); }); });
class MainThread {
public:
    /// On the main thread at once, from others in the next frame's turn of tasks. What it throws from there is logged.
    void Run(std::function<void()> action);

private:
    void RunAll();

    const std::thread::id _home = std::this_thread::get_id();
    std::mutex _mutex;
    std::vector<std::function<void()>> _waiting;
    Handle _everyFrame = Current<Loop>().Every(Phase::Tasks, [this] { RunAll(); });
};

}  // namespace Engine
