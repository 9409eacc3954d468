#include "Engine/Native/ProcessEnd.h"

#include <SDL2/SDL.h>

#include <cstdlib>
#include <string_view>
#include <utility>

namespace Engine {

EndSignals::EndSignals() {
    struct sigaction note{};
    note.sa_handler = [](int number) {
        if (number != SIGPIPE) isWanted = true;
    };
    note.sa_flags = SA_RESTART;
    for (size_t i = 0; i < Numbers.size(); ++i) sigaction(Numbers[i], &note, &_before[i]);
}

EndSignals::~EndSignals() {
    for (size_t i = 0; i < Numbers.size(); ++i) sigaction(Numbers[i], &_before[i], nullptr);
}

Handle WhenDisplayIsLost(std::function<void()> save) {
    using Handler = int (*)(void* display);
    static std::function<void()> saveNow;
    const char* driver = SDL_GetCurrentVideoDriver();
    if (!driver || std::string_view(driver) != "x11") return {};  // other drivers send an event
    saveNow = std::move(save);
    void* library = SDL_LoadObject("libX11.so.6");
    const auto set = reinterpret_cast<Handler (*)(Handler)>(SDL_LoadFunction(library, "XSetIOErrorHandler"));
    const Handler end = [](void*) -> int {
        if (const auto last = std::exchange(saveNow, nullptr)) last();
        std::_Exit(EXIT_FAILURE);
    };
    if (set) set(end);
    return Handle([] { saveNow = nullptr; });
}

}  // namespace Engine
