#pragma once

#include "Engine/Assets/Template.h"
#include "Engine/Basics/Signal.h"
#include "Engine/Graphics/Visual.h"
#include "Engine/Input/Pointer.h"

namespace Engine {

/// Clips the objects below it to its rectangle.
class RectMask final : public Visual {
    DESCRIBED(RectMask)
public:
    bool ClipsChildren() const override { return true; }
    void Draw(Painter&, Colour) override {}
};

/// Lets the player scroll content that is larger than the view. After a drag, it slows down gradually, and springs back
/// from beyond its ends. Of nested scroll views, the one that scrolls in the direction of the drag moves. The natural
/// size is that of the content, so a list can grow until there is no more space.
class ScrollView final : public Component, public INaturalSize, public IDragHandler, public IScrollHandler {
    DESCRIBED(ScrollView)
public:
    Link<SceneObject> Content;
    bool IsHorizontal = false;
    bool IsVertical = true;
    bool IsElastic = true;
    bool SettlesOnPages = false;  ///< comes to rest where one of the content's children is in the middle
    bool IsInteractable = true;

    Signal<Vector2> OnMoved;  ///< with the new position

    /// The part that is visible: (0, 0) is the lower left end of the content, (1, 1) the upper right one.
    Vector2 Position() const;
    void SetPosition(Vector2 position);

    /// Scrolls just far enough to show a part of the content.
    void Show(const SceneObject& part);
    void Stop() { _velocity = {}; }

    Vector2 NaturalSize() const override;

    bool WantsDrag(Vector2 direction) const override;
    bool CatchesPress() override;
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent& event) override;
    bool OnScroll(const PointerEvent& event) override;
    void OnLateUpdate() override;
    void OnDisabled() override;

private:
    Vector2 Overshoot(Vector2 moved = {}) const;
    Vector2 OffsetFromPage() const;
    void MoveBy(Vector2 distance);

    Vector2 _contentSize;
    Vector2 _velocity;
    Vector2 _dragged;  // distance of the drag in this frame
    bool _isDragged = false;
    bool _seeksPage = false;
};

}  // namespace Engine
