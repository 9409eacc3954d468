#pragma once

#include <compare>
#include <map>
#include <memory>

struct SDL_Renderer;
struct SDL_Texture;

namespace Engine {

/// Pictures in the size in which they are seen on the screen.
///
/// Without a graphics card it takes long to bring a picture to its size. So one that is drawn in the same size again is
/// kept in it, and only copied from then on, until it isn't drawn like that any more.
class ScaledPictures {
public:
    /// All that decides how an upright picture looks, before it gets its colour.
    struct Look {
        const void* page;               ///< what no other page ever has, nor this one with other pictures on it
        float left, top, right, lower;  ///< of the page, from (0, 0) to (1, 1)
        int width, height;              ///< in pixels of the screen
        auto operator<=>(const Look&) const = default;
    };

    /// Null when it is better drawn from its page.
    SDL_Texture* Find(SDL_Renderer* renderer, SDL_Texture* page, const Look& look);

    /// Forgets what wasn't drawn lately.
    void EndFrame();

private:
    struct Free {
        void operator()(SDL_Texture* texture) const;
    };
    struct Picture {
        int lastFrame = 0;
        std::unique_ptr<SDL_Texture, Free> copy;
    };
    std::map<Look, Picture> _pictures;
    int _frame = 0;
};

}  // namespace Engine
