#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <thread>

#include "Core/Core.h"

namespace Core {

/// Work that would hold up a frame, like large files and long texts. One piece follows another, on a thread of its own.
///
///     const std::string form = co_await Current<Background>().Run([lines] { return Join(lines); });
///
/// A piece touches only what it was given: all else belongs to the main thread. What it throws, the task throws.
class Background {
public:
    Background() = default;
    virtual ~Background();
    Background(const Background&) = delete;
    Background& operator=(const Background&) = delete;

    template<class Work> Task<std::invoke_result_t<Work&>> Run(Work work) {
        const auto piece = std::make_shared<std::packaged_task<std::invoke_result_t<Work&>()>>(std::move(work));
        auto result = piece->get_future();
        Add([piece] { (*piece)(); });
        const auto isThere = [&result] {
            return result.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        };
        co_await WaitUntil(isThere);
        co_return result.get();
    }

    /// Returns when everything is done: the system may be about to end the game.
    void Finish();

protected:
    virtual void Add(std::function<void()> piece);

private:
    void Work();

    std::mutex _mutex;
    std::condition_variable _hasChanged;
    std::deque<std::function<void()>> _pieces;  // the first one is being done
    bool _isEnding = false;
    std::thread _thread;
};

}  // namespace Core
