#include "Engine/Graphics/Sprite.h"

#include <SDL2/SDL_image.h>

#include <fstream>

#include "Engine/Context.h"
#include "Engine/Finally.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Json/JsonTree.h"

namespace Engine {

Texture::~Texture() {
    if (_handle) SDL_DestroyTexture(_handle);
}

namespace {

/// The first bytes of a PNG file hold its size.
Vector2 ReadSize(const std::filesystem::path& file) {
    unsigned char head[24] = {};
    std::ifstream(file, std::ios::binary).read(reinterpret_cast<char*>(head), sizeof head);
    const auto number = [&](int at) { return static_cast<float>(head[at] << 24 | head[at + 1] << 16 | head[at + 2] << 8 | head[at + 3]); };
    return {number(16), number(20)};
}

std::shared_ptr<Texture> LoadTexture(const std::filesystem::path& file) {
    SDL_Renderer* renderer = Current<Display>().Renderer();
    if (!renderer) return std::make_shared<Texture>(ReadSize(file), nullptr);
    SDL_Surface* surface = IMG_Load(file.c_str());
    if (!surface) throw std::runtime_error(file.string() + " is no picture: " + SDL_GetError());
    const Finally free([&] { SDL_FreeSurface(surface); });
    SDL_Texture* texture = SDL_CreateTextureFromSurface(renderer, surface);
    if (!texture) throw std::runtime_error(file.string() + " is too large: " + SDL_GetError());
    return std::make_shared<Texture>(Vector2{static_cast<float>(surface->w), static_cast<float>(surface->h)}, texture);
}

/// Each folder of the kit says in "slices.json" where its stretching pictures are cut.
Sprite::Border FindBorder(const std::filesystem::path& file) {
    std::ifstream stream(file.parent_path() / "slices.json");
    if (!stream) return {};
    const JsonTree slices = JsonTree::parse(stream);
    const auto cut = slices.find(file.stem().string() + ".svg");
    if (cut == slices.end()) return {};
    return {(*cut)[0].get<float>(), (*cut)[1].get<float>(), (*cut)[2].get<float>(), (*cut)[3].get<float>()};
}

}  // namespace

std::shared_ptr<Sprite> Sprite::LoadAsset(const std::filesystem::path& file) {
    const auto texture = LoadTexture(file);
    return std::make_shared<Sprite>(Sprite{texture, {{0, 0}, texture->size}, FindBorder(file)});
}

}  // namespace Engine
