#pragma once

#include <filesystem>
#include <memory>

#include "Engine/Math/Geometry.h"

struct SDL_Texture;

namespace Engine {

/// Pixels on the graphics card. Without a renderer it knows only its size.
class Texture {
public:
    Texture(Vector2 size, SDL_Texture* handle) : size(size), _handle(handle) {}
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    const Vector2 size;
    SDL_Texture* Handle() const { return _handle; }

private:
    SDL_Texture* _handle;
};

/// A picture to draw: a part of a texture. One with borders can be stretched; the borders keep their size.
struct Sprite {
    struct Border {
        float left = 0;
        float top = 0;
        float right = 0;
        float bottom = 0;
        bool operator==(const Border&) const = default;
    };

    Vector2 size;    ///< in pixels of a 1080 x 1920 screen
    Border border;   ///< the same
    std::shared_ptr<const Texture> texture;
    Rect part;       ///< in pixels of the texture, from its top left corner; a small screen gets smaller pictures

    bool IsSliced() const { return border != Border{}; }

    static std::shared_ptr<Sprite> LoadAsset(const std::filesystem::path& file);
};

/// How large a sprite of the world is: a cell of the board is one unit and 80 pixels wide.
inline constexpr float PixelsPerUnit = 80;

}  // namespace Engine
