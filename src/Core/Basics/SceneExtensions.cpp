/*
 * Helpers for positions, bounds, children, cameras and scroll views. Conversions between screen,
 * viewport and world go through a camera, which GetCamera finds by the object's layer. Bounds are
 * taken from the four world corners of a transform, and both scroll functions build on them:
 * CenteredPosition measures the item and the content in the view's own space and turns the
 * distance into a scroll position from 0 to 1.
 */
#include "Core/Basics/SceneExtensions.h"

#include <fmt/format.h>

#include <algorithm>
#include <numbers>
#include <stdexcept>

#include "Core/Basics/Collections/Collections.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Motion/Tween.h"

namespace Core {

namespace {

// Compares all four points, because after a rotation any corner can be the outermost one.
Rect BoundsOf(const std::array<Vector2, 4>& points) {
    const auto [left, right] = std::ranges::minmax({points[0].x, points[1].x, points[2].x, points[3].x});
    const auto [bottom, top] = std::ranges::minmax({points[0].y, points[1].y, points[2].y, points[3].y});
    return {{left, bottom}, {right - left, top - bottom}};
}

/// Returns the scroll position at which the item is in the middle of the view, as far as the content allows.
Vector2 CenteredPosition(const ScrollView& view, const SceneObject& item) {
    const Rect window = view.GetTransform().LocalRect();
    const Vector2 hidden = TransformBoundsTo(*view.Content, view.Owner()).size - window.size;
    const Vector2 distance = TransformBoundsTo(item, view.Owner()).Center() - window.Center();
    const auto move = [](float position, float distance, float hidden) {
        // A scroll position is a share of the hidden length. With a window of 100 and content of
        // 300, 200 are hidden, so an item 50 above the middle moves the position from 0.5 to 0.75.
        // If nothing is hidden, the position stays, and there is no division by 0.
        return std::clamp(hidden > 0 ? position + distance / hidden : position, 0.0f, 1.0f);
    };
    const Vector2 from = view.Position();
    return {move(from.x, distance.x, hidden.x), move(from.y, distance.y, hidden.y)};
}

}  // namespace

Camera& GetCamera(const SceneObject& object) {
    Camera* camera = Camera::Of(object.Layer);
    if (camera) return *camera;
    throw std::logic_error(
        fmt::format("Failed to find camera for object name: {} layer: {}", object.Name, object.Layer));
}

Vector2 ConvertWorldPosition(Vector2 position, const SceneObject& source, const SceneObject& target) {
    // The two objects may be seen by different cameras, so the viewport serves as their common
    // space.
    return GetCamera(target).ViewportToWorld(GetCamera(source).WorldToViewport(position));
}

Vector2 GetViewportPosition(const SceneObject& object) {
    return GetCamera(object).WorldToViewport(object.GetTransform().Position());
}

Rect GetWorldRect(const SceneObject& object) { return BoundsOf(object.GetTransform().WorldCorners()); }

Rect TransformBoundsTo(const SceneObject& source, const SceneObject& target) {
    auto corners = source.GetTransform().WorldCorners();
    for (Vector2& corner : corners) corner = target.GetTransform().ToLocal(corner);
    return BoundsOf(corners);
}

bool ContainsScreenPoint(const SceneObject& object, Vector2 screenPoint) {
    // The world rect is upright, so for a rotated object this also accepts points in the corners
    // around it.
    return GetWorldRect(object).Contains(GetCamera(object).ScreenToWorld(screenPoint));
}

int GetActiveChildCount(const SceneObject& object, bool recursive) {
    int count = 0;
    for (const auto& child : object.Children()) {
        // An inactive child is skipped with everything below it, even if its own children are
        // active.
        if (child->IsActiveSelf()) count += 1 + (recursive ? GetActiveChildCount(*child, true) : 0);
    }
    return count;
}

void SetHorizontalProgress(SceneObject& object, float value) {
    const SceneObject* parent = object.Parent();
    if (!parent || !parent->GetTransform().HasRect())
        throw std::logic_error(fmt::format("Parent of {} is null.", object.Name));
    Transform& transform = object.GetTransform();
    const float width = parent->GetTransform().Size().x;
    // The size delta is what is missing from the parent's width: with a width of 200, a value of
    // 0.25 gives -150 and a value of 1 gives 0.
    transform.SetSizeDelta({(std::clamp(value, 0.0f, 1.0f) - 1) * width, transform.SizeDelta().y});
}

void DestroyChildren(SceneObject& holder, const std::vector<SceneObject*>& except) {
    // Iterates over a copy, so that destroying a child cannot disturb the loop.
    const std::vector children(holder.Children().begin(), holder.Children().end());
    for (const auto& child : children) {
        if (!Contains(except, child.get())) child->Destroy();
    }
}

void FitOrthographicCameraWithWorldRect(Camera& camera, Rect rect) {
    const Vector2 screen = Current<Display>().Size();
    // The size is half the visible height. On a screen of 1000 x 2000, a rect of 10 x 10 needs a
    // height of 20 to fit its width, so the size is 10.
    camera.OrthographicSize = std::max(rect.size.y, rect.size.x * screen.y / screen.x) / 2;
    camera.GetTransform().SetPosition(rect.Center());
}

Rect ScreenToWorldRect(const Camera& camera, Rect rect) {
    const Vector2 min = camera.ScreenToWorld(rect.min);
    return {min, camera.ScreenToWorld(rect.Max()) - min};
}

// Takes links because the view and the item can be destroyed during the waits. Once the target is
// known, only the view is needed.
Task<> CenterOnItemAsync(Link<ScrollView> view, Link<SceneObject> item, CancelToken token) {
    constexpr float Seconds = 0.5f, MinDistance = 0.05f;
    co_await Delay(0.1, token);
    if (!view || !view->Content || !item) co_return;
    const Vector2 from = view->Position(), to = CenteredPosition(*view, *item);
    if ((to - from).Length() > MinDistance) {
        for (float time = 0; time < Seconds; time += Current<Loop>().DeltaTime()) {
            // Starts slowly and gets faster: after half the time, the view has covered about 0.29
            // of the way.
            view->SetPosition(Lerp(from, to, 1 - std::cos(time / Seconds * std::numbers::pi_v<float> / 2)));
            co_await NextFrame(token);
            if (!view) co_return;
        }
    }
    // The loop stops short of the full time, and is skipped for small distances, so the exact
    // target is set here.
    view->SetPosition(to);
}

Task<> ScrollToCenter(ScrollView& view, const SceneObject& item, float seconds) {
    if (!view.Content) return Done();
    const Vector2 from = view.Position(), middle = CenteredPosition(view, item);
    // Moves along one axis only and keeps the current position on the other.
    const Vector2 to = view.IsHorizontal ? Vector2{middle.x, from.y} : Vector2{from.x, middle.y};
    if (seconds > 0)
        return Change(view, from, to, seconds, [&view](Vector2 next) { view.SetPosition(next); }).GetTask();
    view.SetPosition(to);
    return Done();
}

}  // namespace Core
