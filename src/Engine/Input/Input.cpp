#include "Engine/Input/Input.h"

#include <algorithm>
#include <ranges>

#include "Engine/Basics/Log.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Graphics/Display.h"

namespace Engine {

namespace {

/// How far a finger moves before it drags, on a screen 1080 pixels wide.
constexpr float DragThreshold = 20;

/// How far two taps at the same place lie apart, on such a screen.
constexpr float Fingertip = 60;

/// Whoever taps again within so many seconds taps on, and hasn't looked.
constexpr double Pause = 0.7;

/// Nobody taps in vain for longer.
constexpr double Patience = 3;

template<class Handler> std::vector<Handler*> ActiveHandlers(const SceneObject& object) {
    std::vector<Handler*> handlers = object.GetAll<Handler>();
    std::erase_if(handlers, [](Handler* handler) { return !dynamic_cast<const Component&>(*handler).IsActive(); });
    return handlers;
}

/// The object itself or the nearest one around it with a handler that takes this.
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
void Tell(const Link<SceneObject>& object, void (Handler::*method)(const PointerEvent&), const PointerEvent& event) {
    if (!object) return;
    for (Handler* handler : ActiveHandlers<Handler>(*object)) {
        const Link<Handler> link(handler);  // the one before may have destroyed it
        if (!link) continue;
        try {
            (handler->*method)(event);
        } catch (...) { Log::Exception(std::current_exception()); }
    }
}

/// The button that takes taps on this, or else the canvas whose ground it is, by its place in the tree: one in a list
/// that is made anew stays the same for the player.
std::string ButtonOf(SceneObject* target) {
    const SceneObject* part = FindHandler<IPointerClickHandler>(target);
    if (const Canvas* ground = part || !target ? nullptr : target->GetInParents<Canvas>()) part = &ground->Owner();
    std::string path;
    for (; part; part = part->Parent()) path += part->Name + '/';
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
    const bool isHeldEarly = std::ranges::any_of(_pointers | std::views::values, &Pointer::isEarly);
    if (events.empty() && !isHeldEarly) return;
    _seen = &_visible.Collect();
    const Finally forget([this] { _seen = nullptr; });
    for (auto event = events.begin(); event != events.end(); ++event) {
        const bool isModifier = event->key == Key::Shift || event->key == Key::Control;
        if (event->kind == Event::KeyUp && isModifier && !_strokes.empty()) {
            // A quick hand lets go in the frame in which it still counts, so all from here on comes in the next one.
            _events.insert(_events.begin(), event, events.end());
            return;
        }
        Receive(*event);
    }
    for (Pointer& pointer : _pointers | std::views::values) {
        if (!pointer.isEarly) continue;
        pointer.event.target = TargetAt(pointer.event.position);
        if (!IsSurprised(pointer.event)) Press(pointer);  // whoever holds on means it
    }
}

void Input::Receive(const Event& event) {
    switch (event.kind) {
        case Event::KeyDown: {
            const bool isForKeyboard = event.key == Key::Back && KeyboardPlace();  // which it only closes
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
        TapInVain(event.point);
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
        if (std::ranges::count(now, object) == 0) Tell(object, &IPointerHoverHandler::OnPointerExit, pointer.event);
    }
    for (const auto& object : now) {
        if (std::ranges::count(before, object) == 0) Tell(object, &IPointerHoverHandler::OnPointerEnter, pointer.event);
    }
}

/// At the same place, without a pause.
bool Input::TapsOn(Vector2 point) const {
    return _taps && Current<Loop>().UnscaledTime() <= _taps->last + Pause &&
           (point - _taps->point).Length() <= Fingertip * Current<Display>().Scale();
}

/// Where he taps on, something else has come to light.
bool Input::IsSurprised(const PointerEvent& event) {
    if (!TapsOn(event.position) || Current<Loop>().UnscaledTime() > _taps->heard + Patience) return false;
    return ButtonOf(event.target) != _taps->button && ButtonOf(TargetAt(_taps->point)) != _taps->button;
}

/// While a window opens nothing answers, and he may tap on all the same.
void Input::TapInVain(Vector2 point) {
    const double now = Current<Loop>().UnscaledTime();
    if (!TapsOn(point)) _taps = {point, ButtonOf(TargetAt(point)), now, now};
    _taps->last = now;
}

void Input::Press(Pointer& pointer) {
    Lift(pointer, false);  // a system may lose the end of a touch
    SceneObject* target = pointer.event.target;
    pointer.event.pressedAt = pointer.event.position;
    pointer.event.delta = {};
    pointer.pressed = target;
    if (FindHandler<IDragHandler>(target, [](IDragHandler* handler) { return handler->CatchesPress(); })) return;
    const double now = Current<Loop>().UnscaledTime();
    pointer.isEarly = IsSurprised(pointer.event);
    if (pointer.isEarly) {
        _taps->last = now;
        return;
    }
    _taps = {pointer.event.position, ButtonOf(target), now, now};
    pointer.clicked = FindHandler<IPointerClickHandler>(target);
    pointer.held = FindHandler<IPointerUpHandler>(target);
    Tell(FindHandler<IPointerDownHandler>(target), &IPointerDownHandler::OnPointerDown, pointer.event);
}

void Input::Drag(Pointer& pointer) {
    if (!pointer.dragged) {
        const Vector2 way = pointer.event.position - pointer.event.pressedAt;
        if (!pointer.pressed || way.Length() < DragThreshold * Current<Display>().Scale()) return;
        const auto wants = [way](const IDragHandler* handler) { return handler->WantsDrag(way); };
        pointer.dragged = FindHandler<IDragHandler>(pointer.pressed.Get(), wants);
        if (!pointer.dragged) return;
        pointer.isEarly = false;
        _taps.reset();  // what he moves himself doesn't surprise him
        pointer.clicked = nullptr;
        if (pointer.held != pointer.dragged) {  // a button in a list lets go when the list begins to move
            Tell(std::exchange(pointer.held, nullptr), &IPointerUpHandler::OnPointerUp, pointer.event);
        }
        Tell(pointer.dragged, &IDragHandler::OnBeginDrag, pointer.event);
    }
    Tell(pointer.dragged, &IDragHandler::OnDrag, pointer.event);
}

void Input::Lift(Pointer& pointer, bool clicks) {
    const PointerEvent event = pointer.event;
    const Link<SceneObject> clicked = std::exchange(pointer.clicked, nullptr);
    pointer.pressed = nullptr;
    pointer.isEarly = false;
    Tell(std::exchange(pointer.held, nullptr), &IPointerUpHandler::OnPointerUp, event);
    Tell(std::exchange(pointer.dragged, nullptr), &IDragHandler::OnEndDrag, event);
    if (clicks && _isInterfaceEnabled && clicked && FindHandler<IPointerClickHandler>(event.target) == clicked.Get()) {
        Tell(clicked, &IPointerClickHandler::OnPointerClick, event);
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

Handle Input::AskForKeyboard(Rect place) {
    const auto request = std::make_shared<const Rect>(place);
    _keyboardPlace = request;
    return Handle([request] {});
}

std::optional<Rect> Input::KeyboardPlace() const {
    const auto place = _keyboardPlace.lock();
    return place ? std::optional(*place) : std::nullopt;
}

/// What has shrunk to nothing has no inside, though it has no outside either.
static bool HasSize(const Visual& visual) {
    const Vector2 scale = visual.GetTransform().Scale();
    return scale.x != 0 && scale.y != 0;
}

SceneObject* Input::TargetAt(Vector2 screenPoint) {
    const auto& items = _seen ? *_seen : _visible.Collect();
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
