#include "Engine/Interface/Image.h"

#include <numbers>

namespace Engine {

DESCRIBE(Image) {
    is.A<Visual>();
    is.A<INaturalSize>();
    is.Stored<&Image::sprite>("Sprite");
    is.Stored<&Image::IsTiled>("IsTiled");
    is.Stored<&Image::KeepsAspect>("KeepsAspect");
    is.Stored<&Image::FillAmount>("FillAmount");
    is.Stored<&Image::FillOrigin>("FillOrigin");
    is.Stored<&Image::FillCentre>("FillCentre");
}

namespace {

/// Draws a sector of the picture, as a fan of triangles from the centre to the edge of the picture. It begins at
/// `begin` and covers `amount`, both in turns, clockwise from the top.
void DrawPie(Painter& painter, const Sprite& sprite, const Matrix& toWorld, Rect place, Colour colour, float begin,
             float amount, Vector2 centre) {
    constexpr int Steps = 48;
    const auto vertex = [&](Vector2 unit) {  // from (0, 0) to (1, 1)
        return Vertex{toWorld * (place.min + unit * place.size), colour, {unit.x, 1 - unit.y}};
    };
    const auto reach = [](float from, float way) { return std::abs(way) < 1e-6f ? 1e6f : ((way > 0) - from) / way; };
    std::vector<Vertex> vertices{vertex(centre)};
    std::vector<int> indices;
    for (int step = 0; step <= Steps; ++step) {
        const float turns = begin + amount * static_cast<float>(step) / Steps;
        const Vector2 way{std::sin(2 * std::numbers::pi_v<float> * turns),
                          std::cos(2 * std::numbers::pi_v<float> * turns)};
        vertices.push_back(vertex(centre + way * std::min(reach(centre.x, way.x), reach(centre.y, way.y))));
        if (step > 0) indices.insert(indices.end(), {0, step, step + 1});
    }
    painter.Mesh(&sprite, vertices, indices);
}

}  // namespace

void Image::Draw(Painter& painter, Colour tint) {
    const Colour seen = colour * tint;
    const float amount = std::clamp(FillAmount, 0.0f, 1.0f);
    if (seen.a <= 0 || amount <= 0) return;
    const Matrix& toWorld = GetTransform().ToWorld();
    Rect place = GetTransform().LocalRect();
    if (sprite && KeepsAspect) {
        const Vector2 fit = place.size / sprite->size;
        const Vector2 size = sprite->size * std::min(fit.x, fit.y);
        place = {place.Center() - size / 2, size};
    } else if (sprite && place.size.x > 0 && place.size.y > 0) {  // a progress bar near 0 still shows both of its ends
        const Sprite::Border& border = sprite->border;
        const Vector2 min{border.left + border.right, border.top + border.bottom}, pivot = GetTransform().Pivot();
        const Vector2 more{std::max(min.x - place.size.x, 0.0f), std::max(min.y - place.size.y, 0.0f)};
        place = {place.min - more * pivot, place.size + more};
    }
    if (sprite && amount < 1 && FillOrigin >= FillFrom::Clockwise) {
        const float begin = FillOrigin == FillFrom::Clockwise ? 0 : 0.5f;
        return DrawPie(painter, *sprite, toWorld, place, seen, begin, amount, FillCentre);
    }

    Vector2 begin{0, 0}, end{1, 1};
    if (FillOrigin == FillFrom::Left) end.x = amount;
    if (FillOrigin == FillFrom::Right) begin.x = 1 - amount;
    if (FillOrigin == FillFrom::Bottom) end.y = amount;
    if (FillOrigin == FillFrom::Top) begin.y = 1 - amount;
    const Rect shown{begin, end - begin};
    if (sprite)
        painter.Draw(*sprite, toWorld, place, seen, {.isTiled = IsTiled, .shown = shown});
    else
        painter.Fill(toWorld, {place.min + shown.min * place.size, shown.size * place.size}, seen);
}

}  // namespace Engine
