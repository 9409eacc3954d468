/*
 * Names the application's life cycle events as compile-time constants for code that sends or
 * awaits them. Each value repeats the class name before its own, so a type such as
 * "ApplicationEventSignal.PAUSE" stays distinct from another class's "PAUSE" on a shared bus. The
 * views point to string literals, so they stay valid for the whole run.
 */
#pragma once

#include <string_view>

namespace Core {

/// The types of the events that report the application's life cycle on the event bus.
class ApplicationEventSignal {
public:
    static constexpr std::string_view INITIAL = "ApplicationEventSignal.INITIAL";
    static constexpr std::string_view STARTUP = "ApplicationEventSignal.STARTUP";
    static constexpr std::string_view SETUPED = "ApplicationEventSignal.SETUPED";
    static constexpr std::string_view STARTED = "ApplicationEventSignal.STARTED";
    static constexpr std::string_view PAUSE = "ApplicationEventSignal.PAUSE";
    static constexpr std::string_view RESUME = "ApplicationEventSignal.RESUME";
    static constexpr std::string_view FOCUS = "ApplicationEventSignal.FOCUS";
    static constexpr std::string_view UNFOCUS = "ApplicationEventSignal.UNFOCUS";
    static constexpr std::string_view CLEANUP = "ApplicationEventSignal.CLEANUP";
    static constexpr std::string_view RESTART = "ApplicationEventSignal.RESTART";
    static constexpr std::string_view QUIT = "ApplicationEventSignal.QUIT";
};

}  // namespace Core
