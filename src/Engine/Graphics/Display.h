#pragma once

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <memory>
#include <string>

#include "Engine/Graphics/Atlas.h"

struct SDL_Renderer;
struct SDL_Window;
union SDL_Event;

namespace Engine {

class Painter;

/// Properties of the screen; 0 if unknown.
struct ScreenFacts {
    int frequency = 0;  ///< refresh rate in Hz
    float dpi = 0;
    int maxTextureSize = 0;  ///< width and height in pixels
};

/// The screen on which the game is drawn. Most tests draw nothing, but the screen still has a size for the layout.
class Display {
public:
    enum class Kind {
        Nothing,  ///< nothing is drawn
        Picture,  ///< drawn off screen; `Read` and `Save` give access to it
        Window
    };

    Display();
    Display(Kind kind, Vector2 size, const std::string& title);
    ~Display();
    Display(const Display&) = delete;
    Display& operator=(const Display&) = delete;

    Vector2 Size() const;                        ///< in pixels, without a strip reserved by `ReserveStrip`
    Vector2 WholeSize() const { return _size; }  ///< in pixels, including that strip
    void SetSize(Vector2 size);

    enum class Side { Top, Bottom, Left, Right };

    /// Returns the size of a window, scaled down if it does not fit on the desktop.
    static Vector2 FitDesktop(Vector2 size);

    /// Reserves a strip along one side of the screen for an advert. Its thickness is in pixels; 0 ends the reservation.
    /// The game is drawn and laid out on the remaining area.
    void ReserveStrip(Side side, float strip) {
        _strip = strip;
        _stripSide = side;
    }

    /// Converts between points of the screen, from its lower left, and pixels of the window, from its upper left.
    Vector2 ToWindow(Vector2 point) const;
    Vector2 FromWindow(Vector2 pixel) const;

    /// The scale at which pictures and texts are shown. All of them are made for a screen of 1080 x 1920 pixels.
    float Scale() const { return ScaleOf(Size()); }
    static float ScaleOf(Vector2 screen) { return std::min(screen.x / 1080, screen.y / 1920); }

    /// Pixels per unit of the window system. SDL reports mouse positions and window sizes in these units.
    float Density() const { return _density; }
    ScreenFacts Facts() const;

    bool IsDrawn() const { return _renderer != nullptr; }
    bool IsHidden = false;  ///< no frames are drawn, for example while the game is in the background
    SDL_Renderer* Renderer() const { return _renderer; }
    SDL_Window* Window() const { return _window; }
    Painter& GetPainter() const { return *_painter; }

    /// Updates the size from the window, and clears the atlas if the graphics card has lost its textures. Called by the
    /// renderer at the start of every frame.
    void Refresh();

    /// Shows the drawn frame, or only waits until it is complete if the display is a `Kind::Picture`.
    void Present();

    /// Returns the last frame. Throws if nothing is drawn.
    Pixels Read() const;
    void Save(const std::filesystem::path& file) const { Read().Save(file); }  ///< as PNG

private:
    static int Watch(void* display, SDL_Event* event);

    Vector2 _size{1080, 1920};
    float _strip = 0;
    Side _stripSide = Side::Bottom;
    float _density = 1;
    bool _isPicture = false;
    SDL_Window* _window = nullptr;
    SDL_Renderer* _renderer = nullptr;
    std::unique_ptr<Painter> _painter;
    std::atomic<bool> _hasLostPixels = false;  // set by `Watch`, which may run on any thread
};

}  // namespace Engine
