#include "Engine/Application.h"

#include <SDL2/SDL.h>
#include <langinfo.h>
#include <malloc.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <clocale>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <fstream>
#include <stdexcept>

#include "Engine/Basics/Context.h"
#include "Engine/Basics/Finally.h"
#include "Engine/Device/Device.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Graphics/Renderer.h"
#include "Engine/Input/Input.h"
#include "Engine/Loop/Clock.h"
#include "Engine/Loop/Loop.h"
#include "Engine/Native/Native.h"
#include "Engine/Sound/Sound.h"

namespace Engine {

namespace {

constexpr Vector2 FullSize{1080, 1920};
constexpr float FrameTime = 1.0f / 60;

Input::Key ToKey(SDL_Keysym pressed) {
    using Key = Input::Key;
    switch (pressed.sym) {
        case SDLK_AC_BACK:
        case SDLK_ESCAPE: return Key::Back;
        case SDLK_RETURN:
        case SDLK_KP_ENTER: return Key::Enter;
        case SDLK_BACKSPACE: return Key::Backspace;
        case SDLK_DELETE: return Key::Delete;
        case SDLK_LEFT: return Key::Left;
        case SDLK_RIGHT: return Key::Right;
        case SDLK_UP: return Key::Up;
        case SDLK_DOWN: return Key::Down;
        case SDLK_HOME: return Key::Home;
        case SDLK_END: return Key::End;
        case SDLK_TAB: return Key::Tab;
        case SDLK_SPACE: return Key::Space;
        case SDLK_LCTRL:
        case SDLK_RCTRL: return Key::Control;
        case SDLK_LSHIFT:
        case SDLK_RSHIFT: return Key::Shift;
        case SDLK_v: return pressed.mod & (KMOD_CTRL | KMOD_GUI) ? Key::Paste : Key::Other;
        case SDLK_a: return Key::A;
        case SDLK_l: return Key::L;
        case SDLK_n: return Key::N;
        case SDLK_p: return Key::P;
        case SDLK_q: return Key::Q;
        case SDLK_s: return Key::S;
        case SDLK_z: return Key::Z;
        default: return Key::Other;
    }
}

/// Passes mouse, touch and keyboard events on to `Input`. Returns false for all other events.
bool HandleInput(const SDL_Event& event) {
    using Key = Input::Key;
    Input& input = Current<Input>();
    const Display& display = Current<Display>();
    const auto mouse = [&](int x, int y) {
        return display.FromWindow(Vector2{static_cast<float>(x), static_cast<float>(y)} * display.Density());
    };
    const auto finger = [&] {
        return display.FromWindow(Vector2{event.tfinger.x, event.tfinger.y} * display.WholeSize());
    };
    const auto fingerNumber = [&] { return static_cast<int>(event.tfinger.fingerId); };
    switch (event.type) {
        case SDL_MOUSEBUTTONDOWN:
            if (event.button.button == SDL_BUTTON_RIGHT) input.PressKey(Key::RightButton);
            if (event.button.which != SDL_TOUCH_MOUSEID && event.button.button == SDL_BUTTON_LEFT)
                input.Press(mouse(event.button.x, event.button.y), Input::Mouse);
            return true;
        case SDL_MOUSEMOTION:
            if (event.motion.which != SDL_TOUCH_MOUSEID)
                input.Move(mouse(event.motion.x, event.motion.y), Input::Mouse);
            return true;
        case SDL_MOUSEBUTTONUP:
            if (event.button.button == SDL_BUTTON_RIGHT) input.ReleaseKey(Key::RightButton);
            if (event.button.which != SDL_TOUCH_MOUSEID && event.button.button == SDL_BUTTON_LEFT)
                input.Lift(mouse(event.button.x, event.button.y), Input::Mouse);
            return true;
        case SDL_MOUSEWHEEL:
            input.Scroll(mouse(event.wheel.mouseX, event.wheel.mouseY), {event.wheel.preciseX, event.wheel.preciseY});
            return true;
        case SDL_FINGERDOWN: input.Press(finger(), fingerNumber()); return true;
        case SDL_FINGERMOTION: input.Move(finger(), fingerNumber()); return true;
        case SDL_FINGERUP: input.Lift(finger(), fingerNumber()); return true;
        case SDL_KEYDOWN: input.PressKey(ToKey(event.key.keysym)); return true;
        case SDL_KEYUP: input.ReleaseKey(ToKey(event.key.keysym)); return true;
        case SDL_TEXTINPUT: input.Type(event.text.text); return true;
        default: return false;
    }
}

/// Shows the on-screen keyboard while a text field is being edited, and hides it afterwards.
void ShowKeyboard() {
    const auto place = Current<Input>().KeyboardArea();
    if (place.has_value() == (SDL_IsTextInputActive() == SDL_TRUE)) return;
    if (!place) return SDL_StopTextInput();
    const Display& display = Current<Display>();
    const auto units = [&](float pixels) { return static_cast<int>(pixels / display.Density()); };
    const Vector2 corner = display.ToWindow({place->min.x, place->Max().y});
    const SDL_Rect area{units(corner.x), units(corner.y), units(place->size.x), units(place->size.y)};
    SDL_SetTextInputRect(&area);
    SDL_StartTextInput();
}

/// Longest pause between two frames while the window is hidden.
constexpr int SleepMilliseconds = 50;

/// Sleeps for the rest of the frame if the driver did not wait for the screen's refresh. Frames that the screen cannot
/// show would only keep a processor core busy.
void WaitForScreen(double frameSeconds) {
    const int frequency = Current<Display>().Facts().frequency;
    const double wanted = 0.95 / (frequency > 0 ? frequency : 60);
    if (frameSeconds < wanted) SDL_Delay(static_cast<Uint32>((wanted - frameSeconds) * 1000));
}

/// Returns the size, scaled down if the desktop has no room for it.
Vector2 FitDesktop(Vector2 size) {
    SDL_Rect room;
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0 || SDL_GetDisplayUsableBounds(0, &room) != 0) return size;
    const float borders = 40;
    return size *
           std::min({1.0f, (static_cast<float>(room.h) - borders) / size.y, static_cast<float>(room.w) / size.x});
}

/// Sets LC_ALL to C.UTF-8 if the player's locale is not installed or not UTF-8. System dialogs would otherwise cut
/// texts off at the first non-ASCII letter. Must run before other threads start, since they may read the environment.
void EnsureUtf8Locale() {
    const bool isKnown = std::setlocale(LC_CTYPE, "") && std::string_view(nl_langinfo(CODESET)) == "UTF-8";
    std::setlocale(LC_CTYPE, "C");
    if (!isKnown) SDL_setenv("LC_ALL", "C.UTF-8", 1);
}

/// Throws if SDL found no display and fell back to an invisible one, unless SDL_VIDEODRIVER asks for that. The game
/// would otherwise run unseen and never end.
void CheckForDisplay() {
    const char* driver = SDL_GetCurrentVideoDriver();
    const bool isWanted = SDL_getenv("SDL_VIDEODRIVER") != nullptr;
    if (!isWanted && (!driver || std::string_view(driver) == "offscreen" || std::string_view(driver) == "dummy"))
        throw std::runtime_error("no display found; use --headless to play without one");
}

/// While this object lives, signals that would end the process (closed terminal, Ctrl+C, kill) only set a flag, so that
/// the game can be saved. SIGPIPE is ignored: the program continues if its output is no longer read.
class EndSignals {
public:
    EndSignals() {
        struct sigaction note{};
        note.sa_handler = [](int number) {
            if (number != SIGPIPE) isWanted = true;
        };
        note.sa_flags = SA_RESTART;
        for (size_t i = 0; i < Numbers.size(); ++i) sigaction(Numbers[i], &note, &_before[i]);
    }
    ~EndSignals() {
        for (size_t i = 0; i < Numbers.size(); ++i) sigaction(Numbers[i], &_before[i], nullptr);
    }
    EndSignals(const EndSignals&) = delete;
    EndSignals& operator=(const EndSignals&) = delete;

    /// Returns whether such a signal has arrived since the last call.
    static bool Take() { return isWanted.exchange(false); }

private:
    static constexpr std::array Numbers{SIGHUP, SIGINT, SIGTERM, SIGPIPE};
    static inline std::atomic<bool> isWanted = false;
    std::array<struct sigaction, Numbers.size()> _before{};
};

/// Calls the function when the connection to the X server is lost. It is the last chance to save, since Xlib always
/// ends the process afterwards.
void WhenDisplayIsLost(std::function<void()> save) {
    using Handler = int (*)(void* display);
    static std::function<void()> saveNow;
    saveNow = std::move(save);
    const char* driver = SDL_GetCurrentVideoDriver();
    if (!driver || std::string_view(driver) != "x11") return;  // other drivers send an event
    void* library = SDL_LoadObject("libX11.so.6");
    const auto set = reinterpret_cast<Handler (*)(Handler)>(SDL_LoadFunction(library, "XSetIOErrorHandler"));
    const Handler end = [](void*) -> int {
        if (const auto last = std::exchange(saveNow, nullptr)) last();
        std::_Exit(EXIT_FAILURE);
    };
    if (set) set(end);
}

}  // namespace

LaunchOptions LaunchOptions::Parse(std::span<const char* const> arguments) {
    LaunchOptions options;
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string name = arguments[i];
        if (name == "--headless") {
            options.isHeadless = true;
            continue;
        }
        if (!name.starts_with('-') && name.find('=') != std::string::npos) {
            options.switches.push_back(name);
            continue;
        }
        if (i + 1 == arguments.size()) throw std::invalid_argument(name + ": unknown option or missing value");
        const std::string value = arguments[++i];
        int width = 0, height = 0;
        char end = 0;
        if (name == "--seconds" && std::sscanf(value.c_str(), "%lf%c", &options.seconds, &end) == 1 &&
            options.seconds > 0)
            continue;
        if (name == "--shot") {
            options.shot = value;
            continue;
        }
        if (name == "--scene") {
            options.scene = value;
            continue;
        }
        if (name == "--size" && std::sscanf(value.c_str(), "%dx%d%c", &width, &height, &end) == 2 && width > 0 &&
            height > 0 && std::max(width, height) <= 8192) {
            options.size = {static_cast<float>(width), static_cast<float>(height)};
            continue;
        }
        throw std::invalid_argument(name + " " + value + ": unknown option or invalid value");
    }
    if (options.isHeadless && options.seconds == 0) options.seconds = 1;
    return options;
}

void Application::Notify(Notification notification) {
    switch (notification) {
        case Notification::Pause:
        case Notification::Resume:
            if (_isPaused == (notification == Notification::Pause)) return;
            _isPaused = !_isPaused;
            break;
        case Notification::Focus:
        case Notification::Unfocus:
            if (_hasFocus == (notification == Notification::Focus)) return;
            _hasFocus = !_hasFocus;
            tzset();  // the time zone may have changed meanwhile
            break;
        case Notification::Quit: _isQuitting = true; break;
        case Notification::LowMemory: break;
    }
    OnNotification(notification);
}

Task<> Application::Close() {
    if (std::exchange(_isClosing, true)) {
        Quit();
        co_return;
    }
    const Finally end([this] { _isClosing = false; });
    if (co_await MayLeave()) Quit();
}

void Application::HandleEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        if (HandleInput(event)) continue;
        switch (event.type) {
            case SDL_QUIT: Close().Forget(); break;
            case SDL_APP_LOWMEMORY: Notify(Notification::LowMemory); break;
            case SDL_WINDOWEVENT:
                switch (event.window.event) {
                    case SDL_WINDOWEVENT_MINIMIZED: Notify(Notification::Pause); break;
                    case SDL_WINDOWEVENT_RESTORED: Notify(Notification::Resume); break;
                    case SDL_WINDOWEVENT_FOCUS_GAINED: Notify(Notification::Focus); break;
                    case SDL_WINDOWEVENT_FOCUS_LOST: Notify(Notification::Unfocus); break;
                }
                break;
        }
    }
}

/// Returns the name of the operating system, like "Debian GNU/Linux 12 (bookworm)".
static std::string SystemName() {
    constexpr std::string_view Key = "PRETTY_NAME=";
    std::ifstream facts("/etc/os-release");
    for (std::string line; std::getline(facts, line);) {
        if (!line.starts_with(Key)) continue;
        std::erase(line, '"');
        return line.substr(Key.size());
    }
    return SDL_GetPlatform();
}

bool Application::Run(const LaunchOptions& options, const std::string& title, const std::function<void()>& start) {
    mallopt(M_MMAP_THRESHOLD, 4'000'000);  // memory of large pictures returns to the system when it is freed
    const Vector2 wanted = options.size != Vector2{} ? options.size : FullSize;
    if (!options.isHeadless) EnsureUtf8Locale();
    const Vector2 size = options.isHeadless ? wanted : FitDesktop(wanted);
    const bool isSeen = !options.isHeadless || !options.shot.empty();
    const EndSignals endSignals;  // takes precedence over the signal handlers of SDL
    const auto kind = !options.isHeadless ? Display::Kind::Window
                      : isSeen            ? Display::Kind::Picture
                                          : Display::Kind::Nothing;
    Context::Get().Set(std::make_shared<LaunchOptions>(options));
    Context::Get().Set(std::make_shared<Display>(kind, size, title));
    if (!options.isHeadless) CheckForDisplay();
    WhenDisplayIsLost([this] { Notify(Notification::Quit); });
    const Finally forget([] { WhenDisplayIsLost(nullptr); });
    Current<Renderer>();
    DeviceFacts& device = Current<DeviceFacts>();
    device.system = SystemName();
    device.memory = SDL_GetSystemRAM();
    if (const std::string language = Current<Native>().Language(); !language.empty()) device.language = language;
    device.country = Current<Native>().Country();
    if (!options.isHeadless) Current<Sounds>().OpenDevice();
    Display& display = Current<Display>();
    display.IsHidden = options.isHeadless;  // without a window, only the last frame is drawn
    const Handle sleep = OnNotification.Listen([&](Notification notification) {
        if (notification == Notification::Pause || notification == Notification::Resume)
            Current<Sounds>().IsPaused = display.IsHidden = notification == Notification::Pause;
    });
    start();

    Loop& loop = Current<Loop>();
    const Clock& clock = Current<Clock>();
    double before = clock.Stopwatch();
    while (!_isQuitting && !EndSignals::Take() && (options.seconds == 0 || loop.UnscaledTime() < options.seconds)) {
        if (options.isHeadless) {
            loop.Step(FrameTime);
            continue;
        }
        if (display.IsHidden) SDL_WaitEventTimeout(nullptr, SleepMilliseconds);
        HandleEvents();
        ShowKeyboard();
        const double now = clock.Stopwatch();
        loop.StepAfter(now - std::exchange(before, now));
        WaitForScreen(clock.Stopwatch() - now);
    }
    if (!options.shot.empty()) {
        display.IsHidden = false;
        loop.Step(0);
    }
    Notify(Notification::Quit);  // before the screenshot, which may fail: listeners save the game
    if (!options.shot.empty()) display.Save(options.shot);
    return _isRestarting;
}

}  // namespace Engine
