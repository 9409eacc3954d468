/*
 * Runs the program from opening the display to the final notification. `Run` sets up options,
 * display, device facts and sound before it calls `start`, and then hands control to `RunFrames`.
 * Window events become notifications in `HandleEvents`; `Notify` updates the flags for pause,
 * focus and quitting before it calls the listeners, and the frame loop ends once it sees the
 * quitting flag. Headless runs use the same loop with fixed time steps and without events.
 */
#include "Engine/Application.h"

#include <SDL2/SDL.h>
#include <malloc.h>

#include <ctime>

#include "Engine/Basics/Context.h"
#include "Engine/Basics/Finally.h"
#include "Engine/Device/Device.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Graphics/Renderer.h"
#include "Engine/Input/WindowInput.h"
#include "Engine/Loop/Clock.h"
#include "Engine/Loop/Loop.h"
#include "Engine/Native/Native.h"
#include "Engine/Native/ProcessEnd.h"
#include "Engine/Sound/Sound.h"

namespace Engine {

namespace {

void OpenDisplay(const LaunchOptions& options, Vector2 size, const std::string& title) {
    using Kind = Display::Kind;
    const Kind headlessKind = options.shot.empty() ? Kind::Nothing : Kind::Picture;
    const auto display = std::make_shared<Display>(options.isHeadless ? headlessKind : Kind::Window, size, title);
    display->IsHidden = options.isHeadless;  // without a window, only the last frame is drawn
    Context::Get().Set(display);
    Current<Renderer>();
}

void ReadDeviceFacts() {
    DeviceFacts& device = Current<DeviceFacts>();
    device.system = SystemName();
    device.memory = SDL_GetSystemRAM();
    // If the system reports no language, the existing value stays.
    if (const std::string language = Current<Native>().Language(); !language.empty()) device.language = language;
    device.country = Current<Native>().Country();
}

/// Sleeps for the rest of the frame if the driver did not wait for the screen's refresh. Frames that the screen cannot
/// show would only keep a processor core busy.
void WaitForScreen(double frameSeconds) {
    const int frequency = Current<Display>().Facts().frequency;
    // Slightly less than one refresh, so that the sleep does not miss the next one. At 60 Hz this
    // is about 15.8 ms, so a frame of 5 ms sleeps for 10 ms, as the fraction is cut off. An
    // unknown frequency counts as 60.
    const double minSeconds = 0.95 / (frequency > 0 ? frequency : 60);
    if (frameSeconds < minSeconds) SDL_Delay(static_cast<Uint32>((minSeconds - frameSeconds) * 1000));
}

}  // namespace

bool Application::Run(const LaunchOptions& options, const std::string& title, const std::function<void()>& start) {
    mallopt(M_MMAP_THRESHOLD, 4'000'000);  // memory of large pictures returns to the system when it is freed
    Context::Get().Set(std::make_shared<LaunchOptions>(options));
    if (!options.isHeadless) EnsureUtf8Locale();
    const Vector2 size = options.isHeadless ? options.size : Display::FitDesktop(options.size);
    const EndSignals endSignals;  // takes precedence over the signal handlers of SDL
    OpenDisplay(options, size, title);
    const Handle lossHandler = WhenDisplayIsLost([this] { Notify(Notification::Quit); });
    ReadDeviceFacts();
    if (!options.isHeadless) Current<Sounds>().OpenDevice();
    // Hiding the display also slows the loop, because `RunFrames` then waits for events.
    const Handle pauseListener = OnNotification.Listen([](Notification notification) {
        if (notification == Notification::Pause || notification == Notification::Resume)
            Current<Sounds>().IsPaused = Current<Display>().IsHidden = notification == Notification::Pause;
    });
    start();

    RunFrames(options);

    if (!options.shot.empty()) {
        Current<Display>().IsHidden = false;
        // A step of zero seconds draws the picture without advancing the game.
        Current<Loop>().Step(0);
    }
    Notify(Notification::Quit);  // listeners save the game, so this comes before the screenshot, which may fail
    if (!options.shot.empty()) Current<Display>().Save(options.shot);
    return _isRestarting;
}

void Application::RunFrames(const LaunchOptions& options) {
    constexpr float HeadlessFrameSeconds = 1.0f / 60;
    constexpr int MaxHiddenFrameMilliseconds = 50;  // an event ends the wait earlier
    Loop& loop = Current<Loop>();
    const Clock& clock = Current<Clock>();
    double lastFrameTime = clock.Stopwatch();
    // Zero seconds means no time limit.
    while (!_isQuitting && !EndSignals::Take() && (options.seconds == 0 || loop.UnscaledTime() < options.seconds)) {
        if (options.isHeadless) {
            // Does not wait for real time: 10 seconds of game time are 600 steps, run as fast as
            // possible.
            loop.Step(HeadlessFrameSeconds);
            continue;
        }
        // With a null pointer, SDL leaves the event in the queue, where `HandleEvents` finds it.
        if (Current<Display>().IsHidden) SDL_WaitEventTimeout(nullptr, MaxHiddenFrameMilliseconds);
        HandleEvents();
        UpdateKeyboard();
        const double now = clock.Stopwatch();
        // Measures from the start of one frame to the start of the next, so waiting and sleeping
        // are included.
        loop.StepAfter(now - std::exchange(lastFrameTime, now));
        WaitForScreen(clock.Stopwatch() - now);
    }
}

void Application::HandleEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        if (HandleInput(event)) continue;
        switch (event.type) {
            // The answer may take several frames, so the loop does not wait for it.
            case SDL_QUIT: Close().Forget(); break;
            case SDL_APP_LOWMEMORY: Notify(Notification::LowMemory); break;
            case SDL_WINDOWEVENT:  // `Display::Refresh` reads the window's size in every frame
                switch (event.window.event) {
                    case SDL_WINDOWEVENT_MINIMIZED: Notify(Notification::Pause); break;
                    case SDL_WINDOWEVENT_RESTORED: Notify(Notification::Resume); break;
                    case SDL_WINDOWEVENT_FOCUS_GAINED: Notify(Notification::Focus); break;
                    case SDL_WINDOWEVENT_FOCUS_LOST: Notify(Notification::Unfocus); break;
                }
                break;
        }
    }
}

void Application::Notify(Notification notification) {
    switch (notification) {
        case Notification::Pause:
        case Notification::Resume:
            // Drops repeats, so listeners hear only real changes: a second `Pause` while paused
            // ends here.
            if (_isPaused == (notification == Notification::Pause)) return;
            _isPaused = !_isPaused;
            break;
        case Notification::Focus:
        case Notification::Unfocus:
            if (_hasFocus == (notification == Notification::Focus)) return;
            _hasFocus = !_hasFocus;
            tzset();  // the time zone may have changed meanwhile
            break;
        // Repeats are not dropped here: after the display is lost, `Run` notifies once more at its
        // end.
        case Notification::Quit: _isQuitting = true; break;
        case Notification::LowMemory: break;
    }
    OnNotification(notification);
}

Task<> Application::Close() {
    // A second request while the first still waits for `MayLeave` quits without asking.
    if (std::exchange(_isClosing, true)) {
        Quit();
        co_return;
    }
    // Resets the flag however the coroutine ends, so that after a refusal the next request asks
    // again.
    const Finally end([this] { _isClosing = false; });
    if (co_await MayLeave()) Quit();
}

}  // namespace Engine
