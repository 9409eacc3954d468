#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "Engine/Graphics/VisibleList.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

/// The keys that a game with a touch screen cares for.
enum class Key { Back, Enter, Backspace, Delete, Left, Right, Up, Down, Home, End, Tab, Space, Control, Shift, Other };

/// A touch, or the mouse: what its handlers are told.
struct PointerEvent {
    int id = 0;
    Vector2 position;         ///< on the screen, in pixels from the lower left corner
    Vector2 delta;            ///< since the last event of this pointer
    Vector2 pressedAt;
    SceneObject* target = nullptr;  ///< the topmost thing under the pointer
};

// What a component implements to be told. The topmost target's own components are asked first, then its parents'.

class IPointerDownHandler {
public:
    virtual ~IPointerDownHandler() = default;
    virtual void OnPointerDown(const PointerEvent& event) = 0;
};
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
class IDragHandler {
public:
    virtual ~IDragHandler() = default;
    virtual void OnBeginDrag(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent& event) = 0;
    virtual void OnEndDrag(const PointerEvent&) {}
};
class IScrollHandler {
public:
    virtual ~IScrollHandler() = default;
    virtual void OnScroll(const PointerEvent& event) = 0;  ///< the delta counts turns of the wheel
};

/// What the player does. The window feeds it, or a test; everything arrives at the next frame, in its order.
class Input {
public:
    Input();

    /// Off, no touch reaches anything in the scene. What is pressed at that moment is let go without a click.
    void SetInterfaceEnabled(bool isEnabled);
    bool IsInterfaceEnabled() const { return _isInterfaceEnabled; }

    bool WentDown(Key key) const { return _wentDown.contains(key); }
    bool IsDown(Key key) const { return _down.contains(key); }
    const std::string& TypedText() const { return _typedText; }

    /// Where the screen was pressed in this frame, whatever lies there.
    const std::optional<Vector2>& PressedAt() const { return _pressedAt; }

    /// Whether the player turned to something else: he pressed, and neither on this object nor on anything beneath it.
    bool WasPressedOutside(const SceneObject& object);

    /// The topmost thing that touches hit at this point of the screen.
    SceneObject* TargetAt(Vector2 screenPoint);

    // ---- From the window, or from a test ----

    void Press(Vector2 point, int pointer = 0) { _events.push_back({Event::Press, pointer, point}); }
    void Move(Vector2 point, int pointer = 0) { _events.push_back({Event::Move, pointer, point}); }
    void Lift(Vector2 point, int pointer = 0) { _events.push_back({Event::Lift, pointer, point}); }
    void Scroll(Vector2 point, Vector2 turns) { _events.push_back({Event::Scroll, 0, point, turns}); }
    void Tap(Vector2 point, int pointer = 0) {
        Press(point, pointer);
        Lift(point, pointer);
    }
    void PressKey(Key key) { _events.push_back({Event::KeyDown, 0, {}, {}, key}); }
    void ReleaseKey(Key key) { _events.push_back({Event::KeyUp, 0, {}, {}, key}); }
    void Type(std::string text) { _events.push_back({Event::Text, 0, {}, {}, Key::Other, std::move(text)}); }

private:
    struct Event {
        enum Kind { Press, Move, Lift, Scroll, KeyDown, KeyUp, Text } kind;
        int pointer = 0;
        Vector2 point;
        Vector2 turns = {};
        Key key = Key::Other;
        std::string text = {};
    };
    struct Pointer {
        PointerEvent event;
        Link<SceneObject> pressed;  // has the down handler
        Link<SceneObject> clicked;  // has the click handler
        Link<SceneObject> dragged;
        bool isDragging = false;
    };

    void Run();
    void Handle(const Event& event);
    void Press(Pointer& pointer);
    void Move(Pointer& pointer);
    void Lift(Pointer& pointer, bool clicks);

    VisibleList _visible;
    std::vector<Event> _events;
    std::map<int, Pointer> _pointers;
    std::set<Key> _down;
    std::set<Key> _wentDown;
    std::string _typedText;
    std::optional<Vector2> _pressedAt;
    bool _isInterfaceEnabled = true;
    Engine::Handle _everyFrame;
};

}  // namespace Engine
