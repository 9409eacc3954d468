#pragma once

#include <array>

#include "Engine/Basics/Geometry.h"

namespace Engine {

class SceneObject;

/// The position, rotation and scale of an object, and the rectangle of an object of the interface.
///
/// The anchors of a rectangle are two points of the parent's rectangle, from (0, 0) at the lower left to (1, 1) at the
/// upper right. Where they differ, the rectangle stretches with the parent.
class Transform {
public:
    explicit Transform(SceneObject& owner) : _owner(owner) {}
    Transform(const Transform&) = delete;
    Transform& operator=(const Transform&) = delete;

    SceneObject& Owner() const { return _owner; }

    // ---- Relative to the parent ----

    Vector2 LocalPosition() const;
    void SetLocalPosition(Vector2 position);
    float LocalRotation() const { return _rotation; }
    void SetLocalRotation(float degrees);
    Vector2 LocalScale() const { return _scale; }
    void SetLocalScale(Vector2 scale);
    void SetLocalScale(float scale) { SetLocalScale({scale, scale}); }

    // ---- In the world ----

    Vector2 Position() const { return ToWorld().origin; }
    void SetPosition(Vector2 position);
    float Rotation() const;
    void SetRotation(float degrees);
    Vector2 Scale() const;
    const Matrix& ToWorld() const;
    Vector2 ToWorld(Vector2 localPoint) const { return ToWorld() * localPoint; }
    Vector2 ToLocal(Vector2 worldPoint) const { return ToWorld().Inverse() * worldPoint; }

    // ---- The rectangle ----

    bool HasRect() const { return _hasRect; }

    /// Gives the object a rectangle, which makes it part of the interface. By default it is centred in its parent and
    /// has a size of 100 by 100.
    void UseRect();

    /// Removes the rectangle, which makes the object part of the world, at the parent's origin and in its units.
    void DropRect();

    Vector2 AnchorMin() const { return _anchorMin; }
    Vector2 AnchorMax() const { return _anchorMax; }
    void SetAnchors(Vector2 min, Vector2 max);
    Vector2 Pivot() const { return _pivot; }
    void SetPivot(Vector2 pivot);

    /// The pivot's distance from the position that the anchors give it.
    Vector2 AnchoredPosition() const { return _anchoredPosition; }
    void SetAnchoredPosition(Vector2 position);

    /// How much larger the rectangle is than the area between its anchors.
    Vector2 SizeDelta() const { return _sizeDelta; }
    void SetSizeDelta(Vector2 delta);

    Vector2 Size() const;
    void SetSize(Vector2 size);  ///< the actual size, regardless of the anchors

    /// Fills the parent except for these margins.
    void Stretch(float left = 0, float bottom = 0, float right = 0, float top = 0);

    /// The rectangle in local coordinates, in which the pivot is at (0, 0).
    Rect LocalRect() const { return {_pivot * Size() * -1, Size()}; }

    /// In the order lower left, upper left, upper right, lower right.
    std::array<Vector2, 4> WorldCorners() const;

private:
    friend class SceneObject;
    friend class Scene;
    void Invalidate();
    void Resolve() const;
    const Transform* Parent() const;

    SceneObject& _owner;
    Vector2 _position;  // relative to the parent; not used with a rectangle
    float _rotation = 0;
    Vector2 _scale{1, 1};

    bool _hasRect = false;
    Vector2 _anchorMin{0.5f, 0.5f};
    Vector2 _anchorMax{0.5f, 0.5f};
    Vector2 _pivot{0.5f, 0.5f};
    Vector2 _anchoredPosition;
    Vector2 _sizeDelta{100, 100};

    mutable bool _isResolved = false;  // the values below are valid; never true if the parent's is false
    mutable Vector2 _size;
    mutable Vector2 _localPosition;  // of the pivot
    mutable Matrix _toWorld;
    Vector2 _announcedSize;  // at the last call of `OnRectChanged`
};

}  // namespace Engine
