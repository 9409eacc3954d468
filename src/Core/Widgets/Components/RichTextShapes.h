#pragma once

#include "Core/Core.h"
#include "Engine/Text/Label.h"

namespace Core {

/// Base of components that move the letters of the label on the same object. If there are several, they are applied one
/// after another.
class RichTextShape : public Component {
    DESCRIBED(RichTextShape)
public:
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    virtual void Shape(std::span<Label::Letter> letters) = 0;
    void Reshape();  ///< call after a change, to shape the letters again

private:
    Handle _shaping;
};

/// Bends the text around a circle.
///
///     "RichTextCircleCurve": { "Radius": -700 }
class RichTextCircleCurve final : public RichTextShape {
    DESCRIBED(RichTextCircleCurve)
public:
    /// The point of the text that keeps its position.
    Vector2 Pivot() const { return _pivot; }
    void SetPivot(Vector2 pivot) { Set(_pivot, pivot); }

    /// Radius of the circle. With a negative radius, the middle of the text is at the top. With 0, the text covers a
    /// quarter of such a circle.
    float Radius() const { return _radius != 0 ? _radius : _defaultRadius; }
    void SetRadius(float radius) { Set(_radius, radius); }

    /// Rotation of the circle around the pivot, in degrees.
    float Angle() const { return _angle; }
    void SetAngle(float angle) { Set(_angle, angle); }

    /// The centre of the circle. Setting it changes the angle and the radius, but not the sign of the radius.
    Vector2 Center() const { return _pivot + Matrix::Of({}, _angle, {1, 1}).up * Radius(); }
    void SetCenter(Vector2 center);

private:
    void Shape(std::span<Label::Letter> letters) override;
    template<class T> void Set(T& member, T value) {
        if (std::exchange(member, value) != value) Reshape();
    }

    Vector2 _pivot;
    float _radius = 0;
    float _angle = 0;
    bool _allowDeformation = false;  // also bends the letters themselves
    float _defaultRadius = 0;        // radius at which the text covers a quarter of a circle
};

}  // namespace Core
