/*
 * Connects the game with the player's desktop: locale, clipboard, message boxes, and the programs
 * that open addresses and files. Most calls go to SDL, but opening starts `xdg-open` as a child
 * process and polls it from a coroutine, so the loop keeps running meanwhile. Addresses are
 * checked first, files are passed on directly.
 */
#include "Engine/Native/Native.h"

#include <SDL2/SDL.h>
#include <langinfo.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <clocale>

#include "Engine/Basics/Context.h"
#include "Engine/Basics/Log.h"
#include "Engine/Basics/Strings.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

namespace {

/// Returns the language or country of the player's preferred locale.
std::string PreferredLocale(const char* SDL_Locale::* part) {
    // SDL sorts the locales by preference, so only the first is read. The text is copied before
    // the list that owns it is freed.
    SDL_Locale* locales = SDL_GetPreferredLocales();
    const std::string text = locales && locales->*part ? locales->*part : "";
    SDL_free(locales);
    return text;
}

/// Opens an address or a file as the player's desktop does. `SDL_OpenURL` does the same, but does not say if it fails.
Task<bool> Open(std::string target) {
    std::string program = "xdg-open";
    // The arguments go to the program directly, without a shell, so quotes or `&` in the target
    // have no special meaning.
    char* const arguments[] = {program.data(), target.data(), nullptr};
    pid_t opener = 0;
    if (posix_spawnp(&opener, program.c_str(), nullptr, nullptr, arguments, environ) != 0) co_return false;
    // A program that runs for longer is the browser itself, whose exit status does not matter.
    constexpr double MaxFailureSeconds = 10;
    const double start = Current<Loop>().RealTime();
    int status = 0;
    // `WNOHANG` makes `waitpid` return 0 while the program runs, instead of blocking the game.
    // Once it has ended, the same call removes its process entry.
    co_await WaitUntil([&] { return waitpid(opener, &status, WNOHANG) != 0; });
    // An exit code of 3 after one second counts as a failure, but after 12 seconds as a success.
    co_return status == 0 || Current<Loop>().RealTime() - start > MaxFailureSeconds;
}

}  // namespace

std::string Native::Language() const { return PreferredLocale(&SDL_Locale::language); }
std::string Native::Country() const { return PreferredLocale(&SDL_Locale::country); }

std::string Native::Clipboard() const {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return _clipboard;
    char* text = SDL_GetClipboardText();
    const std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void Native::SetClipboard(const std::string& text) {
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_SetClipboardText(text.c_str());
    else
        _clipboard = text;
}

Task<int> Native::Ask(std::string title, std::string text, std::vector<std::string> buttons) {
    // Without buttons this is -1, the same answer as for a closed dialog.
    const int last = static_cast<int>(buttons.size()) - 1;
    std::vector<SDL_MessageBoxButtonData> choices;
    // The id of a button is its index, taken before it is added: 0, 1, 2. The labels point into
    // `buttons`, which must outlive the dialog.
    for (const std::string& button : buttons) choices.push_back({0, static_cast<int>(choices.size()), button.c_str()});
    if (!choices.empty()) choices.back().flags = SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT;
    SDL_Window* window = Current<Display>().Window();
    const bool isWindowVisible = window && !(SDL_GetWindowFlags(window) & SDL_WINDOW_HIDDEN);
    const SDL_MessageBoxData question{
        SDL_MESSAGEBOX_INFORMATION, window, title.c_str(), text.c_str(), last + 1, choices.data(), nullptr};
    int answer = -1;
    if (isWindowVisible && SDL_ShowMessageBox(&question, &answer) == 0) co_return answer;
    Log::Info("[Native] {}: {}", title, text);
    co_return last;
}

bool IsOpenableAddress(std::string_view address) {
    const auto begins = [&](std::string_view scheme) {
        return EqualsIgnoringCase(address.substr(0, scheme.size()), scheme);
    };
    // The bytes are compared as unsigned, so those of non-ASCII UTF-8 letters, from 128 up, count
    // as visible.
    const bool hasOnlyVisibleCharacters =
        std::ranges::all_of(address, [](unsigned char character) { return character > ' ' && character != 127; });
    return hasOnlyVisibleCharacters && (begins("https://") || begins("http://") || begins("mailto:"));
}

Task<bool> Native::OpenAddress(std::string address) {
    if (IsOpenableAddress(address)) return Open(std::move(address));
    Log::Warning("[Native] Not a web or mail address, so it is not opened: {}", address);
    return Done(false);
}

Task<bool> Native::OpenFile(std::filesystem::path file) { return Open(file); }

void EnsureUtf8Locale() {
    // `nl_langinfo` describes the locale that is set at the moment, so the encoding must be read
    // before the next line returns to "C".
    const bool isUtf8 = std::setlocale(LC_CTYPE, "") && std::string_view(nl_langinfo(CODESET)) == "UTF-8";
    std::setlocale(LC_CTYPE, "C");
    if (!isUtf8) SDL_setenv("LC_ALL", "C.UTF-8", 1);
}

}  // namespace Engine
