#include "Engine/Input/Input.h"

#include <algorithm>
#include <ranges>

#include "Engine/Basics/Log.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Graphics/Display.h"

namespace Engine {

namespace {

/// The distance after which a moving pointer drags, in pixels of a 1080 x 1920 screen.
constexpr float DragThreshold = 20;

/// The largest distance between the taps of a series, in the same pixels.
constexpr float MaxTapDistance = 60;

/// The longest pause between the taps of a series, in seconds. After it, the player has looked at the screen again.
constexpr double MaxPause = 0.7;

/// The longest time for which taps are ignored, in seconds.
constexpr double MaxIgnoredTime = 3;

template<class Handler> std::vector<Handler*> ActiveHandlers(const SceneObject& object) {
    std::vector<Handler*> handlers = object.GetAll<Handler>();
    std::erase_if(handlers, [](Handler* handler) { return !dynamic_cast<const Component&>(*handler).IsActive(); });
    return handlers;
}

/// Returns the object, or the nearest one above it, that has an active handler for which the condition holds.
template<class Handler, class Condition> SceneObject* FindHandler(SceneObject* object, const Condition& takes) {
    for (; object; object = object->Parent()) {
        if (std::ranges::any_of(ActiveHandlers<Handler>(*object), takes)) return object;
    }
    return nullptr;
}

template<class Handler> SceneObject* FindHandler(SceneObject* object) {
    return FindHandler<Handler>(object, [](Handler*) { return true; });
}

template<class Handler>
void Notify(const Link<SceneObject>& object, void (Handler::*method)(const PointerEvent&), const PointerEvent& event) {
    if (!object) return;
    for (Handler* handler : ActiveHandlers<Handler>(*object)) {
        const Link<Handler> link(handler);  // an earlier handler may have destroyed it
        if (!link) continue;
        try {
            (handler->*method)(event);
        } catch (...) { Log::Exception(std::current_exception()); }
    }
}

/// Returns the path of the button that reacts to taps on the target, or else that of the target's canvas. Paths are
/// compared instead of objects, since a list may create its buttons again without any visible change.
std::string ButtonOf(SceneObject* target) {
    const SceneObject* object = FindHandler<IPointerClickHandler>(target);
    if (!object && target) {
        if (const Canvas* canvas = target->GetInParents<Canvas>()) object = &canvas->Owner();
    }
    std::string path;  // from the object upwards
    for (; object; object = object->Parent()) path += object->Name + '/';
    return path;
}

}  // namespace

Vector2 PointerEvent::PositionOn(const SceneObject& object) const {
    const Camera* camera = Camera::Of(object.Layer);
    return camera ? object.GetTransform().ToLocal(camera->ScreenToWorld(position)) : Vector2{};
}

Vector2 PointerEvent::DeltaOn(const SceneObject& object) const {
    PointerEvent before = *this;
    before.position -= delta;
    return PositionOn(object) - before.PositionOn(object);
}

Input::Input() : _everyFrame(Current<Loop>().Every(Phase::Input, [this] { Run(); })) {}

void Input::Run() {
    _wentDown.clear();
    _strokes.clear();
    _pressedAt.reset();
    const auto events = std::exchange(_events, {});
    const bool isAnyHeldBack = std::ranges::any_of(_pointers | std::views::values, &Pointer::isHeldBack);
    if (events.empty() && !isAnyHeldBack) return;
    _seenItems = &_visible.Collect();
    const Finally forget([this] { _seenItems = nullptr; });
    for (auto event = events.begin(); event != events.end(); ++event) {
        const bool isModifier = event->key == Key::Shift || event->key == Key::Control;
        if (event->kind == Event::KeyUp && isModifier && !_strokes.empty()) {
            // A modifier that is released in the same frame still applies to the keys before it. So this event and all
            // later ones wait for the next frame.
            _events.insert(_events.begin(), event, events.end());
            return;
        }
        Receive(*event);
    }
    for (Pointer& pointer : _pointers | std::views::values) {
        if (!pointer.isHeldBack) continue;
        pointer.event.target = TargetAt(pointer.event.position);
        if (!HitsUnseenTarget(pointer.event)) Press(pointer);  // a press that is held long enough counts
    }
}

void Input::Receive(const Event& event) {
    switch (event.kind) {
        case Event::KeyDown: {
            const bool isForKeyboard = event.key == Key::Back && KeyboardArea();  // it only closes the keyboard
            if (_down.insert(event.key).second && !isForKeyboard) _wentDown.insert(event.key);
            if (event.key == Key::RightButton) OnPress(_position);
            if (event.key != Key::Other) _strokes.push_back({event.key, {}});
            return;
        }
        case Event::KeyUp: _down.erase(event.key); return;
        case Event::Text: _strokes.push_back({Key::Other, event.text}); return;
        default: break;
    }
    _position = event.point;
    if (event.kind == Event::Press) {
        _pressedAt = event.point;
        OnPress(event.point);
    }
    if (_isInterfaceEnabled)
        ReceivePointer(event);
    else if (event.kind == Event::Press)
        CountIgnoredTap(event.point);
    if (event.kind == Event::Lift && event.pointer != Mouse) _pointers.erase(event.pointer);
}

void Input::ReceivePointer(const Event& event) {
    Pointer& pointer = _pointers[event.pointer];
    pointer.event.id = event.pointer;
    pointer.event.delta = event.kind == Event::Scroll ? event.turns : event.point - pointer.event.position;
    pointer.event.position = event.point;
    pointer.event.target = TargetAt(event.point);
    Hover(pointer, pointer.event.target);
    switch (event.kind) {
        case Event::Press: return Press(pointer);
        case Event::Move: return Drag(pointer);
        case Event::Scroll:
            _taps.reset();
            FindHandler<IScrollHandler>(pointer.event.target,
                                        [&](IScrollHandler* handler) { return handler->OnScroll(pointer.event); });
            return;
        default: break;
    }
    Lift(pointer, true);
    if (event.pointer != Mouse) Hover(pointer, nullptr);
}

void Input::Hover(Pointer& pointer, SceneObject* target) {
    std::vector<Link<SceneObject>> now;
    while ((target = FindHandler<IPointerHoverHandler>(target))) {
        now.emplace_back(target);
        target = target->Parent();
    }
    const auto before = std::exchange(pointer.over, now);
    for (const auto& object : before) {
        if (std::ranges::count(now, object) == 0) Notify(object, &IPointerHoverHandler::OnPointerExit, pointer.event);
    }
    for (const auto& object : now) {
        if (std::ranges::count(before, object) == 0)
            Notify(object, &IPointerHoverHandler::OnPointerEnter, pointer.event);
    }
}

/// Whether a tap at this point continues the current series of taps.
bool Input::ContinuesTaps(Vector2 point) const {
    return _taps && Current<Loop>().UnscaledTime() <= _taps->lastTime + MaxPause &&
           (point - _taps->point).Length() <= MaxTapDistance * Current<Display>().Scale();
}

/// Whether the press continues a series of taps, but something else has appeared there since.
bool Input::HitsUnseenTarget(const PointerEvent& event) {
    if (!ContinuesTaps(event.position) || Current<Loop>().UnscaledTime() > _taps->lastAcceptedTime + MaxIgnoredTime)
        return false;
    return ButtonOf(event.target) != _taps->button && ButtonOf(TargetAt(_taps->point)) != _taps->button;
}

void Input::EndTapsOn(const SceneObject& object) {
    const SceneObject* target = _taps ? TargetAt(_taps->point) : nullptr;
    if (target && target->IsInside(object)) _taps.reset();
}

/// Counts a tap while the interface is disabled, for example because a window opens. It can begin or continue a series.
void Input::CountIgnoredTap(Vector2 point) {
    const double now = Current<Loop>().UnscaledTime();
    if (!ContinuesTaps(point)) _taps = {point, ButtonOf(TargetAt(point)), now, now};
    _taps->lastTime = now;
}

void Input::Press(Pointer& pointer) {
    Lift(pointer, false);  // in case the system has not reported the end of the last touch
    SceneObject* target = pointer.event.target;
    pointer.event.pressedAt = pointer.event.position;
    pointer.event.delta = {};
    pointer.pressed = target;
    if (FindHandler<IDragHandler>(target, [](IDragHandler* handler) { return handler->CatchesPress(); })) return;
    const double now = Current<Loop>().UnscaledTime();
    pointer.isHeldBack = HitsUnseenTarget(pointer.event);
    if (pointer.isHeldBack) {
        _taps->lastTime = now;
        return;
    }
    _taps = {pointer.event.position, ButtonOf(target), now, now};
    pointer.clicked = FindHandler<IPointerClickHandler>(target);
    pointer.held = FindHandler<IPointerUpHandler>(target);
    Notify(FindHandler<IPointerDownHandler>(target), &IPointerDownHandler::OnPointerDown, pointer.event);
}

void Input::Drag(Pointer& pointer) {
    if (!pointer.dragged) {
        const Vector2 movement = pointer.event.position - pointer.event.pressedAt;
        if (!pointer.pressed || movement.Length() < DragThreshold * Current<Display>().Scale()) return;
        const auto wants = [movement](const IDragHandler* handler) { return handler->WantsDrag(movement); };
        pointer.dragged = FindHandler<IDragHandler>(pointer.pressed.Get(), wants);
        if (!pointer.dragged) return;
        pointer.isHeldBack = false;
        _taps.reset();  // the player expects what appears while dragging
        pointer.clicked = nullptr;
        if (pointer.held != pointer.dragged) {  // a button in a list is released when the list begins to move
            Notify(std::exchange(pointer.held, nullptr), &IPointerUpHandler::OnPointerUp, pointer.event);
        }
        Notify(pointer.dragged, &IDragHandler::OnBeginDrag, pointer.event);
    }
    Notify(pointer.dragged, &IDragHandler::OnDrag, pointer.event);
}

void Input::Lift(Pointer& pointer, bool canClick) {
    const PointerEvent event = pointer.event;
    const Link<SceneObject> clicked = std::exchange(pointer.clicked, nullptr);
    pointer.pressed = nullptr;
    pointer.isHeldBack = false;
    Notify(std::exchange(pointer.held, nullptr), &IPointerUpHandler::OnPointerUp, event);
    Notify(std::exchange(pointer.dragged, nullptr), &IDragHandler::OnEndDrag, event);
    if (canClick && _isInterfaceEnabled && clicked &&
        FindHandler<IPointerClickHandler>(event.target) == clicked.Get()) {
        Notify(clicked, &IPointerClickHandler::OnPointerClick, event);
    }
}

void Input::SetInterfaceEnabled(bool isEnabled) {
    if (std::exchange(_isInterfaceEnabled, isEnabled) == isEnabled || isEnabled) return;
    for (Pointer& pointer : _pointers | std::views::values) {
        Lift(pointer, false);
        Hover(pointer, nullptr);
    }
}

bool Input::WasPressedOutside(const SceneObject& object) {
    if (!_pressedAt) return false;
    const SceneObject* target = TargetAt(*_pressedAt);
    return !target || !target->IsInside(object);
}

Handle Input::AskForKeyboard(Rect textArea) {
    const auto request = std::make_shared<const Rect>(textArea);
    _textArea = request;
    return Handle([request] {});
}

std::optional<Rect> Input::KeyboardArea() const {
    const auto area = _textArea.lock();
    return area ? std::optional(*area) : std::nullopt;
}

/// Whether the visual has a size. If its scale is 0, every point seems to be inside.
static bool HasSize(const Visual& visual) {
    const Vector2 scale = visual.GetTransform().Scale();
    return scale.x != 0 && scale.y != 0;
}

SceneObject* Input::TargetAt(Vector2 screenPoint) {
    const auto& items = _seenItems ? *_seenItems : _visible.Collect();
    for (const Camera* camera : Camera::All() | std::views::reverse) {
        const Vector2 point = camera->ScreenToWorld(screenPoint);
        for (const VisibleList::Item& item : items | std::views::reverse) {
            const Visual& visual = *item.visual;
            const bool canBeHit =
                item.isTouchable && visual.IsRaycastTarget && visual.IsActive() && camera->Shows(item.layer);
            if (canBeHit && (!item.clip || item.clip->Contains(point)) && visual.Covers(point) && HasSize(visual))
                return &visual.Owner();
        }
    }
    return nullptr;
}

}  // namespace Engine
