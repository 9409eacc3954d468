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

/// Zeros where nobody knows.
struct ScreenFacts {
    int frequency = 0;  ///< frames in a second
    float dpi = 0;
    int largestTexture = 0;
};

/// The screen. Without a window or a picture, as in most tests, it still has a size, and everything is laid out on it.
class Display {
public:
    enum class Kind {
        Nothing,  ///< nothing is drawn
        Picture,  ///< drawn as in a window, but seen only through `Save`
        Window
    };

    Display();
    Display(Kind kind, Vector2 size, const std::string& title);
    ~Display();
    Display(const Display&) = delete;
    Display& operator=(const Display&) = delete;

    Vector2 Size() const;                        ///< in pixels
    Vector2 WholeSize() const { return _size; }  ///< with what was given away
    void SetSize(Vector2 size);

    enum class Side { Top, Bottom, Left, Right };

    /// Gives away a strip of so many pixels along one side. The screen ends beside it; what is drawn there belongs to
    /// somebody else, an advert.
    void GiveAway(Side side, float strip) {
        _strip = strip;
        _stripSide = side;
    }

    /// Between points of the screen, from its lower left, and pixels of the window, from its upper left.
    Vector2 ToWindow(Vector2 point) const;
    Vector2 FromWindow(Vector2 pixel) const;

    /// Pixels for one of a 1080 x 1920 screen, for which all pictures and texts are made.
    float Scale() const { return ScaleOf(Size()); }
    static float ScaleOf(Vector2 screen) { return std::min(screen.x / 1080, screen.y / 1920); }

    /// Pixels for one of the system's units, in which touches and the size of the window are told.
    float Density() const { return _density; }
    ScreenFacts Facts() const;

    bool IsDrawn() const { return _renderer != nullptr; }
    bool IsHidden = false;  ///< nobody looks, so no frame is drawn
    SDL_Renderer* Renderer() const { return _renderer; }
    SDL_Window* Window() const { return _window; }
    Painter& GetPainter() const { return *_painter; }

    /// Takes the size that the window has by now, and gives up pictures that the graphics card has lost. Happens by
    /// itself at the start of every frame.
    void Refresh();

    /// Shows what was drawn since the last time. It is finished then, and not only on its way to the graphics card.
    void Present();

    /// The frame that was drawn last.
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
    std::atomic<bool> _hasLostPixels = false;  // told from any thread
};

}  // namespace Engine
