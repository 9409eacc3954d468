#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "Engine/Basics/Names.h"
#include "Engine/Graphics/Sprite.h"

struct SDL_Renderer;

namespace Engine {

enum class Blend { Normal, Additive, Multiply };
template<>
inline constexpr auto NamesOf<Blend> =
    Names<Blend>({{Blend::Normal, "Normal"}, {Blend::Additive, "Additive"}, {Blend::Multiply, "Multiply"}});

struct Vertex {
    Vector2 position;  ///< in world coordinates
    Colour colour;
    Vector2 spritePoint;  ///< from (0, 0) at the sprite's top left to (1, 1)
};

/// How a sprite fills a rectangle.
struct Filling {
    float pixelsPerUnit = 1;  ///< scale of borders and tiles, in sprite pixels per local unit; 1 in the interface
    Blend blend = Blend::Normal;
    bool isTiled = false;        ///< repeats the sprite at its own size, from the top left
    Rect shown{{0, 0}, {1, 1}};  ///< part of the rectangle that is drawn; (0, 0) is its lower left
};

/// Draws sprites and other shapes, one camera at a time. Collects triangles to save draw calls.
class Painter {
public:
    explicit Painter(SDL_Renderer* renderer);
    Atlas& GetAtlas() { return _atlas; }

    /// Starts drawing for a camera. The matrix maps the world to window pixels with y down.
    void Begin(const Matrix& worldToPixels);
    void End();
    const Matrix& ToPixels() const { return _view; }

    /// Draws a sprite into a rectangle of an object. The borders of the sprite are not stretched.
    void Draw(const Sprite& sprite, const Matrix& toWorld, Rect rect, Colour colour, const Filling& filling = {});

    /// Draws a plain rectangle.
    void Fill(const Matrix& toWorld, Rect rect, Colour colour, Blend blend = Blend::Normal);

    /// Draws triangles, given by three indices each, in the colours of their corners and optionally with a sprite.
    void Mesh(const Sprite* sprite, std::span<const Vertex> vertices, std::span<const int> indices,
              Blend blend = Blend::Normal);

    /// Draws a patch between four points of the window, in pixels: top left, top right, lower right, lower left.
    void Quad(const Patch& patch, const std::array<Vector2, 4>& pixels, Colour colour);

    /// Clips everything that is drawn afterwards to an axis-aligned rectangle of the world. Without one, nothing is
    /// clipped.
    void SetClip(std::optional<Rect> area);

private:
    struct Bytes {
        unsigned char r, g, b, a;
    };
    struct PixelVertex {  // in the format that SDL expects
        Vector2 position;
        Bytes colour;
        Vector2 texturePoint;
    };
    static Bytes ToBytes(Colour colour);

    bool IsOnScreen(const Matrix& toPixels, Rect rect) const;
    const Patch& PatchOf(const Sprite& sprite, float scale);
    void Use(const AtlasPage* page, Blend blend);
    void AddRect(const Matrix& toPixels, Rect rect, Rect textureArea, Bytes colour);
    void AddQuad(const std::array<Vector2, 4>& pixels, Rect textureArea, Bytes colour);
    void Flush();
    void DrawTriangles();

    SDL_Renderer* _renderer;
    Atlas _atlas;
    bool _isSoftware;  // true for SDL's software renderer
    Matrix _view;
    Vector2 _screen;
    const AtlasPage* _page = nullptr;
    Blend _blend = Blend::Normal;
    std::vector<PixelVertex> _vertices;
    std::vector<int> _indices;
    std::optional<Rect> _clip;
};

}  // namespace Engine
