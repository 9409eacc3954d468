#pragma once

#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// A touch, or the mouse: what its handlers are told.
struct PointerEvent {
    int id = 0;
    Vector2 position;  ///< on the screen, in pixels from the lower left corner
    Vector2 delta;     ///< since the last event of this pointer
    Vector2 pressedAt;
    SceneObject* target = nullptr;  ///< the topmost thing under the pointer

    /// The same as an object sees them, through the camera that shows it.
    Vector2 PositionOn(const SceneObject& object) const;
    Vector2 DeltaOn(const SceneObject& object) const;
};

// What a component implements to be told. The topmost target's own components are asked first, then those of the
// objects around it; one that is not active is passed over.

class IPointerDownHandler {
public:
    virtual ~IPointerDownHandler() = default;
    virtual void OnPointerDown(const PointerEvent& event) = 0;
};
/// Told wherever the pointer is lifted, also when something else takes it over.
class IPointerUpHandler {
public:
    virtual ~IPointerUpHandler() = default;
    virtual void OnPointerUp(const PointerEvent& event) = 0;
};
/// Pressed and lifted on the same thing, without dragging anything meanwhile.
class IPointerClickHandler {
public:
    virtual ~IPointerClickHandler() = default;
    virtual void OnPointerClick(const PointerEvent& event) = 0;
};
/// The pointer is over the object or anything beneath it. A touch leaves when it is lifted.
class IPointerHoverHandler {
public:
    virtual ~IPointerHoverHandler() = default;
    virtual void OnPointerEnter(const PointerEvent&) {}
    virtual void OnPointerExit(const PointerEvent&) {}
};
class IDragHandler {
public:
    virtual ~IDragHandler() = default;
    virtual void OnBeginDrag(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent& event) = 0;
    virtual void OnEndDrag(const PointerEvent&) {}

    /// Whether it follows a pointer that begins to move this way; otherwise what lies around it may.
    virtual bool WantsDrag(Vector2) const { return true; }

    /// Asked when something on it is pressed. With yes the press is for itself, as when it catches a gliding list.
    virtual bool CatchesPress() { return false; }
};
class IScrollHandler {
public:
    virtual ~IScrollHandler() = default;

    /// The delta counts turns of the wheel. With no it goes on to what lies around it.
    virtual bool OnScroll(const PointerEvent& event) = 0;
};

}  // namespace Engine
