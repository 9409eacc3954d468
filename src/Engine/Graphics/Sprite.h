#pragma once

#include <filesystem>
#include <memory>
#include <vector>

#include "Engine/Graphics/SpriteLoader.h"

namespace Engine {

/// A picture that can be drawn. If it has borders, they keep their size when the rest is stretched.
class Sprite {
public:
    struct Border {
        float left = 0;
        float top = 0;
        float right = 0;
        float bottom = 0;
        bool operator==(const Border&) const = default;
    };

    Sprite(std::filesystem::path file, Vector2 size, Border border)
        : size(size), border(border), _file(std::move(file)) {}
    static std::shared_ptr<Sprite> LoadAsset(const std::filesystem::path& file);

    const Vector2 size;   ///< in pixels of a 1080 x 1920 screen
    const Border border;  ///< in the same pixels
    bool IsSliced() const { return border != Border{}; }

private:
    friend class Painter;
    friend class SpriteLoader;
    const Patch* Find(float scale) const;
    void Load(Atlas& atlas, float scale) const;

    bool IsLoading() const { return _pixels.valid(); }
    bool IsRead() const { return _pixels.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }
    void FinishLoading(Atlas& atlas) const { Put(atlas, _pixels.get()); }
    void Put(Atlas& atlas, const SpritePixels& pixels) const;

    std::filesystem::path _file;

    // The versions of the picture on the graphics card, as in `SpritePixels`. The first one has the highest resolution
    // that was needed so far.
    mutable std::vector<Patch> _patches;
    mutable float _maxScale = 0;
    mutable std::future<SpritePixels> _pixels;
};

/// The number of sprite pixels per unit of the world. A cell of the board is one unit wide.
inline constexpr float PixelsPerUnit = 80;

}  // namespace Engine
