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

/// The player's input. The window or a test adds events, which are handled in the next frame and in their order.
///
/// Players who tap quickly are protected from hitting what they have not seen yet: if a window opens or closes under
/// their finger, further taps there are ignored until they pause.
class Input {
public:
    /// The keys that the game uses. Letters are only for shortcuts; written text arrives as `Stroke::text`.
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
        RightButton,  ///< of the mouse; it does not act as a touch
        Other
    };

    Input();

    /// Sets whether touches reach the scene. Disabling it releases everything that is pressed, without a click.
    void SetInterfaceEnabled(bool isEnabled);
    bool IsInterfaceEnabled() const { return _isInterfaceEnabled; }

    /// Ends the current series of taps if it would hit this object, so that the next tap counts even if the object has
    /// just appeared there.
    void EndTapsOn(const SceneObject& object);

    // ---- In this frame ----

    bool WentDown(Key key) const { return _wentDown.contains(key); }
    bool IsDown(Key key) const { return _down.contains(key); }

    /// The point where the screen was pressed, even if nothing is there. Empty if it was not pressed.
    const std::optional<Vector2>& PressedAt() const { return _pressedAt; }

    /// Raised when a finger or mouse button is pressed at this point, before anything in the scene is notified.
    Signal<Vector2> OnPress;

    /// Whether the screen or any key was pressed.
    bool WasAnythingPressed() const { return _pressedAt || !_wentDown.empty(); }

    /// The position of the pointer that was last used.
    Vector2 PointerPosition() const { return _position; }

    /// Whether the screen was pressed, but neither on this object nor on anything below it.
    bool WasPressedOutside(const SceneObject& object);

    // ---- Text input ----

    /// A text that was written, or a key that was pressed or repeated.
    struct Stroke {
        Key key = Key::Other;
        std::string text;
    };
    std::span<const Stroke> Strokes() const { return _strokes; }

    /// Shows the system's on-screen keyboard, if there is one, while the handle lives. Meanwhile, the back key only
    /// closes the keyboard. The area is the part of the screen that shows the written text.
    [[nodiscard]] Handle AskForKeyboard(Rect textArea);

    /// Returns the area passed to `AskForKeyboard`, or nothing if no handle lives.
    std::optional<Rect> KeyboardArea() const;

    /// Returns the topmost object that a touch at this point of the screen would hit, or null.
    SceneObject* TargetAt(Vector2 screenPoint);

    // ---- Events from the window or a test ----

    /// The pointer number of the mouse. Unlike a finger, the mouse keeps its position when it is released.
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
        std::vector<Link<SceneObject>> over;  // objects that know that the pointer is over them
        Link<SceneObject> pressed;            // object that was pressed, until the pointer is released
        Link<SceneObject> held;               // object to notify when the pointer is released
        Link<SceneObject> clicked;            // object that receives the click, if there is one
        Link<SceneObject> dragged;
        bool isHeldBack = false;  // pressed before the player can have seen the target
    };
    /// A series of quick taps at nearly the same point.
    struct Taps {
        Vector2 point;
        std::string button;  // path of the button that reacted, or of the canvas; empty for blocks of a board
        double lastAcceptedTime = 0, lastTime = 0;  // of the last tap that was accepted, and of the last tap
    };

    void Run();
    void Receive(const Event& event);
    void ReceivePointer(const Event& event);
    void Hover(Pointer& pointer, SceneObject* target);
    bool ContinuesTaps(Vector2 point) const;
    bool HitsUnseenTarget(const PointerEvent& event);
    void CountIgnoredTap(Vector2 point);
    void Press(Pointer& pointer);
    void Drag(Pointer& pointer);
    void Lift(Pointer& pointer, bool canClick);

    VisibleList _visible;
    const std::vector<VisibleList::Item>* _seenItems = nullptr;  // visible before the events; null outside of `Run`
    std::vector<Event> _events;
    std::map<int, Pointer> _pointers;
    std::optional<Taps> _taps;
    std::set<Key> _down;
    std::set<Key> _wentDown;
    std::vector<Stroke> _strokes;
    std::optional<Vector2> _pressedAt;
    Vector2 _position;
    std::weak_ptr<const Rect> _textArea;
    bool _isInterfaceEnabled = true;
    Handle _everyFrame;
};

}  // namespace Engine
