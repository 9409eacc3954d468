/*
 * Keeps an object's stored placement apart from the values derived from it, which are computed
 * only when read. Setters change a stored value and call `Invalidate`, which clears `_isResolved`
 * down the tree. Getters call `Resolve`, which brings the parents up to date first and then fills
 * in size, local position and world matrix. Both functions stop early because a resolved transform
 * never has an unresolved parent.
 */
#include "Engine/Scene/Transform.h"

#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

const Transform* Transform::Parent() const { return _owner.Parent() ? &_owner.Parent()->GetTransform() : nullptr; }

/// Marks the computed values of this transform and its descendants as outdated.
void Transform::Invalidate() {
    if (!_isResolved) return;  // the descendants are outdated, too
    _isResolved = false;
    // Reached only when valid values become outdated, so several changes without a read between
    // them report the object once.
    if (_hasRect) _owner.GetScene().CheckSizeLater(_owner);
    for (const auto& child : _owner.Children()) child->GetTransform().Invalidate();
}

/// Computes the values that depend on the parent, unless they are up to date.
void Transform::Resolve() const {
    if (_isResolved) return;
    const Transform* parent = Parent();
    if (parent) parent->Resolve();
    if (_hasRect) {
        // The parent's rectangle around its own pivot: a size of 200 by 100 and a pivot of (0.5,
        // 0.5) give a lower left corner of (-100, -50).
        const Rect outer =
            parent && parent->_hasRect ? Rect{parent->_pivot * parent->_size * -1, parent->_size} : Rect{};
        // Anchors 0 and 1 with a delta of -20 turn a parent width of 200 into 180. Equal anchors
        // leave just the delta.
        _size = (_anchorMax - _anchorMin) * outer.size + _sizeDelta;
        _localPosition = outer.min + (_anchorMin + (_anchorMax - _anchorMin) * _pivot) * outer.size + _anchoredPosition;
    } else {
        _localPosition = _position;
    }
    const Matrix local = Matrix::Of(_localPosition, _rotation, _scale);
    _toWorld = parent ? parent->_toWorld * local : local;
    _isResolved = true;
}

Vector2 Transform::LocalPosition() const {
    Resolve();
    return _localPosition;
}

void Transform::SetLocalPosition(Vector2 position) {
    // The local position of a rectangle is derived, so the difference goes into the anchored
    // position: from 30 to 50 adds 20.
    if (_hasRect) return SetAnchoredPosition(_anchoredPosition + position - LocalPosition());
    if (_position == position) return;
    _position = position;
    Invalidate();
}

void Transform::SetLocalRotation(float degrees) {
    if (_rotation == degrees) return;
    _rotation = degrees;
    Invalidate();
}

void Transform::SetLocalScale(Vector2 scale) {
    if (_scale == scale) return;
    _scale = scale;
    Invalidate();
}

void Transform::SetPosition(Vector2 position) {
    const Transform* parent = Parent();
    SetLocalPosition(parent ? parent->ToLocal(position) : position);
}

float Transform::Rotation() const {
    const Matrix& matrix = ToWorld();
    return std::atan2(matrix.right.y, matrix.right.x) * 180 / std::numbers::pi_v<float>;
}

// A world angle of 90 under a parent at 30 is stored as 60.
void Transform::SetRotation(float degrees) { SetLocalRotation(degrees - (Parent() ? Parent()->Rotation() : 0)); }

Vector2 Transform::Scale() const {
    const Matrix& matrix = ToWorld();
    // Lengths lose the sign, so mirroring is reported on y: a local scale of (-1, 1) without a
    // parent reads as (1, -1).
    const bool isMirrored = matrix.right.x * matrix.up.y - matrix.right.y * matrix.up.x < 0;
    return {matrix.right.Length(), isMirrored ? -matrix.up.Length() : matrix.up.Length()};
}

const Matrix& Transform::ToWorld() const {
    Resolve();
    return _toWorld;
}

void Transform::UseRect() {
    if (_hasRect) return;
    // `Invalidate` returns early on an outdated transform, and the new rectangle would then miss
    // its size check.
    Resolve();
    _hasRect = true;
    _anchoredPosition = _position;
    Invalidate();
}

void Transform::DropRect() {
    if (!std::exchange(_hasRect, false)) return;
    _position = {};
    Invalidate();
}

void Transform::SetAnchors(Vector2 min, Vector2 max) {
    _anchorMin = min;
    _anchorMax = max;
    Invalidate();
}

void Transform::SetPivot(Vector2 pivot) {
    _pivot = pivot;
    Invalidate();
}

void Transform::SetAnchoredPosition(Vector2 position) {
    if (_anchoredPosition == position) return;
    _anchoredPosition = position;
    Invalidate();
}

void Transform::SetSizeDelta(Vector2 delta) {
    if (_sizeDelta == delta) return;
    _sizeDelta = delta;
    Invalidate();
}

Vector2 Transform::Size() const {
    Resolve();
    return _size;
}

// Keeps the share that comes from the anchors: with a delta of -20 and a size of 180, asking for
// 150 sets the delta to -50.
void Transform::SetSize(Vector2 size) { SetSizeDelta(_sizeDelta + size - Size()); }

void Transform::Stretch(float left, float bottom, float right, float top) {
    SetAnchors({0, 0}, {1, 1});
    SetSizeDelta({-left - right, -bottom - top});
    SetAnchoredPosition({Lerp(left, -right, _pivot.x), Lerp(bottom, -top, _pivot.y)});
}

std::array<Vector2, 4> Transform::WorldCorners() const {
    const Rect rect = LocalRect();
    const Vector2 max = rect.Max();
    const Matrix& matrix = ToWorld();
    return {matrix * rect.min, matrix * Vector2{rect.min.x, max.y}, matrix * max, matrix * Vector2{max.x, rect.min.y}};
}

}  // namespace Engine
