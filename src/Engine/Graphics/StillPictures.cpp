/*
 * Replaces repeated scaling of a picture by a plain copy of its pixels, read back from the screen.
 * A look is only noted when first drawn, captured when drawn again, and copied from then on.
 * `EndFrame` must follow the drawing of each frame, because it drops unused looks and permits the
 * next capture.
 */
#include "Engine/Graphics/StillPictures.h"

#include <SDL2/SDL.h>

#include <algorithm>

#include "Engine/Graphics/Atlas.h"

namespace Engine {

namespace {

SDL_Rect ToSdl(Rect area) {
    return {static_cast<int>(area.min.x), static_cast<int>(area.min.y), static_cast<int>(area.size.x),
            static_cast<int>(area.size.y)};
}

SDL_Texture* CopyFromScreen(SDL_Renderer* renderer, const SDL_Rect& area) {
    Pixels pixels(area.w, area.h);
    // On failure the copy stays null, so the picture is drawn normally and a later frame tries
    // again.
    if (SDL_RenderReadPixels(renderer, &area, SDL_PIXELFORMAT_ARGB8888, pixels.argb.data(), area.w * 4) != 0) return {};
    SDL_Texture* copy = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, area.w, area.h);
    if (!copy) return {};
    SDL_UpdateTexture(copy, nullptr, pixels.argb.data(), area.w * 4);
    SDL_SetTextureBlendMode(copy, SDL_BLENDMODE_NONE);
    SDL_SetTextureScaleMode(copy, SDL_ScaleModeNearest);
    return copy;
}

}  // namespace

void StillPictures::Free::operator()(SDL_Texture* texture) const { SDL_DestroyTexture(texture); }

void StillPictures::Draw(SDL_Renderer* renderer, const Look& look, const std::function<void()>& draw) {
    const SDL_Rect place = ToSdl(look.place), screen = ToSdl({{}, look.screen});
    SDL_Rect seen;
    if (!SDL_IntersectRect(&place, &screen, &seen)) return;
    const auto known = std::ranges::find(_pictures, look, &Picture::look);
    // The visible part follows from `place` and `screen`, which both belong to the look, so the
    // copy has exactly the size of `seen`.
    if (known != _pictures.end() && known->copy) {
        SDL_RenderCopy(renderer, known->copy.get(), nullptr, &seen);
        known->isDrawn = true;
        return;
    }
    draw();
    // A moving picture has a new look in each frame, and reading it back would be wasted. `known`
    // is not usable after the insertion.
    if (known == _pictures.end()) {
        _pictures.push_back({look});
        return;
    }
    known->isDrawn = true;
    if (std::exchange(_hasCopied, true)) return;  // one in each frame, so that none takes long
    known->copy.reset(CopyFromScreen(renderer, seen));
}

void StillPictures::EndFrame() {
    // Resets the mark for the next frame while testing it; erasing an entry also destroys its
    // texture.
    std::erase_if(_pictures, [](Picture& picture) { return !std::exchange(picture.isDrawn, false); });
    _hasCopied = false;
}

}  // namespace Engine
