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

/// A hole with round corners, whose edge fades outwards.
struct Hole {
    Rect rect;
    float rounding;  // radius of the corners
    float softness;  // width of the edge
};

float PixelsPerLocalUnit(const Painter& painter, const Matrix& toWorld) {
    return std::max((painter.ToPixels() * toWorld).up.Length(), 0.001f);
}

/// Fills the area between a hole and the bounds of its soft edge. Nothing is drawn outside the rectangle.
void FillEdge(Painter& painter, const Matrix& toWorld, Rect rect, const Hole& hole, Colour colour) {
    constexpr float MaxDeviation = 0.2f;  // in pixels, of the straight segments from the round edge
    const float radius = (hole.rounding + hole.softness) * PixelsPerLocalUnit(painter, toWorld);
    const float anglePerStep = 2 * std::acos(1 - std::min(MaxDeviation / radius, 1.0f));
    const int stepsPerCorner = static_cast<int>(std::ceil(std::numbers::pi_v<float> / 2 / anglePerStep));

    // For each point on the edge of the hole: a transparent vertex, an opaque one, and the nearest corner of the
    // bounds.
    std::vector<Vertex> vertices;
    const auto add = [&, end = rect.Max()](Vector2 point, float alpha) {
        const Vector2 inside{std::clamp(point.x, rect.min.x, end.x), std::clamp(point.y, rect.min.y, end.y)};
        vertices.push_back({toWorld * inside, colour.WithAlpha(colour.a * alpha), {}});
    };
    for (int corner = 0; corner < 4; ++corner) {
        const Vector2 side{corner == 0 || corner == 3 ? 1.0f : -1.0f, corner < 2 ? 1.0f : -1.0f};
        const Vector2 outer = hole.rect.Center() + side * (hole.rect.size / 2 + Vector2{hole.softness, hole.softness});
        const Vector2 middle = hole.rect.Center() + side * (hole.rect.size / 2 - Vector2{hole.rounding, hole.rounding});
        for (int step = 0; step <= stepsPerCorner; ++step) {
            const float angle =
                (static_cast<float>(corner) + static_cast<float>(step) / static_cast<float>(stepsPerCorner)) *
                std::numbers::pi_v<float> / 2;
            // Where two corners meet, their vertices must be identical, or gaps appear between the triangles.
            const auto clean = [](float part) { return std::abs(part) < 1e-6f ? 0 : part; };
            const Vector2 direction{clean(std::cos(angle)), clean(std::sin(angle))};
            add(middle + direction * hole.rounding, 0);
            add(middle + direction * (hole.rounding + hole.softness), 1);
            add(outer, 1);
        }
    }
    std::vector<int> indices;
    const int count = static_cast<int>(vertices.size());
    for (int first = 0; first < count; first += 3) {
        const int next = (first + 3) % count;
        indices.insert(indices.end(),
                       {first, first + 1, next, next, first + 1, next + 1, first + 1, first + 2, next + 1});
    }
    painter.Mesh(nullptr, vertices, indices);
}

/// Fills a rectangle except for a hole.
void FillAround(Painter& painter, const Matrix& toWorld, Rect rect, Hole hole, Colour colour) {
    if (hole.rect.size.x <= 0 || hole.rect.size.y <= 0) return painter.Fill(toWorld, rect, colour);
    hole.rounding = std::clamp(hole.rounding, 0.0f, std::min(hole.rect.size.x, hole.rect.size.y) / 2);
    const float pixel = 1 / PixelsPerLocalUnit(painter, toWorld);
    hole.softness = std::max(hole.softness, pixel);  // at least one pixel, for a smooth edge

    // Four plain rectangles around the bounds of the hole.
    const Vector2 end = rect.Max(), holeEnd = hole.rect.Max();
    const Vector2 from{std::clamp(hole.rect.min.x - hole.softness, rect.min.x, end.x),
                       std::clamp(hole.rect.min.y - hole.softness, rect.min.y, end.y)};
    const Vector2 to{std::clamp(holeEnd.x + hole.softness, from.x, end.x),
                     std::clamp(holeEnd.y + hole.softness, from.y, end.y)};
    painter.Fill(toWorld, {{rect.min.x, to.y}, {rect.size.x, end.y - to.y}}, colour);
    painter.Fill(toWorld, {rect.min, {rect.size.x, from.y - rect.min.y}}, colour);
    painter.Fill(toWorld, {{rect.min.x, from.y}, {from.x - rect.min.x, to.y - from.y}}, colour);
    painter.Fill(toWorld, {{to.x, from.y}, {end.x - to.x, to.y - from.y}}, colour);
    FillEdge(painter, toWorld, rect, hole, colour);
}

}  // namespace

void Spotlight::Draw(Painter& painter, Colour tint) {
    const Rect rect = GetTransform().LocalRect();
    const float radius = std::max(Radius, 0.0f) * rect.size.x;
    const Rect hole{rect.min + Center * rect.size - Vector2{radius, radius}, Vector2{radius, radius} * 2};
    FillAround(painter, GetTransform().ToWorld(), rect, {hole, radius, Softness * rect.size.x}, colour * tint);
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
    FillAround(painter, GetTransform().ToWorld(), GetTransform().LocalRect(), {HoleRect(), Rounding, Softness},
               colour * tint);
}

}  // namespace Engine
