#include <algorithm>
#include <cmath>
#include <numbers>

#include "Core/Core.h"
#include "Engine/Text/Label.h"

namespace Core {

/// Bends the text beside it around a circle.
class RichTextCircleCurve final : public Component {
    DESCRIBED(RichTextCircleCurve)
public:
    void OnEnabled() override {
        Label* label = Owner().Get<Label>();
        if (!label) return;
        _bending = label->OnLaidOut.Listen([this, label] { Bend(label->Letters()); });
        label->LayOut();
    }
    void OnDisabled() override {
        _bending.Release();
        if (Label* label = Owner().Get<Label>()) label->LayOut();
    }

private:
    void Bend(std::span<Label::Letter> letters) const;

    Handle _bending;
    Vector2 _pivot;                  // this point of the text stays where it is
    float _radius = 0;               // below 0 the middle is the highest; 0 bends it so over a quarter of a circle
    float _angle = 0;                // turns the circle around the pivot
    bool _allowDeformation = false;  // the letters themselves bend as well
};
DESCRIBE(RichTextCircleCurve) {
    is.A<Component>();
    is.Stored<&RichTextCircleCurve::_pivot>("Pivot");
    is.Stored<&RichTextCircleCurve::_radius>("Radius");
    is.Stored<&RichTextCircleCurve::_angle>("Angle");
    is.Stored<&RichTextCircleCurve::_allowDeformation>("AllowDeformation");
}

void RichTextCircleCurve::Bend(std::span<Label::Letter> letters) const {
    if (letters.empty()) return;
    constexpr float pi = std::numbers::pi_v<float>;
    float left = letters[0].corners[0].x, right = left;
    for (const Label::Letter& letter : letters) {
        left = std::min(left, letter.corners[0].x);
        right = std::max(right, letter.corners[2].x);
    }
    const float radius = _radius != 0 ? _radius : (left - right) * 2 / pi;
    if (radius == 0) return;

    const Vector2 centre = _pivot + Matrix::Of({}, _angle, {1, 1}).up * radius;
    const auto onCircle = [&](Vector2 point) {
        const Matrix turned = Matrix::Of({}, _angle + (point.x - _pivot.x) / radius * 180 / pi, {1, 1});
        return Matrix{turned.right, turned.up, centre - turned.up * (radius - (point.y - _pivot.y))};
    };
    for (Label::Letter& letter : letters) {
        const Vector2 middle = (letter.corners[0] + letter.corners[2]) / 2;
        const Matrix place = onCircle(middle);
        for (Vector2& corner : letter.corners) {
            corner = _allowDeformation ? onCircle(corner).origin : place * (corner - middle);
        }
    }
}

}  // namespace Core
