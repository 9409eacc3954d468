/*
 * Makes and keeps scaled copies of parts of atlas pages. The first `Find` for a look only records
 * it and returns null; a later one renders the copy, which is then reused. `EndFrame` advances the
 * frame count that `Find` stamps on entries, and erases those with an old stamp.
 */
#include "Engine/Graphics/ScaledPictures.h"

#include <SDL2/SDL.h>

namespace Engine {

namespace {

SDL_Texture* Scale(SDL_Renderer* renderer, SDL_Texture* page, const ScaledPictures::Look& look) {
    SDL_Texture* copy =
        SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, look.width, look.height);
    // On failure the caller gets null and draws from the page; the next `Find` tries again.
    if (!copy || SDL_SetRenderTarget(renderer, copy) != 0) {
        if (copy) SDL_DestroyTexture(copy);
        return nullptr;
    }
    const auto right = static_cast<float>(look.width), lower = static_cast<float>(look.height);
    constexpr SDL_Color plain{255, 255, 255, 255};
    const SDL_Vertex corners[] = {{{0, 0}, plain, {look.left, look.top}},
                                  {{right, 0}, plain, {look.right, look.top}},
                                  {{right, lower}, plain, {look.right, look.lower}},
                                  {{0, lower}, plain, {look.left, look.lower}}};
    constexpr int indices[] = {0, 1, 2, 0, 2, 3};
    SDL_BlendMode blend = SDL_BLENDMODE_BLEND;
    SDL_GetTextureBlendMode(page, &blend);
    // Without blending, the new texture receives the exact pixels, including alpha, whatever it
    // held before. The page's own mode is restored below, as other drawing uses the same page.
    SDL_SetTextureBlendMode(page, SDL_BLENDMODE_NONE);
    SDL_RenderGeometry(renderer, page, corners, 4, indices, 6);
    SDL_SetRenderTarget(renderer, nullptr);
    SDL_SetTextureBlendMode(page, blend);
    return copy;
}

}  // namespace

void ScaledPictures::Free::operator()(SDL_Texture* texture) const { SDL_DestroyTexture(texture); }

SDL_Texture* ScaledPictures::Find(SDL_Renderer* renderer, SDL_Texture* page, const Look& look) {
    const auto [entry, isNew] = _pictures.try_emplace(look);
    Picture& picture = entry->second;
    picture.lastFrame = _frame;
    if (!isNew && !picture.copy) picture.copy.reset(Scale(renderer, page, look));
    return picture.copy.get();
}

void ScaledPictures::EndFrame() {
    constexpr int MaxAge = 10;  // in frames; a moving picture alternates between two sizes, as its edges are rounded
    ++_frame;
    // An entry last used in frame 5 survives when the count reaches 15 and is erased at 16,
    // together with its texture.
    std::erase_if(_pictures, [this](const auto& entry) { return _frame - entry.second.lastFrame > MaxAge; });
}

}  // namespace Engine
