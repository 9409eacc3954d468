/*
 * Records where the object has been and draws a band through these points that changes width and
 * colour with their age. `OnLateUpdate` ages and removes points before it adds the current
 * position, so the newest is last with age 0. `Draw` turns each point into a row of four vertices
 * and joins neighbouring rows.
 */
#include "Engine/Graphics/Trail.h"

#include <algorithm>

#include "Engine/Loop/Loop.h"

namespace Engine {

DESCRIBE(Trail) {
    is.A<Visual>();
    is.Stored<&Trail::Time>("Time");
    is.Stored<&Trail::Width>("Width");
    is.Stored<&Trail::EndWidth>("EndWidth");
    is.Stored<&Trail::Colours>("Colours");
    is.Stored<&Trail::blend>("Blend");
}

void Trail::OnLateUpdate() {
    for (Point& point : _points) point.age += Current<Loop>().DeltaTime();
    std::erase_if(_points, [&](const Point& point) { return point.age > Time; });
    const Vector2 position = GetTransform().Position();
    constexpr float MinDistance = 0.001f;
    // While the object rests, its last point stays young instead of being repeated, since equal
    // points would give the band no direction. Slow movement adds up, because the stored position
    // is kept.
    if (!_points.empty() && (position - _points.back().position).Length() < MinDistance)
        _points.back().age = 0;
    else
        _points.push_back({position, 0});
}

void Trail::Draw(Painter& painter, Colour tint) {
    if (_points.size() < 2) return;
    const float pixel = PixelLength() * GetTransform().Scale().x;
    _vertices.clear();
    _indices.clear();
    for (size_t index = 0; index < _points.size(); ++index) {
        // The direction runs from the previous point to the next one; at either end, the point
        // itself replaces the missing neighbour.
        const Vector2 along =
            _points[std::min(index + 1, _points.size() - 1)].position - _points[index > 0 ? index - 1 : 0].position;
        // The lower limit avoids a division by zero when the object returns to the same place and
        // both neighbours coincide.
        const Vector2 side = Vector2{-along.y, along.x} / std::max(along.Length(), 0.0001f);
        const float progress = std::min(_points[index].age / Time, 1.0f);
        // Halfway through its time, a width of 40 with an end width of 0 gives 20 pixels, so 10 on
        // each side.
        const float half = Lerp(Width, EndWidth, progress) * pixel / 2;
        const Colour pointColour =
            (Colours.empty() ? Colour{}.WithAlpha(1 - progress) : ColourAt(Colours, progress)) * colour * tint;
        // The outermost pixels fade, so that the edges are smooth.
        for (const auto& [distance, alpha] :
             {std::pair{half + pixel, 0.0f}, {half, pointColour.a}, {-half, pointColour.a}, {-half - pixel, 0.0f}}) {
            _vertices.push_back({_points[index].position + side * distance, pointColour.WithAlpha(alpha), {}});
        }
        if (index == 0) continue;
        const int first = static_cast<int>(_vertices.size()) - 4;
        // Joins this row to the previous one by three bands of two triangles. For the second
        // point, `first` is 4, and the first band uses vertices 0, 1, 4 and 1, 5, 4.
        for (int band = first; band < first + 3; ++band)
            _indices.insert(_indices.end(), {band - 4, band - 3, band, band - 3, band + 1, band});
    }
    painter.Mesh(nullptr, _vertices, _indices, blend);
}

}  // namespace Engine
