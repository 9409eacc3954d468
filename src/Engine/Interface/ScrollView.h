#pragma once

#include "Engine/Assets/Template.h"
#include "Engine/Basics/Signal.h"
#include "Engine/Graphics/Visual.h"
#include "Engine/Input/Pointer.h"

namespace Engine {

/// Cuts off what is beneath it at the edge of its rectangle.
class RectMask final : public Visual {
    DESCRIBED(RectMask)
public:
    bool ClipsChildren() const override { return true; }
    void Draw(Painter&, Colour) override {}
};

/// Lets the player move a content that is larger than the view. It glides on when it is let go, and springs back from
/// beyond its ends. Of several within each other, the one moves that goes the finger's way.
/// Where it is as large as it wants to be, it shows the whole content: a list that grows until there is no more room.
class ScrollView final : public Component, public INaturalSize, public IDragHandler, public IScrollHandler {
    DESCRIBED(ScrollView)
public:
    Link<SceneObject> Content;
    bool IsHorizontal = false;
    bool IsVertical = true;
    bool IsElastic = true;
    bool SettlesOnPages = false;  ///< let go, it comes to rest where one of the content's children is in the middle
    bool IsInteractable = true;

    Signal<Vector2> OnMoved;  ///< with the new position

    /// (0, 0) shows the lower left end of the content, (1, 1) the upper right one.
    Vector2 Position() const;
    void SetPosition(Vector2 position);

    /// Moves as little as needed to show a part of the content.
    void Show(const SceneObject& part);
    void Stop() { _velocity = {}; }

    Vector2 NaturalSize() const override;

    bool WantsDrag(Vector2 way) const override;
    bool CatchesPress() override;
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent& event) override;
    bool OnScroll(const PointerEvent& event) override;
    void OnLateUpdate() override;
    void OnDisabled() override;

private:
    Vector2 Overshoot(Vector2 moved = {}) const;
    Vector2 AwayFromPage() const;
    void MoveBy(Vector2 distance);

    Vector2 _contentSize;
    Vector2 _velocity;
    Vector2 _moved;  // in this frame, by the finger
    bool _isDragged = false;
    bool _seeksPage = false;
};

}  // namespace Engine
