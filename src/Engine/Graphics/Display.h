#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "Engine/Math/Geometry.h"

struct SDL_Renderer;
struct SDL_Window;

namespace Engine {

/// The screen. Without a window or a picture, as in most tests, it still has a size, and everything is laid out on it.
class Display {
public:
    enum class Kind {
        Nothing,  ///< nothing is drawn
        Picture,  ///< drawn as in a window, but seen only through `Save`
        Window
    };

    Display() = default;
    Display(Kind kind, Vector2 size, const std::string& title);
    ~Display();
    Display(const Display&) = delete;
    Display& operator=(const Display&) = delete;

    Vector2 Size() const { return _size; }  ///< in pixels
    void SetSize(Vector2 size) { _size = size; }

    bool IsDrawn() const { return _renderer != nullptr; }
    SDL_Renderer* Renderer() const { return _renderer; }
    SDL_Window* Window() const { return _window; }

    /// Shows what was drawn since the last time.
    void Present();

    /// Writes the frame that was drawn last to a PNG file.
    void Save(const std::filesystem::path& file) const;

private:
    Vector2 _size{1080, 1920};
    bool _isPicture = false;
    SDL_Window* _window = nullptr;
    SDL_Renderer* _renderer = nullptr;
};

}  // namespace Engine
