/*
 * Moves the corners of a label's letters after each layout: around a circle, along a curve or into
 * a slant. While enabled, the base listens to the label's layout signal and hands the letters to
 * Shape. A changed parameter is applied by laying the label out again, which brings control back
 * to Shape. The circle asks for this in its setters, while the curve and the slant look for a
 * changed value in each late update.
 */
#include "Core/Widgets/Components/RichTextShapes.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Engine/Basics/Curve.h"

namespace Core {

DESCRIBE(RichTextShape) { is.A<Component>(); }
DESCRIBE(RichTextCircleCurve) {
    is.A<RichTextShape>();
    is.Stored<&RichTextCircleCurve::_pivot>("Pivot");
    is.Stored<&RichTextCircleCurve::_radius>("Radius");
    is.Stored<&RichTextCircleCurve::_angle>("Angle");
    is.Stored<&RichTextCircleCurve::_allowDeformation>("AllowDeformation");
}

namespace {

constexpr float Degree = std::numbers::pi_v<float> / 180;

}  // namespace

void RichTextShape::OnEnabled() {
    Label* label = Owner().Get<Label>();
    if (!label) return;
    // Shape is never called without letters; the circle's search for the outermost ones needs at
    // least one.
    _shaping = label->OnLaidOut.Listen([this, label] {
        if (!label->Letters().empty()) Shape(label->Letters());
    });
    // Text that was laid out before would otherwise stay unshaped until its next layout.
    label->LayOut();
}

void RichTextShape::OnDisabled() {
    // Released first, so that the layout below no longer reaches Shape.
    _shaping.Release();
    Reshape();
}

void RichTextShape::Reshape() {
    if (Label* label = Owner().Get<Label>()) label->LayOut();
}

// ---- A circle ------------------------------------------------------------------------------------------------------

void RichTextCircleCurve::SetCenter(Vector2 center) {
    const Vector2 toCenter = center - _pivot;
    const bool isBelow = Radius() < 0;
    // At angle 0 the centre lies straight above the pivot, or below it with a negative radius. A
    // centre at (0, -700) from the pivot gives -90 - 90 + 180 = 0 degrees and the radius -700.
    const float angle = std::atan2(toCenter.y, toCenter.x) / Degree - 90 + (isBelow ? 180 : 0);
    SetAngle(angle > 180 ? angle - 360 : angle);
    SetRadius(isBelow ? -toCenter.Length() : toCenter.Length());
}

void RichTextCircleCurve::Shape(std::span<Label::Letter> letters) {
    const auto left = std::ranges::min(letters, {}, [](const auto& letter) { return letter.corners[0].x; });
    const auto right = std::ranges::max(letters, {}, [](const auto& letter) { return letter.corners[2].x; });
    // A quarter of a circle is radius * pi / 2 long, so a text 314 wide gets about -200. This must
    // precede the call of Radius(), which falls back to it.
    _defaultRadius = (left.corners[0].x - right.corners[2].x) * 2 / std::numbers::pi_v<float>;
    const float radius = Radius();
    // Happens if no radius is set and the text has no width; the division below needs another
    // value.
    if (radius == 0) return;

    // Turns the distance from the pivot along the line into an arc: with radius 200, a point 314
    // to the right is turned by about 90 degrees. The height over the pivot is kept as a distance
    // from the circle.
    const auto onCircle = [&, centre = Center()](Vector2 point) {
        const Matrix turned = Matrix::Of({}, _angle + (point.x - _pivot.x) / radius / Degree, {1, 1});
        return Matrix{turned.right, turned.up, centre - turned.up * (radius - (point.y - _pivot.y))};
    };
    for (Label::Letter& letter : letters) {
        const Vector2 middle = (letter.corners[0] + letter.corners[2]) / 2;
        const Matrix transform = onCircle(middle);
        for (Vector2& corner : letter.corners) {
            // Mapping each corner by itself bends the letter; one transform for all four only
            // moves and turns it.
            corner = _allowDeformation ? onCircle(corner).origin : transform * (corner - middle);
        }
    }
}

// ---- A curve drawn by a designer -----------------------------------------------------------------------------------

/// Raises the letters along a curve that runs from 0 to 1 over the width of the text's rectangle.
///
///     "RichTextCurve": { "Curve": [[0, 0], [0.5, 1], [1, 0]], "Scale": 40 }
class RichTextCurve final : public RichTextShape {
    DESCRIBED(RichTextCurve)
    void OnLateUpdate() override {
        if (std::exchange(_lastScale, _scale) != _scale) Reshape();
    }
    void Shape(std::span<Label::Letter> letters) override {
        constexpr float Step = 0.0001f;
        const Rect area = GetTransform().LocalRect();
        if (area.size.x <= 0) return;
        for (Label::Letter& letter : letters) {
            const Vector2 foot{(letter.corners[0].x + letter.corners[2].x) / 2, letter.baseline};
            const float position = (foot.x - area.min.x) / area.size.x;
            const float height = _curve.At(position) * _scale, next = _curve.At(position + Step) * _scale;
            // The slope comes from a second sample slightly further along: a rise equal to the
            // distance between them turns the letter by 45 degrees.
            const float slope = std::atan2(next - height, area.size.x * Step) / Degree;
            const Matrix transform = Matrix::Of(foot + Vector2{0, height}, slope, {1, 1});
            for (Vector2& corner : letter.corners) corner = transform * (corner - foot);
        }
    }

    Curve _curve{{.time = 0, .value = 0}, {.time = 0.5f, .value = 0.5f}, {.time = 1, .value = 0}};
    float _scale = 10;  // an animation may change it
    float _lastScale = 10;
};
DESCRIBE(RichTextCurve) {
    is.A<RichTextShape>();
    is.Stored<&RichTextCurve::_curve>("Curve");
    is.Stored<&RichTextCurve::_scale>("Scale");
}

// ---- A slant -------------------------------------------------------------------------------------------------------

/// Slants the letters to the right by an angle in degrees.
///
///     "RichTextSkew": { "Angle": 12 }
class RichTextSkew final : public RichTextShape {
    DESCRIBED(RichTextSkew)
    void OnLateUpdate() override {
        if (std::exchange(_lastAngle, _angle) != _angle) Reshape();
    }
    void Shape(std::span<Label::Letter> letters) override {
        // The shift per unit of height: at 12 degrees, a corner 20 above the baseline moves about
        // 4.25 to the right, and one below it moves left.
        const float lean = std::tan(_angle * Degree);
        for (Label::Letter& letter : letters) {
            for (Vector2& corner : letter.corners) corner.x += lean * (corner.y - letter.baseline);
        }
    }

    float _angle = 0;  // an animation may change it
    float _lastAngle = 0;
};
DESCRIBE(RichTextSkew) {
    is.A<RichTextShape>();
    is.Stored<&RichTextSkew::_angle>("Angle");
}

}  // namespace Core
