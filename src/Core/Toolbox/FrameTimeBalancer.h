#pragma once

#include <memory>
#include <optional>

#include "Core/Core.h"
#include "Engine/Loop/Clock.h"

namespace Core {

/// Distributes long work over several frames. Call `co_await balancer.Wait()` after each piece: it waits for the next
/// frame if the time limit for this one has been reached.
class FrameTimeBalancer {
public:
    explicit FrameTimeBalancer(double secondsPerFrame, bool start = true) : _limit(secondsPerFrame) {
        if (start) Start();
    }

    /// Starts to measure the time. Before this call and after `Reset`, `Wait` returns at once.
    void Start() {
        if (!*_begin) *_begin = Current<Clock>().Stopwatch();
    }
    void Reset() { _begin->reset(); }

    Task<> Wait(CancelToken token = {}) const {
        const bool isUsedUp = *_begin && Current<Clock>().Stopwatch() - **_begin > _limit;
        return isUsedUp ? NextBudget(_begin, std::move(token)) : Done();
    }

private:
    using Begin = std::shared_ptr<std::optional<double>>;

    static Task<> NextBudget(Begin begin, CancelToken token) {
        co_await NextFrame(token);
        *begin = Current<Clock>().Stopwatch();
    }

    double _limit;
    Begin _begin = std::make_shared<std::optional<double>>();
};

}  // namespace Core
