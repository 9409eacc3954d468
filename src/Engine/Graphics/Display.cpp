/*
 * Opens a window or an invisible picture with its renderer and painter, and converts between
 * screen points and window pixels. The screen is the window without the strip at one side, with y
 * up from its lower left corner. `Refresh` adopts the current size and clears the atlas if `Watch`
 * has noted lost pixels; `Present` completes a frame. A display of the kind `Nothing` has no
 * window, so methods that need one test for it.
 */
#include "Engine/Graphics/Display.h"

#include <SDL2/SDL.h>

#include <stdexcept>
#include <string_view>

#include "Engine/Graphics/Painter.h"

namespace Engine {

namespace {

// Must directly follow the SDL call, because `SDL_GetError` reports the latest error.
void Check(bool hasSucceeded, const char* message) {
    if (!hasSucceeded) throw std::runtime_error(std::string(message) + ": " + SDL_GetError());
}

/// Throws if SDL found no display and fell back to an invisible one, unless SDL_VIDEODRIVER asks for that. The game
/// would otherwise run unseen and never end.
void CheckForDisplay() {
    const char* driver = SDL_GetCurrentVideoDriver();
    const bool isRequested = SDL_getenv("SDL_VIDEODRIVER") != nullptr;
    if (!isRequested && (!driver || std::string_view(driver) == "offscreen" || std::string_view(driver) == "dummy"))
        throw std::runtime_error("no display found; use --headless to play without one");
}

}  // namespace

Display::Display() = default;

Display::Display(Kind kind, Vector2 size, const std::string& title) : _size(size), _isPicture(kind == Kind::Picture) {
    if (kind == Kind::Nothing) return;
    const bool isWindow = kind == Kind::Window;
    // SDL chooses its video driver during initialisation, so this hint must come first.
    if (!isWindow) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // the click that activates the window also reaches the game
    Check(SDL_InitSubSystem(SDL_INIT_VIDEO) == 0, "The display can't be initialised");
    if (isWindow) CheckForDisplay();
    _window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, static_cast<int>(size.x),
                               static_cast<int>(size.y),
                               isWindow ? SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI : SDL_WINDOW_HIDDEN);
    Check(_window, "The window can't be opened");
    _renderer = SDL_CreateRenderer(_window, -1, isWindow ? SDL_RENDERER_PRESENTVSYNC : 0);
    // Falls back to drawing on the processor if no other renderer works.
    if (!_renderer) _renderer = SDL_CreateRenderer(_window, -1, SDL_RENDERER_SOFTWARE);
    Check(_renderer, "The renderer can't be created");
    _painter = std::make_unique<Painter>(_renderer);
    SDL_AddEventWatch(&Display::Watch, this);
    // On a dense screen the output has more pixels than the requested size, so the real size is
    // read at once.
    Refresh();
}

Display::~Display() {
    if (!_window) return;
    // The watch refers to this object and must end first. The painter goes before the renderer
    // that it draws with.
    SDL_DelEventWatch(&Display::Watch, this);
    _painter.reset();
    SDL_DestroyRenderer(_renderer);
    SDL_DestroyWindow(_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

// SDL may call this from another thread while an event is being queued, so it only sets a flag and
// leaves the textures to `Refresh`.
int Display::Watch(void* display, SDL_Event* event) {
    if (event->type == SDL_RENDER_DEVICE_RESET || event->type == SDL_RENDER_TARGETS_RESET)
        static_cast<Display*>(display)->_hasLostPixels = true;
    return 0;
}

Vector2 Display::Size() const {
    const bool isVertical = _stripSide == Side::Left || _stripSide == Side::Right;
    return _size - (isVertical ? Vector2{_strip, 0} : Vector2{0, _strip});
}

// With a strip of 100 pixels at the bottom of a 1080 x 1920 window, the point (50, 20) is at the
// window pixel (50, 1920 - 100 - 20) = (50, 1800).
Vector2 Display::ToWindow(Vector2 point) const {
    return {point.x + (_stripSide == Side::Left ? _strip : 0),
            _size.y - (_stripSide == Side::Bottom ? _strip : 0) - point.y};
}

// Reverses `ToWindow` by measuring from the window pixel of the screen's lower left corner.
Vector2 Display::FromWindow(Vector2 pixel) const {
    const Vector2 corner = ToWindow({});
    return {pixel.x - corner.x, corner.y - pixel.y};
}

// Shrinks the size in proportion, but never enlarges it. On a usable area of 1920 x 1040, 1080 x
// 1920 is scaled by 1000 / 1920 to 562.5 x 1000. If the area is unknown, the size stays as it is.
Vector2 Display::FitDesktop(Vector2 size) {
    SDL_Rect desktop;
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0 || SDL_GetDisplayUsableBounds(0, &desktop) != 0) return size;
    const float borders = 40;
    return size *
           std::min({1.0f, (static_cast<float>(desktop.h) - borders) / size.y, static_cast<float>(desktop.w) / size.x});
}

void Display::SetSize(Vector2 size) {
    _size = size;
    // SDL measures windows in units, not pixels: at a density of 2, 1080 x 1920 pixels are 540 x
    // 960 units.
    if (_window) SDL_SetWindowSize(_window, static_cast<int>(size.x / _density), static_cast<int>(size.y / _density));
}

void Display::Refresh() {
    if (!_window) return;
    int width = 0, height = 0, unitsWide = 0;
    SDL_GetRendererOutputSize(_renderer, &width, &height);
    SDL_GetWindowSize(_window, &unitsWide, nullptr);
    // Keeps the last valid size when SDL reports none, which also avoids a division by zero.
    if (width > 0 && height > 0 && unitsWide > 0) {
        _size = {static_cast<float>(width), static_cast<float>(height)};
        _density = _size.x / static_cast<float>(unitsWide);
    }
    // Reading and resetting in one step ensures that a loss reported meanwhile is handled by the
    // next call.
    if (_hasLostPixels.exchange(false)) _painter->GetAtlas().Clear();
}

ScreenFacts Display::Facts() const {
    ScreenFacts facts;
    if (!_window) return facts;
    // SDL returns a negative index on failure; the first screen is used then.
    const int screen = std::max(SDL_GetWindowDisplayIndex(_window), 0);
    SDL_DisplayMode mode;
    SDL_RendererInfo renderer;
    if (SDL_GetCurrentDisplayMode(screen, &mode) == 0) facts.frequency = mode.refresh_rate;
    if (SDL_GetRendererInfo(_renderer, &renderer) == 0) facts.maxTextureSize = renderer.max_texture_width;
    if (SDL_GetDisplayDPI(screen, &facts.dpi, nullptr, nullptr) != 0) facts.dpi = 0;
    return facts;
}

void Display::Present() {
    if (!_renderer) return;
    // Presenting leaves the content of the back buffer undefined, so a picture is never presented
    // and `Read` still finds the frame.
    if (!_isPicture) return SDL_RenderPresent(_renderer);
    uint32_t pixel = 0;  // reading a pixel waits until the frame is complete, and leaves it readable
    const SDL_Rect corner{0, 0, 1, 1};
    SDL_RenderReadPixels(_renderer, &corner, SDL_PIXELFORMAT_ARGB8888, &pixel, sizeof pixel);
}

Pixels Display::Read() const {
    if (!_renderer) throw std::logic_error("The picture can't be read: this display has no renderer");
    Pixels pixels(static_cast<int>(_size.x), static_cast<int>(_size.y));
    Check(SDL_RenderReadPixels(_renderer, nullptr, SDL_PIXELFORMAT_ARGB8888, pixels.argb.data(), pixels.width * 4) == 0,
          "The picture can't be read");
    // The alpha left by blending has no meaning for a finished frame, so each pixel is made
    // opaque.
    for (uint32_t& pixel : pixels.argb) pixel |= 0xFF000000;
    return pixels;
}

}  // namespace Engine
