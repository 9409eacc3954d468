#pragma once

#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// A touch or the mouse, as handlers receive it.
struct PointerEvent {
    int id = 0;
    Vector2 position;  ///< on the screen, in pixels from the lower left corner
    Vector2 delta;     ///< since the last event of this pointer
    Vector2 pressedAt;
    SceneObject* target = nullptr;  ///< the topmost object under the pointer, or null

    /// Position and delta in local coordinates of an object, through the camera that shows it.
    Vector2 PositionOn(const SceneObject& object) const;
    Vector2 DeltaOn(const SceneObject& object) const;
};

// Interfaces for components that react to pointers. The handlers of the topmost target are called or, if it has none,
// those of the nearest object above it in the tree. Inactive components are skipped.

class IPointerDownHandler {
public:
    virtual ~IPointerDownHandler() = default;
    virtual void OnPointerDown(const PointerEvent& event) = 0;
};
/// Called on the pressed object wherever the pointer is released, also when something else takes over the pointer.
class IPointerUpHandler {
public:
    virtual ~IPointerUpHandler() = default;
    virtual void OnPointerUp(const PointerEvent& event) = 0;
};
/// Called when the pointer is pressed and released on the same object, without a drag in between.
class IPointerClickHandler {
public:
    virtual ~IPointerClickHandler() = default;
    virtual void OnPointerClick(const PointerEvent& event) = 0;
};
/// Called when the pointer enters or leaves the object with everything below it. A released touch leaves, too.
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

    /// Whether the handler reacts to a drag that begins in this direction. If not, handlers of the objects above it
    /// may.
    virtual bool WantsDrag(Vector2) const { return true; }

    /// Called when the object or anything below it is pressed. If it returns true, no other handler is notified of the
    /// press. For example, a press that stops a scrolling list does not reach the buttons in it.
    virtual bool CatchesPress() { return false; }
};
class IScrollHandler {
public:
    virtual ~IScrollHandler() = default;

    /// Reacts to the mouse wheel; the delta is in steps of the wheel. If it returns false, the objects above it in the
    /// tree receive the event.
    virtual bool OnScroll(const PointerEvent& event) = 0;
};

}  // namespace Engine
