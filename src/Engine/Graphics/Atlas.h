#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <vector>

#include "Engine/Basics/Geometry.h"

struct SDL_Renderer;
struct SDL_Texture;

namespace Engine {

/// A picture in memory: 0xAARRGGBB, row by row from the top. Colours are not multiplied by their opacity.
struct Pixels {
    int width = 0;
    int height = 0;
    std::vector<uint32_t> argb;

    Pixels(int width, int height) : width(width), height(height), argb(static_cast<size_t>(width) * height) {}
    static Pixels Load(const std::filesystem::path& file);
    void Save(const std::filesystem::path& file) const;  ///< as PNG

    /// The same picture with half as many pixels on each side, rounded up.
    Pixels Halved() const;

    /// Gives transparent pixels the colour of their neighbours, so that smoothing doesn't mix in black.
    void SpreadColours();
};

/// A texture that holds many pictures. Whatever is drawn from one page in a row costs one call of the graphics card.
struct AtlasPage {
    struct Row {
        int top;
        int height;
        std::vector<std::pair<int, int>> taken;  // from and to, in their order
    };
    ~AtlasPage();

    SDL_Texture* texture = nullptr;  // none once the pixels are lost
    Vector2 size;
    Vector2 white;          // a white point, from (0, 0) to (1, 1), for plain shapes
    bool isOpaque = false;  // then it is drawn faster
    std::vector<Row> rows;
};

/// A picture's place on the graphics card. It is free again when the patch goes.
class Patch {
public:
    Patch() = default;
    Patch(std::shared_ptr<AtlasPage> page, size_t row, int left, int width, Vector2 size);
    Patch(Patch&& other) noexcept = default;
    Patch& operator=(Patch&& other) noexcept;
    ~Patch() { Free(); }

    bool IsLost() const { return !_page || !_page->texture; }
    const AtlasPage& Page() const { return *_page; }
    const Rect& Area() const { return _area; }  ///< from (0, 0) at the page's top left to (1, 1)

private:
    void Free();

    std::shared_ptr<AtlasPage> _page;
    size_t _row = 0;
    int _left = 0;
    Rect _area;
};

/// Everything that is drawn, letters too, shares a few textures: small pictures lie together, large ones alone.
class Atlas {
public:
    explicit Atlas(SDL_Renderer* renderer) : _renderer(renderer) {}
    ~Atlas() { Clear(); }
    Atlas(const Atlas&) = delete;
    Atlas& operator=(const Atlas&) = delete;

    Patch Add(const Pixels& pixels);

    /// Forgets all pixels. Whoever finds its patch lost adds its picture again.
    void Clear();

private:
    std::shared_ptr<AtlasPage> AddPage(int width, int height);

    SDL_Renderer* _renderer;
    std::vector<std::weak_ptr<AtlasPage>> _pages;  // a page lives as long as something lies on it
};

}  // namespace Engine
