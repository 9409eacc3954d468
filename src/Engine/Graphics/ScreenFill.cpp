/*
 * Blends a colour into a rectangle of the window by writing to the memory of its surface. Earlier
 * drawing is flushed first, as it would otherwise land on top; then the area is cut to the screen
 * and the clip, and mixed row by row. The result false means that nothing was filled and the
 * caller has to draw it another way.
 */
#include "Engine/Graphics/ScreenFill.h"

#include <SDL2/SDL.h>

#include <array>
#include <cstddef>
#include <cstdint>

namespace Engine {

namespace {

constexpr int PixelsAtOnce = 8, BytesAtOnce = PixelsAtOnce * 4;

/// Exact for all products of two bytes.
constexpr uint16_t DividedBy255(uint16_t value) { return static_cast<uint16_t>((value + 1 + (value >> 8)) >> 8); }

/// Multiplies some bytes of the screen by a weight, and adds a colour.
template<size_t Count> void Mix(uint8_t* bytes, const std::array<uint8_t, BytesAtOnce>& added, uint8_t oldWeight) {
    // The sum cannot overflow: both parts are rounded down, and their weights add up to 255.
    // Colour 200 with alpha 128 over 100 gives 100 + 49 = 149.
    for (size_t i = 0; i < Count; ++i)
        bytes[i] = static_cast<uint8_t>(added[i] + DividedBy255(static_cast<uint16_t>(bytes[i] * oldWeight)));
}

}  // namespace

bool FillScreen(SDL_Renderer* renderer, const SDL_Rect& area, const SDL_Color& colour) {
    SDL_RenderFlush(renderer);                                                  // draws everything behind it first
    SDL_Surface* screen = SDL_GetWindowSurface(SDL_RenderGetWindow(renderer));  // the target of the software renderer
    if (!screen || screen->format->format != SDL_PIXELFORMAT_RGB888) return false;
    SDL_Rect visible = area;
    const SDL_Rect all{0, 0, screen->w, screen->h};
    // Nothing is visible, which counts as done.
    if (!SDL_IntersectRect(&visible, &all, &visible)) return true;
    if (SDL_RenderIsClipEnabled(renderer)) {
        SDL_Rect clip;
        SDL_RenderGetClipRect(renderer, &clip);
        if (!SDL_IntersectRect(&visible, &clip, &visible)) return true;
    }
    const auto timesAlpha = [&](uint8_t value) {
        return static_cast<uint8_t>(DividedBy255(static_cast<uint16_t>(value * colour.a)));
    };
    // In the order of the bytes in memory, blue first; the fourth is unused.
    const uint8_t bytes[] = {timesAlpha(colour.b), timesAlpha(colour.g), timesAlpha(colour.r), 0};
    std::array<uint8_t, BytesAtOnce> added;
    for (size_t i = 0; i < added.size(); ++i) added[i] = bytes[i % 4];
    const auto oldWeight = static_cast<uint8_t>(255 - colour.a);
    for (int y = visible.y; y < visible.y + visible.h; ++y) {
        // The pitch is in bytes and can be larger than the width times four.
        uint8_t* pixel = static_cast<uint8_t*>(screen->pixels) + static_cast<ptrdiff_t>(y) * screen->pitch +
                         static_cast<ptrdiff_t>(visible.x) * 4;
        int remaining = visible.w;
        // A row of 19 pixels takes two blocks of eight and three single pixels.
        for (; remaining >= PixelsAtOnce; remaining -= PixelsAtOnce, pixel += BytesAtOnce)
            Mix<BytesAtOnce>(pixel, added, oldWeight);
        for (; remaining > 0; --remaining, pixel += 4) Mix<4>(pixel, added, oldWeight);
    }
    return true;
}

}  // namespace Engine
