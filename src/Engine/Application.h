#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "Engine/Basics/Geometry.h"
#include "Engine/Basics/Signal.h"
#include "Engine/Basics/Task.h"

namespace Engine {

/// What `Application::OnNotification` reports about the window and the process.
enum class Notification { Pause, Resume, Focus, Unfocus, Quit, LowMemory };

/// The command-line options. While the program runs, `Current<LaunchOptions>()` returns them.
struct LaunchOptions {
    bool isHeadless = false;
    double seconds = 0;                 ///< time limit, measured by `Loop::UnscaledTime`; 0 for none
    std::string shot;                   ///< path of a PNG file to save the last frame to
    std::string scene;                  ///< address of a template to show instead of the game
    Vector2 size;                       ///< in pixels, by default 1080 x 1920; a window shrinks to fit the desktop
    std::vector<std::string> switches;  ///< arguments like "level=24", for the layers above the engine

    /// Parses the command line. Throws `std::invalid_argument` with a message for the player.
    static LaunchOptions Parse(std::span<const char* const> arguments);
};

/// Runs the main loop, with or without a window, and forwards notifications of the operating system.
class Application {
public:
    /// Opens the display, calls `start`, and runs frames until the time limit is reached or the program quits. Returns
    /// whether the program should be started again, in a new context.
    bool Run(const LaunchOptions& options, const std::string& title, const std::function<void()>& start);

    /// Raised with every notification. The process ends only after all listeners have returned from `Quit`.
    Signal<Notification> OnNotification;

    /// Returns whether the current screen may be left. Code that quits the game or changes its state awaits this first,
    /// so that no unsaved work is lost without the player's consent.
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
    void HandleEvents();

    bool _isPaused = false;
    bool _hasFocus = true;
    bool _isClosing = false;
    bool _isQuitting = false;
    bool _isRestarting = false;
};

}  // namespace Engine
