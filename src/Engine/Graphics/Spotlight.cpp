#include "Engine/Graphics/Spotlight.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Engine {

DESCRIBE(Spotlight) {
    is.A<Visual>();
    is.Stored<&Spotlight::Center>("Center");
    is.Stored<&Spotlight::Radius>("Radius");
    is.Stored<&Spotlight::Softness>("Softness");
}

DESCRIBE(Cutout) {
    is.A<Visual>();
    is.Stored<&Cutout::Hole>("Hole");
    is.Stored<&Cutout::Rounding>("Rounding");
    is.Stored<&Cutout::Softness>("Softness");
}

namespace {

/// Fills a rectangle except for a hole with round corners, whose edge fades outwards.
void FillAround(Painter& painter, const Matrix& toWorld, Rect place, Rect hole, float rounding, float softness,
                Colour colour) {
    if (hole.size.x <= 0 || hole.size.y <= 0) return painter.Fill(toWorld, place, colour);
    const Vector2 holeEnd = hole.Max();
    rounding = std::clamp(rounding, 0.0f, std::min(hole.size.x, hole.size.y) / 2);
    const float pixels = std::max((painter.ToPixels() * toWorld).up.Length(), 0.001f);
    softness = std::max(softness, 1 / pixels);  // at least one pixel, for a smooth edge

    // Four plain rectangles around the bounds of the hole.
    const Vector2 end = place.Max(), from{std::clamp(hole.min.x - softness, place.min.x, end.x),
                                          std::clamp(hole.min.y - softness, place.min.y, end.y)};
    const Vector2 to{std::clamp(holeEnd.x + softness, from.x, end.x), std::clamp(holeEnd.y + softness, from.y, end.y)};
    painter.Fill(toWorld, {{place.min.x, to.y}, {place.size.x, end.y - to.y}}, colour);
    painter.Fill(toWorld, {place.min, {place.size.x, from.y - place.min.y}}, colour);
    painter.Fill(toWorld, {{place.min.x, from.y}, {from.x - place.min.x, to.y - from.y}}, colour);
    painter.Fill(toWorld, {{to.x, from.y}, {end.x - to.x, to.y - from.y}}, colour);

    // The area between these bounds and the hole. For each point on the edge of the hole: a transparent vertex, an
    // opaque one, and the nearest corner of the bounds.
    constexpr float farthest = 0.2f;  // largest distance in pixels between the round edge and its straight segments
    const float anglePerStep = 2 * std::acos(1 - std::min(farthest / ((rounding + softness) * pixels), 1.0f));
    const int stepsPerCorner = static_cast<int>(std::ceil(std::numbers::pi_v<float> / 2 / anglePerStep));
    std::vector<Vertex> vertices;
    std::vector<int> indices;
    const auto add = [&](Vector2 point, float alpha) {
        const Vector2 inside{std::clamp(point.x, place.min.x, end.x), std::clamp(point.y, place.min.y, end.y)};
        vertices.push_back({toWorld * inside, colour.WithAlpha(colour.a * alpha), {}});
    };
    for (int corner = 0; corner < 4; ++corner) {
        const Vector2 side{corner == 0 || corner == 3 ? 1.0f : -1.0f, corner < 2 ? 1.0f : -1.0f};
        const Vector2 outer = hole.Center() + side * (hole.size / 2 + Vector2{softness, softness});
        const Vector2 middle = hole.Center() + side * (hole.size / 2 - Vector2{rounding, rounding});
        for (int step = 0; step <= stepsPerCorner; ++step) {
            const float angle =
                (static_cast<float>(corner) + static_cast<float>(step) / static_cast<float>(stepsPerCorner)) *
                std::numbers::pi_v<float> / 2;
            // Where two corners meet, their vertices must be identical, or gaps appear between the triangles.
            const auto clean = [](float part) { return std::abs(part) < 1e-6f ? 0 : part; };
            const Vector2 direction{clean(std::cos(angle)), clean(std::sin(angle))};
            add(middle + direction * rounding, 0);
            add(middle + direction * (rounding + softness), 1);
            add(outer, 1);
        }
    }
    const int count = static_cast<int>(vertices.size());
    for (int at = 0; at < count; at += 3) {
        const int next = (at + 3) % count;
        indices.insert(indices.end(), {at, at + 1, next, next, at + 1, next + 1, at + 1, at + 2, next + 1});
    }
    painter.Mesh(nullptr, vertices, indices);
}

}  // namespace

void Spotlight::Draw(Painter& painter, Colour tint) {
    const Rect place = GetTransform().LocalRect();
    const float radius = std::max(Radius, 0.0f) * place.size.x;
    const Rect hole{place.min + Center * place.size - Vector2{radius, radius}, Vector2{radius, radius} * 2};
    FillAround(painter, GetTransform().ToWorld(), place, hole, radius, Softness * place.size.x, colour * tint);
}

Rect Cutout::HoleRect() const {
    if (!Hole) return {GetTransform().LocalRect().Center(), {}};
    const auto corners = Hole->GetTransform().WorldCorners();
    const Vector2 a = GetTransform().ToLocal(corners[0]), b = GetTransform().ToLocal(corners[2]);
    return {{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::abs(b.x - a.x), std::abs(b.y - a.y)}};
}

bool Cutout::Covers(Vector2 worldPoint) const {
    return Visual::Covers(worldPoint) && !HoleRect().Contains(GetTransform().ToLocal(worldPoint));
}

void Cutout::Draw(Painter& painter, Colour tint) {
    FillAround(painter, GetTransform().ToWorld(), GetTransform().LocalRect(), HoleRect(), Rounding, Softness,
               colour * tint);
}

}  // namespace Engine
