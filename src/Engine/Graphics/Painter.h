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
    Vector2 position;  ///< in the world
    Colour colour;
    Vector2 spritePoint;  ///< from (0, 0) at the sprite's top left to (1, 1)
};

/// How a sprite fills its place.
struct Filling {
    float pixelsPerUnit = 1;  ///< how large borders and tiles are: 1 in the interface
    Blend blend = Blend::Normal;
    bool isTiled = false;        ///< repeats itself from the top left, in its own size
    Rect shown{{0, 0}, {1, 1}};  ///< the part of the place that is drawn; (0, 0) is its lower left
};

/// Draws triangles for one camera after another, many at a time.
class Painter {
public:
    explicit Painter(SDL_Renderer* renderer);
    Atlas& GetAtlas() { return _atlas; }

    /// From now on, points of the world land on the screen through this matrix (in pixels, y down).
    void Begin(const Matrix& worldToPixels);
    void End();
    const Matrix& ToPixels() const { return _view; }

    /// A sprite that fills a rectangle of an object. One with borders stretches between them.
    void Draw(const Sprite& sprite, const Matrix& toWorld, Rect place, Colour colour, const Filling& filling = {});

    /// A plain rectangle.
    void Fill(const Matrix& toWorld, Rect place, Colour colour, Blend blend = Blend::Normal);

    /// Any triangles, three indices each, in one colour a corner or with a sprite on them.
    void Mesh(const Sprite* sprite, std::span<const Vertex> vertices, std::span<const int> indices,
              Blend blend = Blend::Normal);

    /// A patch between four points of the screen: top left, top right, lower right, lower left.
    void Quad(const Patch& patch, const std::array<Vector2, 4>& pixels, Colour colour);

    /// Nothing is drawn outside this upright rectangle of the world, until another or none is set.
    void SetClip(std::optional<Rect> area);

private:
    struct Bytes {
        unsigned char r, g, b, a;
    };
    struct PixelVertex {  // as SDL wants it
        Vector2 position;
        Bytes colour;
        Vector2 texturePoint;
    };
    static Bytes ToBytes(Colour colour);

    bool IsSeen(const Matrix& toPixels, Rect place) const;
    const Patch& PatchOf(const Sprite& sprite, float scale);
    void Use(const AtlasPage* page, Blend blend);
    void Add(const Matrix& toPixels, Rect place, Rect part, Bytes colour);
    void Flush();

    SDL_Renderer* _renderer;
    Atlas _atlas;
    bool _knowsWholePixelsOnly;  // as a renderer without a graphics card
    Matrix _view;
    Vector2 _screen;
    const AtlasPage* _page = nullptr;
    Blend _blend = Blend::Normal;
    std::vector<PixelVertex> _vertices;
    std::vector<int> _indices;
    std::optional<Rect> _clip;
};

}  // namespace Engine
