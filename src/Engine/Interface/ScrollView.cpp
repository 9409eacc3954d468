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

constexpr float Friction = 0.135f;  // share of the speed that remains after a second
constexpr float Spring = 18;        // higher values return faster from beyond the ends
constexpr float MinSpeed = 10;      // slower content stops
constexpr float CatchSpeed = 200;   // a press on a list that scrolls faster only stops it
constexpr float Reaction = 25;      // how quickly the speed adapts to that of the finger
constexpr float WheelStep = 120;

/// Returns the rectangle of the content in the coordinates of the view.
Rect ContentRect(const SceneObject& content) {
    const Transform& transform = content.GetTransform();
    const Rect rect = transform.LocalRect();
    return {transform.LocalPosition() + rect.min * transform.LocalScale(), rect.size * transform.LocalScale()};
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
        const Vector2 centre = page->GetTransform().LocalPosition() + page->GetTransform().LocalRect().Center();
        const Vector2 distance = middle - content.LocalPosition() - centre * content.LocalScale();
        const Vector2 reachable =
            (distance - Overshoot(distance)) * Vector2{IsHorizontal ? 1.0f : 0.0f, IsVertical ? 1.0f : 0.0f};
        if (!nearest || (reachable - glide).Length() < (*nearest - glide).Length()) nearest = reachable;
    }
    return -nearest.value_or(Vector2{});
}

void ScrollView::MoveBy(Vector2 distance) {
    if (!Content) return;
    Transform& transform = Content->GetTransform();
    const Vector2 before = transform.LocalPosition();
    transform.SetLocalPosition(before + distance * Vector2{IsHorizontal ? 1.0f : 0.0f, IsVertical ? 1.0f : 0.0f});
    if (!IsElastic) transform.SetLocalPosition(transform.LocalPosition() - Overshoot());
    if (transform.LocalPosition() != before) OnMoved(Position());
}

Vector2 ScrollView::Position() const {
    if (!Content) return {};
    const Rect view = GetTransform().LocalRect(), content = ContentRect(*Content);
    const Vector2 range = content.size - view.size, hidden = view.min - content.min;
    return {range.x > 0 ? hidden.x / range.x : 0, range.y > 0 ? hidden.y / range.y : 1};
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
    const auto shift = [](float viewMin, float viewMax, float from, float to) {
        return from < viewMin ? viewMin - from : to > viewMax ? viewMax - to : 0;
    };
    Stop();
    _seeksPage = false;
    MoveBy({shift(view.min.x, view.Max().x, min.x, max.x), shift(view.min.y, view.Max().y, min.y, max.y)});
}

Vector2 ScrollView::NaturalSize() const {
    return Content ? Vector2{NaturalWidth(*Content), NaturalHeight(*Content)} : Vector2{-1, -1};
}

bool ScrollView::WantsDrag(Vector2 direction) const {
    return IsInteractable && Content && (std::abs(direction.x) > std::abs(direction.y) ? IsHorizontal : IsVertical);
}

bool ScrollView::CatchesPress() {
    const bool glides = _velocity.Length() > CatchSpeed;
    Stop();
    return glides;
}

void ScrollView::OnBeginDrag(const PointerEvent&) {
    _isDragged = true;
    _dragged = {};
}

void ScrollView::OnDrag(const PointerEvent& event) {
    if (!_isDragged || !Content) return;
    Vector2 distance = event.DeltaOn(Owner());
    const Vector2 overshoot = Overshoot(), maxOvershoot = GetTransform().Size() / 2;
    const auto resist = [](float& distance, float overshoot, float max) {  // the further out, the less it moves
        if (overshoot * distance > 0) distance *= 1 - std::min(std::abs(overshoot) / max, 1.0f);
    };
    resist(distance.x, overshoot.x, maxOvershoot.x);
    resist(distance.y, overshoot.y, maxOvershoot.y);
    _dragged += distance;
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
        _velocity = Lerp(_velocity, std::exchange(_dragged, {}) / seconds, std::min(seconds * Reaction, 1.0f));
        return;
    }
    if (isResized) MoveBy(-Overshoot());  // corrected at once; only a drag springs back
    Vector2 offset = Overshoot();
    if (_seeksPage && offset == Vector2{}) offset = OffsetFromPage();
    if (_velocity.Length() < MinSpeed && offset.Length() < 0.5f) {
        Stop();
        return MoveBy(-offset);
    }
    const auto glide = [seconds](float& velocity, float offset) {
        if (offset == 0) {
            velocity *= std::pow(Friction, seconds);
        } else {  // a spring that returns without oscillating
            const float step = Spring * seconds;
            velocity = (velocity - offset * Spring * step) / ((1 + step) * (1 + step));
        }
    };
    glide(_velocity.x, offset.x);
    glide(_velocity.y, offset.y);
    MoveBy(_velocity * seconds);
}

}  // namespace Engine
