/*
 * Loads picture files as RGBA bytes, and shrinks such pictures or recolours their transparent
 * pixels. Colour and alpha are kept separate, not premultiplied, so `Halve` has to weight the
 * colours itself.
 */
#include "Engine/Graphics/Pixels.h"

#include <SDL2/SDL_image.h>

#include <stdexcept>

#include "Engine/Finally.h"

namespace Engine {

Pixels Pixels::Load(const std::filesystem::path& file) {
    SDL_Surface* loaded = IMG_Load(file.c_str());
    if (!loaded) throw std::runtime_error(file.string() + " is no picture: " + SDL_GetError());
    const Finally freeLoaded([&] { SDL_FreeSurface(loaded); });
    Pixels pixels(loaded->w, loaded->h);
    // This surface only wraps the memory of `pixels`, so the blit writes straight into the result;
    // `bytes` must not be reallocated while it exists.
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(pixels.bytes.data(), loaded->w, loaded->h, 32, loaded->w * 4, SDL_PIXELFORMAT_RGBA32);
    if (!surface) throw std::runtime_error(file.string() + " is too large: " + SDL_GetError());
    const Finally freeSurface([&] { SDL_FreeSurface(surface); });
    // Copies colour and alpha as they are, instead of blending them with the empty target.
    SDL_SetSurfaceBlendMode(loaded, SDL_BLENDMODE_NONE);
    SDL_BlitSurface(loaded, nullptr, surface, nullptr);
    return pixels;
}

Pixels Halve(const Pixels& pixels) {
    Pixels half((pixels.width + 1) / 2, (pixels.height + 1) / 2);
    for (int y = 0; y < half.height; ++y) {
        for (int x = 0; x < half.width; ++x) {
            int sum[4] = {};
            for (int corner = 0; corner < 4; ++corner) {
                // At odd sizes the last column or row is read twice: a width of 5 gives 3, whose
                // last pixel reads column 4 for both sides.
                const uint8_t* from = pixels.At(std::min(x * 2 + corner % 2, pixels.width - 1), std::min(y * 2 + corner / 2, pixels.height - 1));
                // Weighting by alpha keeps invisible pixels from tinting the mean. One opaque red
                // pixel among three transparent ones gives full red with alpha 64.
                for (int part = 0; part < 3; ++part) sum[part] += from[part] * from[3];
                sum[3] += from[3];
            }
            uint8_t* to = half.At(x, y);
            for (int part = 0; part < 3 && sum[3] > 0; ++part) to[part] = static_cast<uint8_t>((sum[part] + sum[3] / 2) / sum[3]);
            to[3] = static_cast<uint8_t>((sum[3] + 2) / 4);
        }
    }
    return half;
}

void SpreadColours(Pixels& pixels) {
    const Pixels source = pixels;
    for (int y = 0; y < pixels.height; ++y) {
        for (int x = 0; x < pixels.width; ++x) {
            if (source.At(x, y)[3] != 0) continue;
            int sum[3] = {}, count = 0;
            for (int dy = -1; dy <= 1; ++dy) {
                for (int dx = -1; dx <= 1; ++dx) {
                    if (x + dx < 0 || y + dy < 0 || x + dx >= pixels.width || y + dy >= pixels.height) continue;
                    const uint8_t* near = source.At(x + dx, y + dy);
                    if (near[3] == 0) continue;
                    for (int part = 0; part < 3; ++part) sum[part] += near[part];
                    ++count;
                }
            }
            // Alpha stays 0, so the pixel remains invisible. Without a visible neighbour it keeps
            // its colour, so only a rim one pixel wide is filled.
            for (int part = 0; part < 3 && count > 0; ++part) pixels.At(x, y)[part] = static_cast<uint8_t>(sum[part] / count);
        }
    }
}

}  // namespace Engine
