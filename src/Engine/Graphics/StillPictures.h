#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Engine/Basics/Geometry.h"

struct SDL_Renderer;
struct SDL_Texture;

namespace Engine {

/// Large pictures that stand still, such as a background, as they look on the screen.
///
/// Without a graphics card it takes long to bring a picture to its size. So one that is drawn in the same way again is
/// kept in that size, and only copied from then on, until it isn't drawn like that any more.
class StillPictures {
public:
    /// All that decides how an upright, opaque picture looks.
    struct Look {
        const void* picture;  ///< what no other picture ever has
        Rect place;           ///< in whole pixels of the screen, from its upper left
        Rect part;            ///< of the picture
        Vector2 screen;
        bool operator==(const Look&) const = default;
    };

    /// Copies the picture, or draws it with this function.
    void Draw(SDL_Renderer* renderer, const Look& look, const std::function<void()>& draw);

    /// Forgets what wasn't drawn in this frame.
    void EndFrame();

private:
    struct Free {
        void operator()(SDL_Texture* texture) const;
    };
    struct Picture {
        Look look;
        bool isDrawn = true;
        std::unique_ptr<SDL_Texture, Free> copy{};
    };
    std::vector<Picture> _pictures;
    bool _hasCopied = false;
};

}  // namespace Engine
