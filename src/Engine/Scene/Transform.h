#pragma once

#include <array>

#include "Engine/Basics/Geometry.h"

namespace Engine {

class SceneObject;

/// Where an object is, how it is turned and scaled, and, in the interface, how large it is.
///
/// An object of the interface has a rectangle. Its anchors are two points of the parent's rectangle, from (0, 0) at the
/// lower left to (1, 1) at the upper right. Where they differ, the rectangle stretches with the parent.
class Transform {
public:
    explicit Transform(SceneObject& owner) : _owner(owner) {}
    Transform(const Transform&) = delete;
    Transform& operator=(const Transform&) = delete;

    SceneObject& Owner() const { return _owner; }

    // ---- As the parent sees it ----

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

    /// Makes this an object of the interface: centred on its parent and 100 by 100 large, until told otherwise.
    void UseRect();

    /// Makes it a thing of the world, in the measure of its parent.
    void DropRect();

    Vector2 AnchorMin() const { return _anchorMin; }
    Vector2 AnchorMax() const { return _anchorMax; }
    void SetAnchors(Vector2 min, Vector2 max);
    Vector2 Pivot() const { return _pivot; }
    void SetPivot(Vector2 pivot);

    /// The pivot's place, measured from where the anchors put it.
    Vector2 AnchoredPosition() const { return _anchoredPosition; }
    void SetAnchoredPosition(Vector2 position);

    /// How much larger the rectangle is than the space between its anchors.
    Vector2 SizeDelta() const { return _sizeDelta; }
    void SetSizeDelta(Vector2 delta);

    Vector2 Size() const;
    void SetSize(Vector2 size);  ///< whatever the anchors are

    /// Fills the parent, but for margins in the order left, bottom, right, top.
    void Stretch(float left = 0, float bottom = 0, float right = 0, float top = 0);

    /// In local coordinates; the pivot is at (0, 0).
    Rect LocalRect() const { return {_pivot * Size() * -1, Size()}; }

    /// Lower left, upper left, upper right, lower right.
    std::array<Vector2, 4> WorldCorners() const;

private:
    friend class SceneObject;
    friend class Scene;
    void Changed();
    void Resolve() const;
    const Transform* Parent() const;

    SceneObject& _owner;
    Vector2 _position;
    float _rotation = 0;
    Vector2 _scale{1, 1};

    bool _hasRect = false;
    Vector2 _anchorMin{0.5f, 0.5f};
    Vector2 _anchorMax{0.5f, 0.5f};
    Vector2 _pivot{0.5f, 0.5f};
    Vector2 _anchoredPosition;
    Vector2 _sizeDelta{100, 100};

    mutable bool _isResolved = false;  // never true beneath one that is not
    mutable Vector2 _size;
    mutable Vector2 _placed;
    mutable Matrix _toWorld;
    Vector2 _announcedSize;
};

}  // namespace Engine
