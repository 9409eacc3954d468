/*
 * Walks the active objects of the scene and lists their visuals in drawing order, with the
 * opacity, clipping and touch state they inherit. Each object first gathers its visuals and group
 * settings, then applies the settings to those visuals and passes them to its children. The
 * returned list is reused, so it holds only until the next `Collect`.
 */
#include "Engine/Graphics/VisibleList.h"

#include <algorithm>

#include "Engine/Basics/Context.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Scene/Scene.h"

namespace Engine {

namespace {

Rect BoundsOf(const std::array<Vector2, 4>& corners) {
    const auto [left, right] = std::ranges::minmax(corners, {}, &Vector2::x);
    const auto [low, high] = std::ranges::minmax(corners, {}, &Vector2::y);
    return {{left.x, low.y}, {right.x - left.x, high.y - low.y}};
}

Rect Intersect(const Rect& a, const Rect& b) {
    const Vector2 min{std::max(a.min.x, b.min.x), std::max(a.min.y, b.min.y)};
    const Vector2 max{std::min(a.Max().x, b.Max().x), std::min(a.Max().y, b.Max().y)};
    // Rectangles that don't meet give a size of zero, not a negative one: 0 to 2 and 5 to 6 would
    // otherwise have width -3.
    return {min, {std::max(max.x - min.x, 0.0f), std::max(max.y - min.y, 0.0f)}};
}

}  // namespace

const std::vector<VisibleList::Item>& VisibleList::Collect() {
    _items.clear();
    for (const auto& root : Current<Scene>().Roots()) Collect(*root, {});
    // Visuals with equal sorting keep the order of the tree, parents before children. The position
    // is needed because this sort is not stable.
    std::ranges::sort(_items, {}, [](const Item& item) { return std::pair(item.sorting, item.treePosition); });
    return _items;
}

// `around` is passed by value, so changes made here reach the descendants but not the siblings. An
// inactive object hides its whole subtree.
void VisibleList::Collect(const SceneObject& object, Surroundings around) {
    if (!object.IsActive()) return;
    const SortingLayers& layers = Current<SortingLayers>();
    const size_t first = _items.size();
    bool clips = false;
    for (const auto& component : object.Components()) {
        if (!component->IsActive()) continue;
        if (auto* visual = dynamic_cast<Visual*>(component.get())) {
            _items.push_back({.visual = visual,
                              .sorting = {layers.IndexOf(visual->SortingLayer), visual->SortingOrder},
                              .treePosition = _items.size(),
                              .layer = object.Layer});
            clips |= visual->ClipsChildren();
        } else if (const auto* canvas = dynamic_cast<const Canvas*>(component.get())) {
            if (canvas->OverridesSorting) around.group = {layers.IndexOf(canvas->SortingLayer), canvas->SortingOrder};
            const auto* raycaster = object.Get<GraphicRaycaster>();
            // A canvas can only switch touches off here; it cannot restore what a canvas or group
            // above it has disabled.
            around.isTouchable &= raycaster && raycaster->IsActive();
        } else if (const auto* sorting = dynamic_cast<const SortingGroup*>(component.get())) {
            around.group = {layers.IndexOf(sorting->SortingLayer), sorting->SortingOrder};
        } else if (const auto* group = dynamic_cast<const CanvasGroup*>(component.get())) {
            // Opacities multiply: 0.5 within 0.5 gives 0.25, or 0.5 if the parent groups are
            // ignored.
            around.alpha = group->Alpha * (group->IgnoresParentGroups ? 1 : around.alpha);
            around.isTouchable = group->BlocksRaycasts && (group->IgnoresParentGroups || around.isTouchable);
        }
    }
    // This needs a second pass, since a group may come after the visual in the list of components.
    for (size_t i = first; i < _items.size(); ++i) {  // groups also apply to visuals on the same object
        Item& item = _items[i];
        item.sorting = around.group.value_or(item.sorting);
        item.alpha = around.alpha;
        item.clip = around.clip;
        item.isTouchable = around.isTouchable;
    }
    // Set only after the object's own items are finished, so its rectangle clips the children but
    // not itself. Nested areas intersect and can only shrink.
    if (clips) {
        const Rect area = BoundsOf(object.GetTransform().WorldCorners());
        around.clip = around.clip ? Intersect(*around.clip, area) : area;
    }
    for (const auto& child : object.Children()) Collect(*child, around);
}

}  // namespace Engine
