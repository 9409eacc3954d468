#pragma once

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "Core/Core.h"

namespace Core {

/// Runs work that would hold up a frame, like reading large files, on a thread of its own, one piece after another.
///
///     const std::string form = co_await Current<Background>().Run([lines] { return Join(lines); });
///
/// A piece of work may only access the data that it was given, because everything else belongs to the main thread. If
/// it throws an exception, the task fails with it.
class Background {
public:
    explicit Background(size_t threads = 1) : _threadCount(threads) {}
    virtual ~Background();
    Background(const Background&) = delete;
    Background& operator=(const Background&) = delete;

    template<class Work> Task<std::invoke_result_t<Work&>> Run(Work work) {
        auto piece = std::make_shared<Piece<Work>>(std::move(work));
        auto result = piece->Result.get_future();
        Add([piece = std::move(piece)] { piece->Do(); });
        const auto isDone = [&result] { return result.wait_for(std::chrono::seconds(0)) == std::future_status::ready; };
        co_await WaitUntil(isDone);
        co_return result.get();
    }

    /// Blocks until all work is done. Call it when the system may be about to end the game.
    void Finish();

protected:
    virtual void Add(std::function<void()> piece);

private:
    /// A piece of work. It is also destroyed on the background thread, with all its data.
    template<class Function> struct Piece {
        explicit Piece(Function work) : Work(std::move(work)) {}
        void Do() {
            try {
                if constexpr (std::is_void_v<std::invoke_result_t<Function&>>) {
                    Work();
                    Result.set_value();
                } else {
                    Result.set_value(Work());
                }
            } catch (...) { Result.set_exception(std::current_exception()); }
        }
        Function Work;
        std::promise<std::invoke_result_t<Function&>> Result;
    };

    void DoAll();

    std::mutex _mutex;
    std::condition_variable _hasChanged;
    std::deque<std::function<void()>> _pieces;  // not started yet
    size_t _inProgress = 0;
    bool _isEnding = false;
    size_t _threadCount;
    std::vector<std::thread> _threads;
};

/// Runs long work that consists of many pieces in parallel, on all cores except one, which the game needs.
class ParallelBackground final : public Background {
public:
    /// Returns the number of threads.
    static size_t Count() {
        static const size_t count = std::max(std::thread::hardware_concurrency(), 2U) - 1;  // each call reads files
        return count;
    }
    ParallelBackground() : Background(Count()) {}
};

}  // namespace Core
