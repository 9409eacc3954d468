/*
 * Compares FillScreen with SDL's own blended rectangle fill, pixel by pixel. For each combination
 * of clipping, area and opacity, the same test image is drawn twice, filled once by either method,
 * and read back. The results must be identical, without any tolerance for rounding.
 */
#include "Engine/Graphics/ScreenFill.h"

#include "Engine/Graphics/RenderFixture.h"

using namespace Engine;

namespace {

struct ScreenFillTest : RenderFixture {
    // The base class is constructed first, so this is the renderer of its off-screen display.
    SDL_Renderer* const renderer = Current<Display>().Renderer();

    /// Draws an image that contains every value of each colour channel, runs `fill`, and returns the resulting pixels.
    std::vector<uint32_t> After(const std::function<void()>& fill) const {
        std::vector<uint32_t> pixels(Width * Height);
        // Red rises while green falls, and blue advances by 7, which has no common factor with 256
        // and so also reaches every value. The 9216 pixels contain this series 36 times.
        for (uint32_t i = 0; i < pixels.size(); ++i) pixels[i] = i % 256 << 16 | (255 - i % 256) << 8 | i * 7 % 256;
        SDL_Texture* picture =
            SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGB888, SDL_TEXTUREACCESS_STATIC, Width, Height);
        SDL_UpdateTexture(picture, nullptr, pixels.data(), Width * 4);
        SDL_RenderCopy(renderer, picture, nullptr, nullptr);
        fill();
        SDL_DestroyTexture(picture);
        return Current<Display>().Read().argb;
    }
};

}  // namespace

TEST_F(ScreenFillTest, ProducesTheSamePixelsAsSDL) {
    SDL_SetRenderDrawBlendMode(renderer, SDL_BLENDMODE_BLEND);
    // The last area starts left of the screen and extends past its right and bottom edges, so the
    // fill has to be cut to the visible part.
    const SDL_Rect clip{5, 10, 50, 100}, areas[] = {{0, 0, Width, Height}, {3, 2, 29, 31}, {-9, 90, 200, 200}};
    for (const bool isClipped : {false, true}) {
        SDL_RenderSetClipRect(renderer, isClipped ? &clip : nullptr);
        for (const SDL_Rect& area : areas) {
            for (int alpha = 0; alpha < 256; ++alpha) {
                // The cast wraps the green value: an opacity of 100 gives 300 - 256 = 44.
                const SDL_Color colour{255, static_cast<Uint8>(alpha * 3), 17, static_cast<Uint8>(alpha)};
                const auto expected = After([&] {
                    SDL_SetRenderDrawColor(renderer, colour.r, colour.g, colour.b, colour.a);
                    SDL_RenderFillRect(renderer, &area);
                });
                // The inner check fails if FillScreen declines the fill. The outer one stops at
                // the first difference, since up to 1536 combinations could otherwise report the
                // same fault.
                ASSERT_TRUE(After([&] { EXPECT_TRUE(FillScreen(renderer, area, colour)); }) == expected)
                    << "opacity " << alpha << ", at " << area.x << ", " << area.y;
            }
        }
    }
}
