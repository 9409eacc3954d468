#pragma once

#include <optional>
#include <span>
#include <vector>

#include "Engine/Graphics/Sprite.h"

struct SDL_Renderer;

namespace Engine {

enum class Blend { Normal, Additive, Multiply };

struct Vertex {
    Vector2 position;  ///< in the world
    Colour colour;
    Vector2 texturePoint;  ///< from (0, 0) at the top left to (1, 1)
};

/// Draws triangles for one camera after another, many at a time. Whatever shares a texture and a blend in a row costs
/// one call of the graphics card.
class Painter {
public:
    explicit Painter(SDL_Renderer* renderer) : _renderer(renderer) {}

    /// From now on, points of the world land on the screen through this matrix (in pixels, y down).
    void Begin(const Matrix& worldToPixels);
    void End();

    /// A sprite that fills a rectangle of an object. One with borders stretches between them; `pixelsPerUnit` tells how
    /// large they are (1 in the interface).
    void Draw(const Sprite& sprite, const Matrix& toWorld, Rect place, Colour colour, float pixelsPerUnit = 1, Blend blend = Blend::Normal);

    /// A plain rectangle.
    void Fill(const Matrix& toWorld, Rect place, Colour colour, Blend blend = Blend::Normal);

    /// Any triangles, three indices each.
    void Mesh(const Texture* texture, std::span<const Vertex> vertices, std::span<const int> indices, Blend blend = Blend::Normal);

    /// Nothing is drawn outside this upright rectangle of the world, until another or none is set.
    void SetClip(std::optional<Rect> area);

private:
    struct PixelVertex {  // as SDL wants it
        float x, y;
        unsigned char r, g, b, a;
        float u, v;
    };
    void Quad(const Texture* texture, const Matrix& toWorld, Rect place, Rect part, Colour colour, Blend blend);
    void Use(const Texture* texture, Blend blend);
    void Flush();

    SDL_Renderer* _renderer;
    Matrix _view;
    const Texture* _texture = nullptr;
    Blend _blend = Blend::Normal;
    std::vector<PixelVertex> _vertices;
    std::vector<int> _indices;
    std::optional<Rect> _clip;
};

}  // namespace Engine
