/*
 * Draws a sprite or a plain rectangle, either whole or only the part given by FillAmount. Draw
 * first settles the rectangle, by fitting the sprite's proportions or by making room for its
 * borders, and then selects the kind of fill. A clockwise fill of a sprite becomes a mesh in
 * DrawPie, and straight fills pass the visible part on as fractions of the rectangle.
 */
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
void DrawPie(Painter& painter, const Sprite& sprite, const Matrix& toWorld, Rect rect, Colour colour, float begin,
             float amount, Vector2 centre) {
    constexpr int Steps = 48;
    const auto vertex = [&](Vector2 unit) {  // from (0, 0) to (1, 1)
        return Vertex{toWorld * (rect.min + unit * rect.size), colour, {unit.x, 1 - unit.y}};
    };
    const auto distanceToEdge = [](float from, float step) {  // on one axis
        // The distance to the side that the ray is heading for: 1 if it goes up the axis,
        // otherwise 0. A ray almost parallel to that side gets a huge distance, so that the other
        // axis decides. From the centre (0.5, 0.5) straight up, x gives 1e6 and y gives 0.5.
        return std::abs(step) < 1e-6f ? 1e6f : ((step > 0) - from) / step;
    };
    std::vector<Vertex> vertices{vertex(centre)};
    std::vector<int> indices;
    for (int step = 0; step <= Steps; ++step) {
        const float turns = begin + amount * static_cast<float>(step) / Steps;
        const Vector2 direction{std::sin(2 * std::numbers::pi_v<float> * turns),
                                std::cos(2 * std::numbers::pi_v<float> * turns)};
        const float distance = std::min(distanceToEdge(centre.x, direction.x), distanceToEdge(centre.y, direction.y));
        vertices.push_back(vertex(centre + direction * distance));
        // Vertex 0 is the centre and the edge point of a step has the index step + 1, so the first
        // triangle is 0, 1, 2.
        if (step > 0) indices.insert(indices.end(), {0, step, step + 1});
    }
    painter.Mesh(&sprite, vertices, indices);
}

}  // namespace

void Image::Draw(Painter& painter, Colour tint) {
    const Colour tinted = colour * tint;
    const float amount = std::clamp(FillAmount, 0.0f, 1.0f);
    if (tinted.a <= 0 || amount <= 0) return;
    const Matrix& toWorld = GetTransform().ToWorld();
    Rect rect = GetTransform().LocalRect();
    if (sprite && KeepsAspect) {
        // A sprite of 50 x 50 in a rectangle of 200 x 100 has the factors 4 and 2; the smaller one
        // makes it 100 x 100.
        const Vector2 fit = rect.size / sprite->size;
        const Vector2 size = sprite->size * std::min(fit.x, fit.y);
        rect = {rect.Center() - size / 2, size};
    } else if (sprite && rect.size.x > 0 && rect.size.y > 0) {  // a progress bar near 0 still shows both of its ends
        const Sprite::Border& border = sprite->border;
        const Vector2 min{border.left + border.right, border.top + border.bottom}, pivot = GetTransform().Pivot();
        // The rectangle grows around its pivot: with borders of 12 on both sides and a width of
        // 10, 14 are missing, and a pivot of 0.5 moves the left edge by 7.
        const Vector2 missing{std::max(min.x - rect.size.x, 0.0f), std::max(min.y - rect.size.y, 0.0f)};
        rect = {rect.min - missing * pivot, rect.size + missing};
    }
    // The comparison relies on both clockwise values being the last ones in FillFrom.
    if (sprite && amount < 1 && FillOrigin >= FillFrom::Clockwise) {
        const float begin = FillOrigin == FillFrom::Clockwise ? 0 : 0.5f;
        return DrawPie(painter, *sprite, toWorld, rect, tinted, begin, amount, FillCentre);
    }

    Vector2 begin{0, 0}, end{1, 1};
    // For example, an amount of 0.25 from the right shows the part from 0.75 to 1.
    if (FillOrigin == FillFrom::Left) end.x = amount;
    if (FillOrigin == FillFrom::Right) begin.x = 1 - amount;
    if (FillOrigin == FillFrom::Bottom) end.y = amount;
    if (FillOrigin == FillFrom::Top) begin.y = 1 - amount;
    const Rect shown{begin, end - begin};
    if (sprite)
        painter.Draw(*sprite, toWorld, rect, tinted, {.isTiled = IsTiled, .shown = shown});
    else
        painter.Fill(toWorld, {rect.min + shown.min * rect.size, shown.size * rect.size}, tinted);
}

}  // namespace Engine
