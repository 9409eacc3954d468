#include "Engine/Graphics/Sprite.h"

#include <fstream>

#include "Engine/Basics/Context.h"
#include "Engine/Basics/JsonTree.h"
#include "Engine/Device/Files.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Graphics/Painter.h"

namespace Engine {

namespace {

/// Reads the size of a picture from the first bytes of its PNG file. A damaged file has a default size; the error is
/// logged when its pixels are read.
Vector2 ReadSize(const std::filesystem::path& file) {
    constexpr Vector2 Damaged{100, 100};  // not smaller, since a background may be tiled with it
    unsigned char head[24] = {};
    std::ifstream(file, std::ios::binary).read(reinterpret_cast<char*>(head), sizeof head);
    if (!std::string_view(reinterpret_cast<char*>(head), sizeof head).starts_with("\x89PNG")) return Damaged;
    const auto number = [&](int offset) {
        const unsigned char* bytes = head + offset;
        return static_cast<float>(bytes[0] << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3]);
    };
    const Vector2 size{number(16), number(20)};
    return size.x > 0 && size.y > 0 ? size : Damaged;
}

/// The borders of all sprites. A file "slices.json" in each folder of pictures lists them: left, top, right, bottom.
class Borders {
public:
    Sprite::Border Of(const std::filesystem::path& file) {
        const std::filesystem::path folder = file.parent_path();
        auto entry = _folders.find(folder);
        if (entry == _folders.end()) {
            const std::filesystem::path source =
                std::filesystem::path(ASSETS_FOLDER) / folder.lexically_relative(PICTURES_FOLDER);
            entry = _folders.emplace(folder, Read(source / "slices.json")).first;
        }
        const auto border = entry->second.find(file.stem());
        return border == entry->second.end() ? Sprite::Border{} : border->second;
    }

private:
    using Folder = std::map<std::string, Sprite::Border>;

    static Folder Read(const std::filesystem::path& file) {
        Folder borders;
        const JsonTree slices = ParseJson(ReadFile(file).value_or("{}"));
        for (const auto& [name, cuts] : slices.items()) {
            borders[std::filesystem::path(name).stem()] = {cuts[0].get<float>(), cuts[1].get<float>(),
                                                           cuts[2].get<float>(), cuts[3].get<float>()};
        }
        return borders;
    }

    std::map<std::filesystem::path, Folder> _folders;
};

}  // namespace

std::shared_ptr<Sprite> Sprite::LoadAsset(const std::filesystem::path& file) {
    auto sprite = std::make_shared<Sprite>(file, ReadSize(file), Current<Borders>().Of(file));
    const Display& display = Current<Display>();
    if (display.IsDrawn()) {
        sprite->_pixels = Current<SpriteLoader>().Read(file, display.Scale());
        Current<SpriteLoader>().UploadLater(sprite);
    }
    return sprite;
}

void Sprite::Load(Atlas& atlas, float scale) const {
    if (IsLoading()) FinishLoading(atlas);
    if (!Find(scale)) Put(atlas, SpritePixels::Read(_file, scale));
}

void Sprite::Put(Atlas& atlas, const SpritePixels& pixels) const {
    _maxScale = pixels.maxScale;
    _patches.clear();
    for (const Pixels& image : pixels.versions) _patches.push_back(atlas.Add(image));
}

/// Returns the smallest version that is still sharp at this scale, or null if there is none.
const Patch* Sprite::Find(float scale) const {
    constexpr float MaxEnlargement = 1.2f;  // of a picture that still looks sharp
    if (_patches.empty() || _patches.front().IsLost()) return nullptr;
    if (_maxScale < 1 && scale > _maxScale * MaxEnlargement) return nullptr;
    size_t index = 0;
    for (float next = _maxScale / 2; index + 1 < _patches.size() && scale < next * MaxEnlargement; next /= 2) ++index;
    return &_patches[index];
}

}  // namespace Engine
