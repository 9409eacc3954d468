#include "Engine/Graphics/Sprite.h"

#include <SDL2/SDL.h>

#include <fstream>
#include <map>

#include "Engine/Context.h"
#include "Engine/Graphics/Atlas.h"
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

/// What has been loaded once stays, for pictures on a shared texture can't be taken away.
struct SpriteStore {
    Atlas atlas;
    std::map<std::filesystem::path, Atlas::Place> places;
    std::map<std::filesystem::path, JsonTree> cuts;

    const Atlas::Place& Load(const std::filesystem::path& file) {
        const auto known = places.find(file);
        if (known != places.end()) return known->second;
        Pixels pixels = Pixels::Load(file);
        constexpr float FullHeight = 1920, Tolerance = 1.15f;
        for (float height = Current<Display>().Size().y * 2; height <= FullHeight * Tolerance; height *= 2) pixels = Halve(pixels);
        SpreadColours(pixels);
        return places[file] = atlas.Add(pixels);
    }

    /// Each folder of the kit says in "slices.json" where its stretching pictures are cut.
    Sprite::Border FindBorder(const std::filesystem::path& file) {
        const std::filesystem::path folder = file.parent_path();
        const auto [slices, isNew] = cuts.try_emplace(folder, JsonTree::object());
        if (isNew) {
            const std::filesystem::path list = std::filesystem::path(ASSETS_FOLDER) / folder.lexically_relative(PICTURES_FOLDER) / "slices.json";
            if (std::ifstream stream(list); stream) slices->second = JsonTree::parse(stream);
        }
        const auto cut = slices->second.find(file.stem().string() + ".svg");
        if (cut == slices->second.end()) return {};
        return {(*cut)[0].get<float>(), (*cut)[1].get<float>(), (*cut)[2].get<float>(), (*cut)[3].get<float>()};
    }
};

}  // namespace

std::shared_ptr<Sprite> Sprite::LoadAsset(const std::filesystem::path& file) {
    SpriteStore& store = Current<SpriteStore>();
    const Vector2 size = ReadSize(file);
    const Atlas::Place place = Current<Display>().IsDrawn() ? store.Load(file) : Atlas::Place{std::make_shared<Texture>(size, nullptr), {{}, size}};
    return std::make_shared<Sprite>(Sprite{size, store.FindBorder(file), place.texture, place.part});
}

}  // namespace Engine
