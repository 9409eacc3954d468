#include "Engine/Native/Native.h"

#include <SDL2/SDL.h>

#include <algorithm>

#include "Engine/Context.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Log.h"
#include "Engine/Text/Strings.h"

namespace Engine {

std::string Native::Clipboard() const {
    char* text = SDL_WasInit(SDL_INIT_VIDEO) ? SDL_GetClipboardText() : nullptr;
    const std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void Native::SetClipboard(const std::string& text) {
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

Task<int> Native::Ask(std::string title, std::string text, std::vector<std::string> buttons) {
    SDL_Window* window = Current<Display>().Window();
    const bool isSeen = window && !(SDL_GetWindowFlags(window) & SDL_WINDOW_HIDDEN);
    if (!isSeen || buttons.empty()) {
        Log::Info("[Native] " + title + ": " + text);
        co_return 0;
    }
    std::vector<SDL_MessageBoxButtonData> choices;
    for (int i = 0; i < static_cast<int>(buttons.size()); ++i) choices.push_back({i == 0 ? SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT : 0u, i, buttons[static_cast<size_t>(i)].c_str()});
    const SDL_MessageBoxData question{SDL_MESSAGEBOX_INFORMATION, window, title.c_str(), text.c_str(), static_cast<int>(choices.size()), choices.data(), nullptr};
    int answer = 0;
    SDL_ShowMessageBox(&question, &answer);
    co_return std::max(answer, 0);
}

bool IsOpenableAddress(std::string_view address) {
    const auto begins = [&](std::string_view scheme) { return EqualsIgnoringCase(address.substr(0, scheme.size()), scheme); };
    const bool isPlain = std::ranges::all_of(address, [](unsigned char letter) { return letter > ' ' && letter != 127; });
    return isPlain && (begins("https://") || begins("http://") || begins("mailto:"));
}

bool Native::OpenAddress(const std::string& address) {
    if (!IsOpenableAddress(address)) {
        Log::Warning("[Native] Not opened: " + address);
        return false;
    }
    return SDL_OpenURL(address.c_str()) == 0;
}

void Native::Vibrate(float) {}

}  // namespace Engine
