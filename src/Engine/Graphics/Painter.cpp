#include "Engine/Graphics/Painter.h"

#include <SDL2/SDL.h>

#include <algorithm>

namespace Engine {

namespace {

unsigned char ToByte(float value) { return static_cast<unsigned char>(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f); }

SDL_BlendMode ToSdl(Blend blend) {
    switch (blend) {
        case Blend::Additive: return SDL_BLENDMODE_ADD;
        case Blend::Multiply: return SDL_BLENDMODE_MUL;
        default: return SDL_BLENDMODE_BLEND;
    }
}

}  // namespace

void Painter::Begin(const Matrix& worldToPixels) { _view = worldToPixels; }

void Painter::End() {
    SetClip({});
    Flush();
}

void Painter::Use(const Texture* texture, Blend blend) {
    if (texture == _texture && blend == _blend) return;
    Flush();
    _texture = texture;
    _blend = blend;
}

void Painter::Flush() {
    if (_indices.empty()) return;
    SDL_Texture* texture = _texture ? _texture->Handle() : nullptr;
    if (texture) SDL_SetTextureBlendMode(texture, ToSdl(_blend));
    else SDL_SetRenderDrawBlendMode(_renderer, ToSdl(_blend));
    const PixelVertex& first = _vertices.front();
    SDL_RenderGeometryRaw(_renderer, texture, &first.x, sizeof first, reinterpret_cast<const SDL_Color*>(&first.r), sizeof first,
                          &first.u, sizeof first, static_cast<int>(_vertices.size()), _indices.data(), static_cast<int>(_indices.size()), 4);
    _vertices.clear();
    _indices.clear();
}

void Painter::Mesh(const Texture* texture, std::span<const Vertex> vertices, std::span<const int> indices, Blend blend) {
    Use(texture, blend);
    const int first = static_cast<int>(_vertices.size());
    for (const Vertex& vertex : vertices) {
        const Vector2 pixel = _view * vertex.position;
        const Colour& c = vertex.colour;
        _vertices.push_back({pixel.x, pixel.y, ToByte(c.r), ToByte(c.g), ToByte(c.b), ToByte(c.a), vertex.texturePoint.x, vertex.texturePoint.y});
    }
    for (const int index : indices) _indices.push_back(first + index);
}

void Painter::Quad(const Texture* texture, const Matrix& toWorld, Rect place, Rect part, Colour colour, Blend blend) {
    const Vector2 max = place.Max(), partMax = part.Max();
    const Vertex corners[] = {{toWorld * Vector2{place.min.x, max.y}, colour, part.min},
                              {toWorld * max, colour, {partMax.x, part.min.y}},
                              {toWorld * Vector2{max.x, place.min.y}, colour, partMax},
                              {toWorld * place.min, colour, {part.min.x, partMax.y}}};
    constexpr int indices[] = {0, 1, 2, 0, 2, 3};
    Mesh(texture, corners, indices, blend);
}

void Painter::Fill(const Matrix& toWorld, Rect place, Colour colour, Blend blend) { Quad(nullptr, toWorld, place, {}, colour, blend); }

void Painter::Draw(const Sprite& sprite, const Matrix& toWorld, Rect place, Colour colour, float pixelsPerUnit, Blend blend) {
    const Vector2 texture = sprite.texture->size;
    if (!sprite.IsSliced()) {
        return Quad(sprite.texture.get(), toWorld, place, {sprite.part.min / texture, sprite.part.size / texture}, colour, blend);
    }
    // Three columns and three rows; the borders shrink together where the place is smaller than they are.
    const Sprite::Border& border = sprite.border;
    const float shrink = std::min({1.0f, place.size.x * pixelsPerUnit / std::max(border.left + border.right, 1.0f),
                                   place.size.y * pixelsPerUnit / std::max(border.top + border.bottom, 1.0f)});
    const float unit = shrink / pixelsPerUnit;
    const Vector2 detail = sprite.part.size / sprite.size;  // pixels of the texture for one of the sprite
    const float xs[] = {place.min.x, place.min.x + border.left * unit, place.Max().x - border.right * unit, place.Max().x};
    const float ys[] = {place.Max().y, place.Max().y - border.top * unit, place.min.y + border.bottom * unit, place.min.y};
    const Rect part = sprite.part;
    const float us[] = {part.min.x, part.min.x + border.left * detail.x, part.Max().x - border.right * detail.x, part.Max().x};
    const float vs[] = {part.min.y, part.min.y + border.top * detail.y, part.Max().y - border.bottom * detail.y, part.Max().y};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const Rect cell{{xs[column], ys[row + 1]}, {xs[column + 1] - xs[column], ys[row] - ys[row + 1]}};
            const Rect cellPart{Vector2{us[column], vs[row]} / texture, Vector2{us[column + 1] - us[column], vs[row + 1] - vs[row]} / texture};
            if (cell.size.x > 0 && cell.size.y > 0) Quad(sprite.texture.get(), toWorld, cell, cellPart, colour, blend);
        }
    }
}

void Painter::SetClip(std::optional<Rect> area) {
    if (area == _clip) return;
    Flush();
    _clip = area;
    if (!area) {
        SDL_RenderSetClipRect(_renderer, nullptr);
        return;
    }
    const Vector2 a = _view * area->min, b = _view * area->Max();
    const auto left = static_cast<int>(std::lround(std::min(a.x, b.x))), top = static_cast<int>(std::lround(std::min(a.y, b.y)));
    const SDL_Rect pixels{left, top, static_cast<int>(std::lround(std::max(a.x, b.x))) - left, static_cast<int>(std::lround(std::max(a.y, b.y))) - top};
    SDL_RenderSetClipRect(_renderer, &pixels);
}

}  // namespace Engine
