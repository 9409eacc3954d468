#pragma once

#include <memory>

#include "Core/Core.h"
#include "Engine/Loop/Clock.h"

namespace Core {

/// Spreads long work over frames: `co_await balancer.Wait()` after each piece waits for the next frame when the time
/// for this one is used up.
class FrameTimeBalancer {
public:
    explicit FrameTimeBalancer(double secondsPerFrame) : _limit(secondsPerFrame) {}

    Task<> Wait(CancelToken token = {}) const {
        return Current<Clock>().Stopwatch() - *_start > _limit ? NextBudget(_start, std::move(token)) : Done();
    }

private:
    static Task<> NextBudget(std::shared_ptr<double> start, CancelToken token) {
        co_await NextFrame(token);
        *start = Current<Clock>().Stopwatch();
    }

    double _limit;
    std::shared_ptr<double> _start = std::make_shared<double>(Current<Clock>().Stopwatch());
};

}  // namespace Core
