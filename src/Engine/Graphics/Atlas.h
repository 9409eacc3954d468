#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <vector>

#include "Engine/Basics/Geometry.h"

struct SDL_Renderer;
struct SDL_Texture;

namespace Engine {

/// A picture in memory: 0xAARRGGBB, row by row from the top. Colours are not premultiplied by alpha.
struct Pixels {
    int width = 0;
    int height = 0;
    std::vector<uint32_t> argb;

    Pixels(int width, int height) : width(width), height(height), argb(static_cast<size_t>(width) * height) {}
    static Pixels Load(const std::filesystem::path& file);
    void Save(const std::filesystem::path& file) const;  ///< as PNG

    /// Returns the picture at half its width and height, rounded up.
    Pixels Halved() const;

    /// Gives transparent pixels the colour of their neighbours, so that linear filtering does not mix in black.
    void SpreadColours();
};

/// A texture that holds many pictures. Pictures of the same page that are drawn in succession need only one draw call.
struct AtlasPage {
    struct Row {
        int top;
        int height;
        std::vector<std::pair<int, int>> taken;  // start and end of each patch, in ascending order
    };
    ~AtlasPage();

    SDL_Texture* texture = nullptr;  // null once the pixels are lost
    Vector2 size;
    Vector2 white;          // texture coordinates of a white pixel, for shapes without a picture
    bool isOpaque = false;  // drawn without blending, which is faster
    std::vector<Row> rows;
};

/// The area of a picture on a page of the atlas. It is released when the patch is destroyed.
class Patch {
public:
    Patch() = default;
    /// Takes a part of a row. The padded width includes the repeated pixels around the picture; the size does not.
    Patch(std::shared_ptr<AtlasPage> page, size_t rowIndex, int left, int paddedWidth, Vector2 size);
    Patch(Patch&& other) noexcept = default;
    Patch& operator=(Patch&& other) noexcept;
    ~Patch() { Free(); }

    bool IsLost() const { return !_page || !_page->texture; }
    const AtlasPage& Page() const { return *_page; }
    const Rect& Area() const { return _area; }  ///< in texture coordinates; (0, 0) is the top left of the page

private:
    void Free();

    std::shared_ptr<AtlasPage> _page;
    size_t _row = 0;
    int _left = 0;
    Rect _area;
};

/// Holds everything that is drawn, including letters, in a few textures. Large pictures have a page of their own.
class Atlas {
public:
    explicit Atlas(SDL_Renderer* renderer) : _renderer(renderer) {}
    ~Atlas() { Clear(); }
    Atlas(const Atlas&) = delete;
    Atlas& operator=(const Atlas&) = delete;

    Patch Add(const Pixels& pixels);

    /// Destroys all textures. Owners of patches must check `Patch::IsLost` and add their pictures again.
    void Clear();

private:
    std::shared_ptr<AtlasPage> AddPage(int width, int height);

    SDL_Renderer* _renderer;
    std::vector<std::weak_ptr<AtlasPage>> _pages;  // a page lives as long as there are patches on it
};

}  // namespace Engine
