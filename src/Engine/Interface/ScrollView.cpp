#include "Engine/Interface/ScrollView.h"

#include <cmath>
#include <optional>
#include <utility>

#include "Engine/Basics/Context.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

DESCRIBE(RectMask) { is.A<Visual>(); }

DESCRIBE(ScrollView) {
    is.A<Component>();
    is.A<INaturalSize>();
    is.A<IDragHandler>();
    is.Stored<&ScrollView::Content>("Content");
    is.Stored<&ScrollView::IsHorizontal>("IsHorizontal");
    is.Stored<&ScrollView::IsVertical>("IsVertical");
    is.Stored<&ScrollView::IsElastic>("IsElastic");
    is.Stored<&ScrollView::SettlesOnPages>("SettlesOnPages");
    is.Stored<&ScrollView::IsInteractable>("IsInteractable");
}

namespace {

constexpr float Friction = 0.135f;  // part of the speed that is left after a second
constexpr float Spring = 18;        // higher values return faster from beyond the ends
constexpr float SlowestSpeed = 10;
constexpr float CatchSpeed = 200;  // a press on a list that scrolls faster only stops it
constexpr float Reaction = 25;     // how quickly the speed adapts to that of the finger
constexpr float WheelStep = 120;

/// Returns the rectangle of the content in the coordinates of the view.
Rect ContentRect(const SceneObject& content) {
    const Transform& place = content.GetTransform();
    const Rect rect = place.LocalRect();
    return {place.LocalPosition() + rect.min * place.LocalScale(), rect.size * place.LocalScale()};
}

}  // namespace

/// Returns how far the content is beyond the edges of the view, or would be if it were moved. 0 if it covers the view.
Vector2 ScrollView::Overshoot(Vector2 moved) const {
    const Rect view = GetTransform().LocalRect(), whole = ContentRect(*Content);
    const Rect content{whole.min + moved, whole.size};
    const auto beyond = [](float viewMin, float viewMax, float min, float max, bool startsAtTop) {
        if (max - min <= viewMax - viewMin) return startsAtTop ? max - viewMax : min - viewMin;
        return min > viewMin ? min - viewMin : max < viewMax ? max - viewMax : 0;
    };
    return {IsHorizontal ? beyond(view.min.x, view.Max().x, content.min.x, content.Max().x, false) : 0,
            IsVertical ? beyond(view.min.y, view.Max().y, content.min.y, content.Max().y, true) : 0};
}

/// Returns how far the content is from the page that is nearest to where it would come to rest.
Vector2 ScrollView::OffsetFromPage() const {
    const Vector2 glide = _velocity / -std::log(Friction), middle = GetTransform().LocalRect().Center();
    const Transform& content = Content->GetTransform();
    std::optional<Vector2> nearest;
    for (const auto& page : Content->Children()) {
        if (!page->IsActiveSelf()) continue;
        const Vector2 place = page->GetTransform().LocalPosition() + page->GetTransform().LocalRect().Center();
        const Vector2 way = middle - content.LocalPosition() - place * content.LocalScale();
        const Vector2 possible = (way - Overshoot(way)) * Vector2{IsHorizontal ? 1.0f : 0.0f, IsVertical ? 1.0f : 0.0f};
        if (!nearest || (possible - glide).Length() < (*nearest - glide).Length()) nearest = possible;
    }
    return -nearest.value_or(Vector2{});
}

void ScrollView::MoveBy(Vector2 distance) {
    if (!Content) return;
    Transform& place = Content->GetTransform();
    const Vector2 before = place.LocalPosition();
    place.SetLocalPosition(before + distance * Vector2{IsHorizontal ? 1.0f : 0.0f, IsVertical ? 1.0f : 0.0f});
    if (!IsElastic) place.SetLocalPosition(place.LocalPosition() - Overshoot());
    if (place.LocalPosition() != before) OnMoved(Position());
}

Vector2 ScrollView::Position() const {
    if (!Content) return {};
    const Rect view = GetTransform().LocalRect(), content = ContentRect(*Content);
    const Vector2 room = content.size - view.size, hidden = view.min - content.min;
    return {room.x > 0 ? hidden.x / room.x : 0, room.y > 0 ? hidden.y / room.y : 1};
}

void ScrollView::SetPosition(Vector2 position) {
    if (!Content) return;
    const Rect view = GetTransform().LocalRect(), content = ContentRect(*Content);
    Stop();
    _seeksPage = false;
    MoveBy(view.min - content.min - position * (content.size - view.size));
    MoveBy(-Overshoot());
}

void ScrollView::Show(const SceneObject& part) {
    const Rect view = GetTransform().LocalRect();
    const auto corners = part.GetTransform().WorldCorners();
    const Vector2 min = GetTransform().ToLocal(corners[0]), max = GetTransform().ToLocal(corners[2]);
    const auto way = [](float viewMin, float viewMax, float from, float to) {
        return from < viewMin ? viewMin - from : to > viewMax ? viewMax - to : 0;
    };
    Stop();
    _seeksPage = false;
    MoveBy({way(view.min.x, view.Max().x, min.x, max.x), way(view.min.y, view.Max().y, min.y, max.y)});
}

Vector2 ScrollView::NaturalSize() const {
    return Content ? Vector2{NaturalWidth(*Content), NaturalHeight(*Content)} : Vector2{-1, -1};
}

bool ScrollView::WantsDrag(Vector2 way) const {
    return IsInteractable && Content && (std::abs(way.x) > std::abs(way.y) ? IsHorizontal : IsVertical);
}

bool ScrollView::CatchesPress() {
    const bool glides = _velocity.Length() > CatchSpeed;
    Stop();
    return glides;
}

void ScrollView::OnBeginDrag(const PointerEvent&) {
    _isDragged = true;
    _moved = {};
}

void ScrollView::OnDrag(const PointerEvent& event) {
    if (!_isDragged || !Content) return;
    Vector2 distance = event.DeltaOn(Owner());
    const Vector2 beyond = Overshoot(), furthest = GetTransform().Size() / 2;
    const auto hold = [](float& distance, float beyond, float furthest) {  // the further out, the less it moves
        if (beyond * distance > 0) distance *= 1 - std::min(std::abs(beyond) / furthest, 1.0f);
    };
    hold(distance.x, beyond.x, furthest.x);
    hold(distance.y, beyond.y, furthest.y);
    _moved += distance;
    MoveBy(distance);
}

void ScrollView::OnEndDrag(const PointerEvent&) {
    _isDragged = false;
    _seeksPage = SettlesOnPages;
}

/// Ends the drag, since hidden objects are not notified when the finger is released, and stops all movement.
void ScrollView::OnDisabled() {
    if (std::exchange(_isDragged, false)) _seeksPage = SettlesOnPages;
    Stop();
}

bool ScrollView::OnScroll(const PointerEvent& event) {
    if (!WantsDrag(event.delta)) return false;
    Stop();
    MoveBy(event.delta * -WheelStep);
    MoveBy(-Overshoot());
    return true;
}

void ScrollView::OnLateUpdate() {
    const float seconds = Current<Loop>().UnscaledDeltaTime();
    if (!Content || seconds <= 0) return;
    const Vector2 size = Content->GetTransform().Size();
    const bool isResized = std::exchange(_contentSize, size) != size;
    if (_isDragged) {
        _velocity = Lerp(_velocity, std::exchange(_moved, {}) / seconds, std::min(seconds * Reaction, 1.0f));
        return;
    }
    if (isResized) MoveBy(-Overshoot());  // corrected at once; only a drag springs back
    Vector2 beyond = Overshoot();
    if (_seeksPage && beyond == Vector2{}) beyond = OffsetFromPage();
    if (_velocity.Length() < SlowestSpeed && beyond.Length() < 0.5f) {
        Stop();
        return MoveBy(-beyond);
    }
    const auto glide = [seconds](float& velocity, float beyond) {
        if (beyond == 0) {
            velocity *= std::pow(Friction, seconds);
        } else {  // a spring that returns without oscillating
            const float step = Spring * seconds;
            velocity = (velocity - beyond * Spring * step) / ((1 + step) * (1 + step));
        }
    };
    glide(_velocity.x, beyond.x);
    glide(_velocity.y, beyond.y);
    MoveBy(_velocity * seconds);
}

}  // namespace Engine
