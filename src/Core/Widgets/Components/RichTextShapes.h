#pragma once

#include "Core/Core.h"
#include "Engine/Text/Label.h"

namespace Core {

/// Moves the letters of the text beside it. Several on one text work one after another.
class RichTextShape : public Component {
    DESCRIBED(RichTextShape)
public:
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    virtual void Shape(std::span<Label::Letter> letters) = 0;
    void Renew();  ///< it shapes them in another way now

private:
    Handle _shaping;
};

/// Bends the text around a circle.
///
///     "RichTextCircleCurve": { "Radius": -700 }
class RichTextCircleCurve final : public RichTextShape {
    DESCRIBED(RichTextCircleCurve)
public:
    /// This point of the text stays where it is.
    Vector2 Pivot() const { return _pivot; }
    void SetPivot(Vector2 pivot) { Set(_pivot, pivot); }

    /// Below 0 the middle is the highest. 0 bends the text so over a quarter of a circle.
    float Radius() const { return _radius != 0 ? _radius : _ownRadius; }
    void SetRadius(float radius) { Set(_radius, radius); }

    /// Turns the circle around the pivot, in degrees.
    float Angle() const { return _angle; }
    void SetAngle(float angle) { Set(_angle, angle); }

    /// The circle's; to set it changes the angle, and the radius but for its sign.
    Vector2 Center() const { return _pivot + Matrix::Of({}, _angle, {1, 1}).up * Radius(); }
    void SetCenter(Vector2 center);

private:
    void Shape(std::span<Label::Letter> letters) override;
    template<class T> void Set(T& member, T value) {
        if (std::exchange(member, value) != value) Renew();
    }

    Vector2 _pivot;
    float _radius = 0;
    float _angle = 0;
    bool _allowDeformation = false;  // the letters themselves bend as well
    float _ownRadius = 0;            // that of a quarter
};

}  // namespace Core
