#pragma once

#include <string_view>

namespace Core {

/// The life of the application, as everybody hears it on the bus.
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
