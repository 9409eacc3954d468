#pragma once

#include <array>
#include <functional>
#include <memory>
#include <vector>

#include "Engine/Basics/Finally.h"
#include "Engine/Basics/Task.h"

namespace Engine {

/// The phases of a frame, in order.
enum class Phase {
    Input,   ///< handles what the player did since the last frame
    Start,   ///< `OnStart` of new components
    Update,  ///< `OnUpdate` of components, `Tick` of container objects
    Tasks,   ///< resumes coroutines that wait for a frame, a time or a condition
    Tweens,
    Animators,     ///< also raise the events of their clips
    LateUpdate,    ///< `OnLateUpdate` of components, `LateTick` of container objects
    Layout,        ///< canvases and layout groups
    BeforeRender,  ///< `OnRectChanged` of components; last chance to change what is drawn
    Render,
    EndOfFrame,  ///< resumes coroutines that wait for `EndOfFrame`
    Destroy,     ///< frees what was destroyed in this frame
    Count
};

/// The main loop and its time. `Step` runs one frame and advances the time by the given seconds. With a window, the
/// time follows real time; tests and simulations choose it freely.
class Loop {
public:
    Loop();
    ~Loop();
    Loop(const Loop&) = delete;
    Loop& operator=(const Loop&) = delete;

    void Step(float seconds);

    /// Runs one frame after the given number of real seconds. After a pause or a slow load, the frame is limited to a
    /// tenth of a second, so that nothing jumps. Only `RealTime` advances by the full time.
    void StepAfter(double realSeconds);

    /// Calls a function in every frame until the handle is released. Functions of the same phase run in the order in
    /// which they were added.
    Handle Every(Phase phase, std::function<void()> function);

    float DeltaTime() const { return _unscaledDelta * TimeScale; }
    float UnscaledDeltaTime() const { return _unscaledDelta; }
    double Time() const { return _time; }  ///< in scaled seconds since the start
    double UnscaledTime() const { return _unscaledTime; }
    double RealTime() const { return _unscaledTime + _skippedTime; }  ///< for durations that are saved or reported
    long FrameCount() const { return _frame; }

    float TimeScale = 1;  ///< speed of scaled time; 0 stops it

    // ---- Waits; use the functions below instead, like `co_await Delay(0.5f)` ----

    Task<> Wait(Phase phase, int frames, CancelToken token);
    Task<> Wait(double seconds, bool isScaled, CancelToken token);
    Task<> Wait(std::function<bool()> condition, CancelToken token);

private:
    struct Function;
    struct PendingWait;
    void Run(Phase phase);
    void RunWaits(Phase phase);
    Task<> Add(PendingWait wait, CancelToken token);

    std::array<std::vector<std::shared_ptr<Function>>, static_cast<size_t>(Phase::Count)> _functions;
    std::vector<std::unique_ptr<PendingWait>> _waits;
    float _unscaledDelta = 0;
    double _time = 0;
    double _unscaledTime = 0;
    double _skippedTime = 0;
    long _frame = 0;
};

// The following waits are cancelled by their token, and when the component whose coroutine waits is destroyed.

/// Waits until `Phase::Tasks` of the next frame.
Task<> NextFrame(CancelToken token = {});
Task<> Frames(int count, CancelToken token = {});

/// Waits until the current frame has been drawn.
Task<> EndOfFrame(CancelToken token = {});

/// Waits for a number of scaled seconds. Does not suspend if it is 0 or less.
Task<> Delay(double seconds, CancelToken token = {});

/// Waits for a number of seconds, regardless of the time scale.
Task<> UnscaledDelay(double seconds, CancelToken token = {});

/// Waits until the condition is true. Checks it at once, without suspending if it is true, and then once per frame.
Task<> WaitUntil(std::function<bool()> condition, CancelToken token = {});

/// The same as `WaitUntil`, but checks the condition for the first time in the next frame.
Task<> WaitFramesUntil(std::function<bool()> condition, CancelToken token = {});

}  // namespace Engine
