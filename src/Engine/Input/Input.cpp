#include "Engine/Input/Input.h"

#include <ranges>

#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Log.h"

namespace Engine {

namespace {

/// How far a finger moves before it drags, on a screen 1080 pixels wide.
constexpr float DragThreshold = 20;

template<class Handler>
SceneObject* FindHandler(SceneObject* object) {
    for (; object; object = object->Parent()) {
        if (object->Get<Handler>()) return object;
    }
    return nullptr;
}

template<class Handler>
void Tell(const Link<SceneObject>& object, void (Handler::*method)(const PointerEvent&), const PointerEvent& event) {
    if (!object) return;
    for (Handler* handler : object->GetAll<Handler>()) {
        const auto* component = dynamic_cast<Component*>(handler);
        if (component && !component->IsActive()) continue;
        try {
            (handler->*method)(event);
        } catch (...) {
            Log::Exception(std::current_exception());
        }
        if (!object) return;
    }
}

}  // namespace

Input::Input() : _everyFrame(Current<Loop>().Every(Phase::Input, [this] { Run(); })) {}

void Input::Run() {
    _wentDown.clear();
    _typedText.clear();
    _pressedAt.reset();
    for (const Event& event : std::exchange(_events, {})) Handle(event);
}

void Input::Handle(const Event& event) {
    switch (event.kind) {
        case Event::KeyDown:
            if (_down.insert(event.key).second || event.key != Key::Back) _wentDown.insert(event.key);
            return;
        case Event::KeyUp: _down.erase(event.key); return;
        case Event::Text: _typedText += event.text; return;
        default: break;
    }
    if (event.kind == Event::Press) _pressedAt = event.point;
    if (!_isInterfaceEnabled) return;

    Pointer& pointer = _pointers[event.pointer];
    pointer.event.id = event.pointer;
    pointer.event.delta = event.kind == Event::Scroll ? event.turns : event.point - pointer.event.position;
    pointer.event.position = event.point;
    pointer.event.target = TargetAt(event.point);
    switch (event.kind) {
        case Event::Press: return Press(pointer);
        case Event::Move: return Move(pointer);
        case Event::Lift: return Lift(pointer, true);
        default: Tell(FindHandler<IScrollHandler>(pointer.event.target), &IScrollHandler::OnScroll, pointer.event);
    }
}

void Input::Press(Pointer& pointer) {
    SceneObject* target = pointer.event.target;
    pointer.event.pressedAt = pointer.event.position;
    pointer.event.delta = {};
    pointer.pressed = FindHandler<IPointerDownHandler>(target);
    pointer.clicked = FindHandler<IPointerClickHandler>(target);
    pointer.dragged = FindHandler<IDragHandler>(target);
    pointer.isDragging = false;
    Tell(pointer.pressed, &IPointerDownHandler::OnPointerDown, pointer.event);
}

void Input::Move(Pointer& pointer) {
    if (!pointer.dragged) return;
    if (!pointer.isDragging) {
        const float threshold = DragThreshold * Current<Display>().Size().x / 1080;
        if ((pointer.event.position - pointer.event.pressedAt).Length() < threshold) return;
        pointer.isDragging = true;
        if (pointer.pressed != pointer.dragged) {  // a button in a list lets go when the list begins to move
            Tell(std::exchange(pointer.pressed, nullptr), &IPointerUpHandler::OnPointerUp, pointer.event);
            pointer.clicked = nullptr;
        }
        Tell(pointer.dragged, &IDragHandler::OnBeginDrag, pointer.event);
    }
    Tell(pointer.dragged, &IDragHandler::OnDrag, pointer.event);
}

void Input::Lift(Pointer& pointer, bool clicks) {
    const Link<SceneObject> clicked = std::exchange(pointer.clicked, nullptr), dragged = std::exchange(pointer.dragged, nullptr);
    const bool wasDragging = std::exchange(pointer.isDragging, false);
    const PointerEvent event = pointer.event;
    Tell(std::exchange(pointer.pressed, nullptr), &IPointerUpHandler::OnPointerUp, event);
    if (wasDragging) Tell(dragged, &IDragHandler::OnEndDrag, event);
    if (clicks && clicked && FindHandler<IPointerClickHandler>(event.target) == clicked.Get()) {
        Tell(clicked, &IPointerClickHandler::OnPointerClick, event);
    }
}

void Input::SetInterfaceEnabled(bool isEnabled) {
    if (std::exchange(_isInterfaceEnabled, isEnabled) == isEnabled || isEnabled) return;
    for (Pointer& pointer : _pointers | std::views::values) Lift(pointer, false);
}

bool Input::WasPressedOutside(const SceneObject& object) {
    if (!_pressedAt) return false;
    const SceneObject* target = TargetAt(*_pressedAt);
    return !target || !target->IsInside(object);
}

SceneObject* Input::TargetAt(Vector2 screenPoint) {
    const auto& items = _visible.Collect();
    for (const Camera* camera : Camera::All() | std::views::reverse) {
        const Vector2 point = camera->ScreenToWorld(screenPoint);
        for (const VisibleList::Item& item : items | std::views::reverse) {
            if (!item.isTouchable || !item.visual->IsRaycastTarget || !camera->Shows(item.layer)) continue;
            if ((!item.clip || item.clip->Contains(point)) && item.visual->Covers(point)) return &item.visual->Owner();
        }
    }
    return nullptr;
}

}  // namespace Engine
