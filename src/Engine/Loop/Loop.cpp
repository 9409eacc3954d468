/*
 * Runs frames phase by phase, calling registered functions and completing the tasks that
 * coroutines await. A step first advances the clocks and the frame number, then goes through the
 * phases, and a phase completes its due waits before it calls its functions. The free functions at
 * the end answer at once where no waiting is needed, and otherwise add a wait to the current loop.
 * Both lists can grow while they are processed, so entries are marked or moved out first and
 * erased afterwards.
 */
#include "Engine/Loop/Loop.h"

#include <algorithm>

#include "Engine/Basics/Context.h"
#include "Engine/Basics/Log.h"

namespace Engine {

struct Loop::Function {
    std::function<void()> run;
    bool isReleased = false;
};

/// A wait that is completed in its phase, as soon as its frame and time are reached and its condition is true.
struct Loop::PendingWait {
    Phase phase = Phase::Tasks;
    long frame = 0;
    double time = 0;
    bool isScaled = true;
    std::function<bool()> condition;
    TaskSource<> source;
    std::unique_ptr<CancelCallback> onCancel;
};

Loop::Loop() = default;
// Waits started during a round land in the emptied member, so this ends only after a round that
// started none.
Loop::~Loop() {
    while (!_waits.empty()) {  // destroying a wait cancels it, and its waiter may start another
        const auto waits = std::move(_waits);
        _waits.clear();
    }
}

void Loop::Step(float seconds) {
    _unscaledDelta = seconds;
    _unscaledTime += seconds;
    // `DeltaTime` reads `_unscaledDelta`, which must be set before. A later change of `TimeScale`
    // in the same frame affects `DeltaTime`, but not the time added here.
    _time += DeltaTime();
    ++_frame;
    for (size_t phase = 0; phase < _functions.size(); ++phase) Run(static_cast<Phase>(phase));
}

void Loop::StepAfter(double realSeconds) {
    constexpr double MaxFrameSeconds = 0.1;
    const double frameSeconds = std::min(realSeconds, MaxFrameSeconds);
    // Of 0.25 real seconds, the frame gets 0.1 and 0.15 is added here, so `RealTime` still
    // advances by 0.25.
    _skippedTime += realSeconds - frameSeconds;
    Step(static_cast<float>(frameSeconds));
}

Handle Loop::Every(Phase phase, std::function<void()> function) {
    auto entry = std::make_shared<Function>(std::move(function));
    auto& functions = _functions[static_cast<size_t>(phase)];
    functions.push_back(entry);
    // Releasing only marks the entry, so a function can release itself or others while `Run`
    // iterates.
    return Handle([entry] { entry->isReleased = true; });
}

void Loop::Run(Phase phase) {
    RunWaits(phase);
    auto& functions = _functions[static_cast<size_t>(phase)];
    for (size_t i = 0; i < functions.size(); ++i) {  // functions may be added meanwhile
        // The copied pointer keeps the function alive during its call, even if the vector
        // reallocates.
        const auto entry = functions[i];
        if (entry->isReleased) continue;
        try {
            entry->run();
        } catch (...) { Log::Exception(std::current_exception()); }
    }
    std::erase_if(functions, [](const auto& entry) { return entry->isReleased; });
}

void Loop::RunWaits(Phase phase) {
    std::vector<std::unique_ptr<PendingWait>> completed;
    const size_t count = _waits.size();
    for (size_t i = 0; i < count; ++i) {
        PendingWait& wait = *_waits[i];
        // Ended or abandoned waits are removed in whichever phase comes next, without calling
        // their condition again.
        const bool isObsolete = wait.source.HasEnded() || wait.source.IsAbandoned();
        if (!isObsolete) {
            if (wait.phase != phase || wait.frame > _frame || wait.time > (wait.isScaled ? _time : _unscaledTime))
                continue;
            try {
                if (wait.condition && !wait.condition()) continue;
            } catch (...) { wait.source.TryFail(std::current_exception()); }
        }
        completed.push_back(std::move(_waits[i]));
    }
    std::erase(_waits, nullptr);
    // Waiters are only completed once the list is compact again, since they may add new waits to
    // it.
    for (const auto& wait : completed) wait->source.TrySet();
}

Task<> Loop::Add(PendingWait wait, CancelToken token) {
    auto entry = std::make_unique<PendingWait>(std::move(wait));
    Task<> task = entry->source.GetTask();
    if (token.CanBeCanceled()) entry->onCancel = token.OnCancel([source = entry->source] { source.TryCancel(); });
    _waits.push_back(std::move(entry));
    return task;
}

Task<> Loop::Wait(Phase phase, int frames, CancelToken token) {
    // With 0 frames, the wait ends in this frame if the phase is still to come: `EndOfFrame`
    // called in `Update` of frame 7 ends in frame 7, but called by a function of
    // `Phase::EndOfFrame` it ends in frame 8.
    return Add({.phase = phase, .frame = _frame + frames}, std::move(token));
}

Task<> Loop::Wait(double seconds, bool isScaled, CancelToken token) {
    const double now = isScaled ? _time : _unscaledTime;
    return Add({.frame = _frame + 1, .time = now + seconds, .isScaled = isScaled}, std::move(token));
}

Task<> Loop::Wait(std::function<bool()> condition, CancelToken token) {
    return Add({.frame = _frame + 1, .condition = std::move(condition)}, std::move(token));
}

namespace {

Task<> CanceledTask() {
    TaskSource<> source;
    source.TryCancel();
    return source.GetTask();
}

}  // namespace

Task<> NextFrame(CancelToken token) { return Frames(1, std::move(token)); }

Task<> Frames(int count, CancelToken token) {
    if (token.IsCanceled()) return CanceledTask();
    return count <= 0 ? Done() : Current<Loop>().Wait(Phase::Tasks, count, std::move(token));
}

Task<> EndOfFrame(CancelToken token) {
    return token.IsCanceled() ? CanceledTask() : Current<Loop>().Wait(Phase::EndOfFrame, 0, std::move(token));
}

Task<> Delay(double seconds, CancelToken token) {
    if (token.IsCanceled()) return CanceledTask();
    return seconds <= 0 ? Done() : Current<Loop>().Wait(seconds, true, std::move(token));
}

Task<> UnscaledDelay(double seconds, CancelToken token) {
    if (token.IsCanceled()) return CanceledTask();
    return seconds <= 0 ? Done() : Current<Loop>().Wait(seconds, false, std::move(token));
}

Task<> WaitUntil(std::function<bool()> condition, CancelToken token) {
    if (token.IsCanceled()) return CanceledTask();
    // This first check runs outside the task, so its exception reaches the caller directly, while
    // a later one fails the task.
    return condition() ? Done() : Current<Loop>().Wait(std::move(condition), std::move(token));
}

Task<> WaitFramesUntil(std::function<bool()> condition, CancelToken token) {
    return token.IsCanceled() ? CanceledTask() : Current<Loop>().Wait(std::move(condition), std::move(token));
}

}  // namespace Engine
