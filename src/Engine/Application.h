#pragma once

#include <functional>
#include <string>

#include "Engine/Basics/Signal.h"
#include "Engine/Basics/Task.h"
#include "Engine/LaunchOptions.h"

namespace Engine {

/// What `Application::OnNotification` reports about the window and the process.
enum class Notification { Pause, Resume, Focus, Unfocus, Quit, LowMemory };

/// Runs the main loop, with or without a window, and forwards notifications of the operating system.
class Application {
public:
    /// Opens the display, calls `start`, and runs frames until the time limit is reached or the program quits. Returns
    /// whether the program should be started again, in a new context.
    bool Run(const LaunchOptions& options, const std::string& title, const std::function<void()>& start);

    /// Raised with every notification. The process ends only after all listeners have returned from `Quit`.
    Signal<Notification> OnNotification;

    /// Returns whether the player may leave the current screen. Code that quits the game or changes its state awaits
    /// this first, so that no unsaved work is lost without the player's consent.
    std::function<Task<bool>()> MayLeave = [] { return Done(true); };

    /// Asks `MayLeave` and quits if it allows that, for example when the player closes the window. A second call while
    /// the first one is still waiting quits at once.
    Task<> Close();

    /// Ends the loop after the current frame.
    void Quit() { _isQuitting = true; }
    bool IsQuitting() const { return _isQuitting; }
    void Restart() { _isQuitting = _isRestarting = true; }

    /// Raises `OnNotification`, unless nothing has changed: a second `Pause` or a `Focus` without an `Unfocus` is
    /// ignored.
    void Notify(Notification notification);

private:
    void RunFrames(const LaunchOptions& options);
    void HandleEvents();

    bool _isPaused = false;
    bool _hasFocus = true;
    bool _isClosing = false;
    bool _isQuitting = false;
    bool _isRestarting = false;
};

}  // namespace Engine
