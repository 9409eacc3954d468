/*
 * Lets the game save when the process is about to end, by a signal or by the loss of the X server.
 * Signals only raise a flag that the game polls, whereas the X handler saves at once and exits.
 */
#include "Engine/Native/ProcessEnd.h"

#include <SDL2/SDL.h>

#include <cstdlib>
#include <string_view>
#include <utility>

namespace Engine {

EndSignals::EndSignals() {
    struct sigaction action{};
    action.sa_handler = [](int signal) {
        // A signal can interrupt any code, even an allocation, so the handler does no more than
        // set an atomic flag.
        if (signal != SIGPIPE) hasArrived = true;
    };
    action.sa_flags = SA_RESTART;
    for (size_t i = 0; i < Signals.size(); ++i) sigaction(Signals[i], &action, &_previousActions[i]);
}

EndSignals::~EndSignals() {
    for (size_t i = 0; i < Signals.size(); ++i) sigaction(Signals[i], &_previousActions[i], nullptr);
}

Handle WhenDisplayIsLost(std::function<void()> save) {
    using Handler = int (*)(void* display);
    static std::function<void()> onLost;
    const char* driver = SDL_GetCurrentVideoDriver();
    if (!driver || std::string_view(driver) != "x11") return {};  // other drivers send an event
    onLost = std::move(save);
    void* library = SDL_LoadObject("libX11.so.6");
    const auto setErrorHandler =
        reinterpret_cast<Handler (*)(Handler)>(SDL_LoadFunction(library, "XSetIOErrorHandler"));
    const Handler saveAndExit = [](void*) -> int {
        // The function is taken out before the call, so it cannot run twice.
        if (const auto save = std::exchange(onLost, nullptr)) save();
        std::_Exit(EXIT_FAILURE);
    };
    if (setErrorHandler) setErrorHandler(saveAndExit);
    return Handle([] { onLost = nullptr; });
}

}  // namespace Engine
