#pragma once

#include <compare>
#include <map>
#include <memory>

struct SDL_Renderer;
struct SDL_Texture;

namespace Engine {

/// A cache of pictures that are scaled to their size on the screen.
///
/// Without a graphics card, scaling is slow. So a picture that is drawn a second time in the same size is scaled once
/// and then only copied, until it has not been drawn in that size for some frames.
class ScaledPictures {
public:
    /// Everything that determines the pixels of an unrotated picture, apart from its colour.
    struct Look {
        const void* page;               ///< identifies the page together with its current content
        float left, top, right, lower;  ///< texture coordinates on the page
        int width, height;              ///< in pixels of the screen
        auto operator<=>(const Look&) const = default;
    };

    /// Returns the scaled copy, or null if the picture should be drawn from its page.
    SDL_Texture* Find(SDL_Renderer* renderer, SDL_Texture* page, const Look& look);

    /// Destroys copies that have not been drawn recently.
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
