#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "Engine/Basics/Geometry.h"
#include "Engine/Basics/Signal.h"
#include "Engine/Basics/Task.h"

namespace Engine {

/// What the system says to the program.
enum class Notification { Pause, Resume, Focus, Unfocus, Quit, LowMemory };

/// How the program was asked to run. While it runs, `Current<LaunchOptions>()` tells it to everybody.
struct LaunchOptions {
    bool isHeadless = false;
    double seconds = 0;                 ///< of game time, then it ends; 0 runs until somebody quits
    std::string shot;                   ///< a PNG file for the last frame
    std::string scene;                  ///< the address of a template to look at in place of the game
    Vector2 size;                       ///< of the screen in pixels; by default 1080 x 1920, or what fits the desktop
    std::vector<std::string> switches;  ///< "level=24": what upper floors understand

    /// Throws `std::invalid_argument` with a sentence for the player.
    static LaunchOptions Parse(std::span<const char* const> arguments);
};

/// Runs the loop, in a window or without one, and passes on what the system says.
class Application {
public:
    /// Opens the screen, calls `start`, and runs frames until the time is over or somebody quits. True when all of it
    /// shall begin again, in a fresh context.
    bool Run(const LaunchOptions& options, const std::string& title, const std::function<void()>& start);

    /// The process ends only when everybody has returned from `Quit`.
    Signal<Notification> OnNotification;

    /// Whoever ends the game or changes its state asks first, so that nothing is lost without the player's yes.
    std::function<Task<bool>()> MayLeave = [] { return Done(true); };

    /// As the player closes the window. Who does it twice means it.
    Task<> Close();

    /// Ends the loop after this frame.
    void Quit() { _isQuitting = true; }
    bool IsQuitting() const { return _isQuitting; }
    void Restart() { _isQuitting = _isRestarting = true; }

    /// A resume or a regained focus is only sent after a pause or a lost one.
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
