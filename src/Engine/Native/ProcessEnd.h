#pragma once

#include <array>
#include <atomic>
#include <csignal>
#include <functional>

#include "Engine/Basics/Finally.h"

// The system can end the process at any time. These functions give the game a chance to save before that.

namespace Engine {

/// While this object lives, signals that would end the process (closed terminal, Ctrl+C, kill) only set a flag, so that
/// the game can be saved. SIGPIPE is ignored: the program continues if its output is no longer read.
class EndSignals {
public:
    EndSignals();
    ~EndSignals();
    EndSignals(const EndSignals&) = delete;
    EndSignals& operator=(const EndSignals&) = delete;

    /// Returns whether such a signal has arrived since the last call.
    static bool Take() { return hasArrived.exchange(false); }

private:
    static constexpr std::array Signals{SIGHUP, SIGINT, SIGTERM, SIGPIPE};
    static inline std::atomic<bool> hasArrived = false;
    std::array<struct sigaction, Signals.size()> _previousActions{};
};

/// Calls the function if the connection to the X server is lost while the handle lives. This is the last chance to
/// save, since Xlib always ends the process afterwards. Must be called after the window has been opened.
Handle WhenDisplayIsLost(std::function<void()> save);

}  // namespace Engine
