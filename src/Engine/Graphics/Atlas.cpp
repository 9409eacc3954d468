#include "Engine/Graphics/Atlas.h"

#include <SDL2/SDL.h>

#include <stdexcept>

#include "Engine/Context.h"
#include "Engine/Graphics/Display.h"

namespace Engine {

std::shared_ptr<const Texture> MakeTexture(const Pixels& pixels) {
    const Vector2 size{static_cast<float>(pixels.width), static_cast<float>(pixels.height)};
    SDL_Renderer* renderer = Current<Display>().Renderer();
    if (!renderer) return std::make_shared<Texture>(size, nullptr);
    SDL_Texture* handle = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, pixels.width, pixels.height);
    if (!handle) throw std::runtime_error(std::string("No room for a picture: ") + SDL_GetError());
    SDL_UpdateTexture(handle, nullptr, pixels.bytes.data(), pixels.width * 4);
    return std::make_shared<Texture>(size, handle);
}

Atlas::Place Atlas::Add(const Pixels& pixels) {
    const Vector2 size{static_cast<float>(pixels.width), static_cast<float>(pixels.height)};
    if (pixels.width > LargestShared || pixels.height > LargestShared) return {MakeTexture(pixels), {{}, size}};

    constexpr int Gap = 2;  // so that filtering never reaches the neighbour
    if (_x + pixels.width > PageSize) {
        _x = 0;
        _y += _rowHeight;
        _rowHeight = 0;
    }
    if (!_page || _y + pixels.height > PageSize) {
        _page = MakeTexture(Pixels(PageSize, PageSize));
        _x = _y = _rowHeight = 0;
    }
    if (_page->Handle()) {
        const SDL_Rect place{_x, _y, pixels.width, pixels.height};
        SDL_UpdateTexture(_page->Handle(), &place, pixels.bytes.data(), pixels.width * 4);
    }
    const Place place{_page, {{static_cast<float>(_x), static_cast<float>(_y)}, size}};
    _x += pixels.width + Gap;
    _rowHeight = std::max(_rowHeight, pixels.height + Gap);
    return place;
}

}  // namespace Engine
