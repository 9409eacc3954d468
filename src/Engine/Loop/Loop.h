#pragma once

#include <array>
#include <functional>
#include <list>
#include <memory>
#include <vector>

#include "Engine/Basics/Finally.h"
#include "Engine/Basics/Task.h"

namespace Engine {

/// The parts of a frame, in their order.
enum class Phase {
    Input,   ///< what the player did since the last frame
    Start,   ///< components that live their first frame
    Update,  ///< components and containers
    Tasks,   ///< delays, polls and frame waits
    Tweens,
    Animators,     ///< raise the events of their clips
    LateUpdate,    ///< components and containers
    Layout,        ///< canvases and layout groups
    BeforeRender,  ///< new sizes are announced; the last chance to change what is drawn
    Render,
    EndOfFrame,  ///< waits for it
    Destroy,     ///< what was destroyed in this frame goes now
    Count
};

/// Time and order: `Step` runs one frame. The window calls it with real seconds; tests and simulations with their own.
class Loop {
public:
    Loop();
    ~Loop();
    Loop(const Loop&) = delete;
    Loop& operator=(const Loop&) = delete;

    void Step(float seconds);

    /// A frame after so many real seconds. After a pause or a slow load they are many, and yet nothing may jump: only
    /// `RealTime` counts them all.
    void StepAfter(double realSeconds);

    /// Runs a function in every frame while the handle lives. Within a phase, the order is that of joining.
    Handle Every(Phase phase, std::function<void()> function);

    float DeltaTime() const { return _unscaledDelta * TimeScale; }
    float UnscaledDeltaTime() const { return _unscaledDelta; }
    double Time() const { return _time; }  ///< scaled seconds since the start
    double UnscaledTime() const { return _unscaledTime; }
    double RealTime() const { return _unscaledTime + _skippedTime; }  ///< for what is saved or counted
    long FrameCount() const { return _frame; }

    float TimeScale = 1;  ///< 0 stops scaled time

    // ---- Waits; write `co_await Delay(0.5f)` and not these ----

    Task<> Wait(Phase phase, int frames, CancelToken token);
    Task<> Wait(double seconds, bool isScaled, CancelToken token);
    Task<> Wait(std::function<bool()> condition, CancelToken token);

private:
    struct Function;
    struct Pending;
    void Run(Phase phase);
    void RunWaits(Phase phase);
    Task<> Add(Pending wait, CancelToken token);

    std::array<std::vector<std::shared_ptr<Function>>, static_cast<size_t>(Phase::Count)> _functions;
    std::vector<std::unique_ptr<Pending>> _waits;
    float _unscaledDelta = 0;
    double _time = 0;
    double _unscaledTime = 0;
    double _skippedTime = 0;
    long _frame = 0;
};

// A token ends a wait, cancelled. So does the destruction of the component whose coroutine waits.

/// Until the next frame's turn of tasks.
Task<> NextFrame(CancelToken token = {});
Task<> Frames(int count, CancelToken token = {});

/// Until this frame has been drawn.
Task<> EndOfFrame(CancelToken token = {});

/// Game seconds; 0 or less ends at once.
Task<> Delay(double seconds, CancelToken token = {});

/// Real seconds, whatever the time scale.
Task<> UnscaledDelay(double seconds, CancelToken token = {});

/// Asks at once, and does not suspend when the answer is yes; then once in every frame.
Task<> WaitUntil(std::function<bool()> condition, CancelToken token = {});

/// The same, but asks for the first time in the next frame.
Task<> WaitFramesUntil(std::function<bool()> condition, CancelToken token = {});

}  // namespace Engine
