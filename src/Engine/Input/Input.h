#pragma once

#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "Engine/Basics/Signal.h"
#include "Engine/Graphics/VisibleList.h"
#include "Engine/Input/Pointer.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

/// What the player does. The window feeds it, or a test; everything arrives at the next frame, in its order.
///
/// A tap is meant for what he saw when he aimed. Where he taps, something else may come to light: a window closes, or
/// another one opens beneath his finger. As long as he taps on at that place, it doesn't hear him.
class Input {
public:
    /// The keys that the game cares for. Letters are for shortcuts; who writes gets texts.
    enum class Key {
        Back,
        Enter,
        Backspace,
        Delete,
        Left,
        Right,
        Up,
        Down,
        Home,
        End,
        Tab,
        Space,
        Control,
        Shift,
        Paste,
        A,
        L,
        N,
        P,
        Q,
        S,
        Z,
        RightButton,  ///< of the mouse, which touches nothing by itself
        Other
    };

    Input();

    /// Off, no touch reaches anything in the scene. What is pressed at that moment is let go without a click.
    void SetInterfaceEnabled(bool isEnabled);
    bool IsInterfaceEnabled() const { return _isInterfaceEnabled; }

    // ---- In this frame ----

    bool WentDown(Key key) const { return _wentDown.contains(key); }
    bool IsDown(Key key) const { return _down.contains(key); }

    /// Where the screen was pressed, whatever lies there.
    const std::optional<Vector2>& PressedAt() const { return _pressedAt; }

    /// Before anything in the scene hears that the screen is pressed here, by a finger or any button of the mouse.
    Signal<Vector2> OnPress;

    /// Any key, or the screen.
    bool WasAnythingPressed() const { return _pressedAt || !_wentDown.empty(); }

    /// Where the pointer is that moved last.
    Vector2 PointerPosition() const { return _position; }

    /// Whether the player turned to something else: he pressed, and neither on this object nor on anything beneath it.
    bool WasPressedOutside(const SceneObject& object);

    // ---- Writing ----

    /// A text, or a key that was pressed or repeats itself.
    struct Stroke {
        Key key = Key::Other;
        std::string text;
    };
    std::span<const Stroke> Strokes() const { return _strokes; }

    /// Shows the system's keyboard, if it has one, while the handle lives, and leaves the back key to it. The player
    /// writes at this place of the screen.
    [[nodiscard]] Handle AskForKeyboard(Rect place);
    std::optional<Rect> KeyboardPlace() const;

    /// The topmost thing that touches hit at this point of the screen.
    SceneObject* TargetAt(Vector2 screenPoint);

    // ---- From the window, or from a test ----

    /// The mouse is a pointer like any finger, but stays where it is lifted.
    static constexpr int Mouse = -1;

    void Press(Vector2 point, int pointer = 0) { _events.push_back({Event::Press, pointer, point}); }
    void Move(Vector2 point, int pointer = 0) { _events.push_back({Event::Move, pointer, point}); }
    void Lift(Vector2 point, int pointer = 0) { _events.push_back({Event::Lift, pointer, point}); }
    void Scroll(Vector2 point, Vector2 turns) { _events.push_back({Event::Scroll, Mouse, point, turns}); }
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
        std::vector<Link<SceneObject>> over;  // what hears that the pointer is there
        Link<SceneObject> pressed;            // what lay under it when it was pressed, until it is lifted
        Link<SceneObject> held;               // waits to hear that it is lifted
        Link<SceneObject> clicked;            // gets the click, if there is one
        Link<SceneObject> dragged;
        bool isEarly = false;  // pressed before he can have seen what lies there
    };
    /// His last taps, at one place.
    struct Taps {
        Vector2 point;
        std::string button;          // that heard them, or the canvas they hit; a board's blocks have neither
        double heard = 0, last = 0;  // when
    };

    void Run();
    void Receive(const Event& event);
    void ReceivePointer(const Event& event);
    void Hover(Pointer& pointer, SceneObject* target);
    bool TapsOn(Vector2 point) const;
    bool IsSurprised(const PointerEvent& event);
    void TapInVain(Vector2 point);
    void Press(Pointer& pointer);
    void Drag(Pointer& pointer);
    void Lift(Pointer& pointer, bool clicks);

    VisibleList _visible;
    const std::vector<VisibleList::Item>* _seen = nullptr;  // what the player saw when he did this frame's events
    std::vector<Event> _events;
    std::map<int, Pointer> _pointers;
    std::optional<Taps> _taps;
    std::set<Key> _down;
    std::set<Key> _wentDown;
    std::vector<Stroke> _strokes;
    std::optional<Vector2> _pressedAt;
    Vector2 _position;
    std::weak_ptr<const Rect> _keyboardPlace;
    bool _isInterfaceEnabled = true;
    Handle _everyFrame;
};

}  // namespace Engine
