/*
 * Sizes and places the children of layout groups in every frame. Enabled groups join a shared
 * list, sorted by depth, and each gets a LayOutNow call in the layout phase. That call asks for
 * the natural size, applies it where the group fits its children, and lets Arrange of the derived
 * class place them with Put. Measuring and placing both start from LaidOutChildren, so they agree
 * on which children count and how large they are.
 */
#include "Engine/Interface/Layout.h"

#include <algorithm>

#include "Engine/Context.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

DESCRIBE(LayoutElement) {
    is.A<Component>();
    is.Stored<&LayoutElement::Width>("Width");
    is.Stored<&LayoutElement::Height>("Height");
    is.Stored<&LayoutElement::Flexible>("Flexible");
    is.Stored<&LayoutElement::IgnoresLayout>("IgnoresLayout");
}

DESCRIBE(LayoutGroup) {
    is.A<Component>();
    is.A<INaturalSize>();
    is.Stored<&LayoutGroup::Padding>("Padding");
    is.Stored<&LayoutGroup::Alignment>("Alignment");
    is.Stored<&LayoutGroup::FitsWidth>("FitsWidth");
    is.Stored<&LayoutGroup::FitsHeight>("FitsHeight");
}

DESCRIBE(StackLayout) {
    is.A<LayoutGroup>();
    is.Stored<&StackLayout::IsVertical>("IsVertical");
    is.Stored<&StackLayout::Spacing>("Spacing");
    is.Stored<&StackLayout::StretchesAcross>("StretchesAcross");
    is.Stored<&StackLayout::IsReversed>("IsReversed");
}

DESCRIBE(GridLayout) {
    is.A<LayoutGroup>();
    is.Stored<&GridLayout::CellSize>("CellSize");
    is.Stored<&GridLayout::Spacing>("Spacing");
    is.Stored<&GridLayout::Columns>("Columns");
}

namespace {

int DepthOf(const SceneObject& object) { return object.Parent() ? DepthOf(*object.Parent()) + 1 : 0; }

/// Inner groups go first, so that outer ones know how large they are.
struct ActiveLayouts {
    std::vector<LayoutGroup*> groups;
    Handle everyFrame = Current<Loop>().Every(Phase::Layout, [this] {
        // Loops over a copy, since a group that is enabled or disabled meanwhile changes the list
        // and would invalidate the iterators.
        const auto snapshot = groups;
        for (LayoutGroup* group : snapshot) group->LayOutNow();
    });

    void Join(LayoutGroup& group) {
        groups.push_back(&group);
        std::ranges::stable_sort(groups, std::greater(), [](const LayoutGroup* one) { return DepthOf(one->Owner()); });
    }
};

}  // namespace

void LayoutGroup::OnEnabled() { Current<ActiveLayouts>().Join(*this); }
void LayoutGroup::OnDisabled() { std::erase(Current<ActiveLayouts>().groups, this); }

void LayoutGroup::LayOutNow() {
    const Vector2 needed = NaturalSize();
    Vector2 size = GetTransform().Size();
    if (FitsWidth) size.x = needed.x;
    if (FitsHeight) size.y = needed.y;
    // The size has to be set before Arrange, which reads it again through Inside.
    GetTransform().SetSize(size);
    Arrange();
}

std::vector<LayoutGroup::Child> LayoutGroup::LaidOutChildren() const {
    std::vector<Child> children;
    for (const auto& object : Owner().Children()) {
        const auto* element = object->Get<LayoutElement>();
        if (!object->IsActiveSelf() || !object->GetTransform().HasRect() || (element && element->IgnoresLayout)) continue;
        Vector2 size = object->GetTransform().Size();
        const auto* group = object->Get<LayoutGroup>();
        // A nested group that fits its children is asked directly, so its size is right even if it
        // has not been laid out yet. Fixed sizes of a LayoutElement still take precedence.
        if (group && group->FitsWidth) size.x = group->NaturalSize().x;
        if (group && group->FitsHeight) size.y = group->NaturalSize().y;
        if (element) size = {element->Width.value_or(size.x), element->Height.value_or(size.y)};
        // Sizes are in the coordinates of the parent, with the child's scale included: a child 100
        // wide with a scale of 0.5 takes up 50. Put divides by the scale again.
        children.push_back({&object->GetTransform(), size * object->GetTransform().LocalScale(), element ? element->Flexible : Vector2{}});
    }
    return children;
}

Rect LayoutGroup::Inside() const {
    const Rect rect = GetTransform().LocalRect();
    return {rect.min + Vector2{Padding[0], Padding[1]}, rect.size - PaddingSize()};
}

void LayoutGroup::Put(const Child& child, Vector2 lowerLeft, Vector2 size) {
    const Vector2 scale = child.place->LocalScale();
    child.place->SetSize({scale.x == 0 ? 0 : size.x / scale.x, scale.y == 0 ? 0 : size.y / scale.y});
    // The position is that of the pivot: a size of 50 x 20 at (10, 0) with a central pivot gives
    // (35, 10).
    child.place->SetLocalPosition(lowerLeft + child.place->Pivot() * size);
}

Vector2 StackLayout::NaturalSize() const {
    float along = 0, across = 0;
    const auto children = LaidOutChildren();
    for (const Child& child : children) {
        along += IsVertical ? child.size.y : child.size.x;
        across = std::max(across, IsVertical ? child.size.x : child.size.y);
    }
    // There is one gap fewer than children. Without the check, the unsigned size would wrap around
    // for an empty group.
    if (!children.empty()) along += Spacing * static_cast<float>(children.size() - 1);
    return (IsVertical ? Vector2{across, along} : Vector2{along, across}) + PaddingSize();
}

void StackLayout::Arrange() {
    auto children = LaidOutChildren();
    if (IsReversed) std::ranges::reverse(children);
    const Rect inside = Inside();
    const Vector2 needed = NaturalSize() - PaddingSize(), spare = inside.size - needed;
    float shares = 0;
    for (const Child& child : children) shares += IsVertical ? child.flexible.y : child.flexible.x;
    const float left = IsVertical ? spare.y : spare.x;
    // In a row 300 wide, two children of 100 with a spacing of 10 leave 90. With flexible values
    // of 1 and 2, a share is 30 and they become 130 and 160 wide. The room is then used up, so the
    // alignment along the row no longer matters.
    const float share = shares > 0 && left > 0 ? left / shares : 0;

    // A column runs downwards from its top, a row to the right.
    float at = IsVertical ? inside.Max().y - (share > 0 ? 0 : spare.y * (1 - Alignment.y)) : inside.min.x + (share > 0 ? 0 : spare.x * Alignment.x);
    for (const Child& child : children) {
        Vector2 size = child.size + child.flexible * share * (IsVertical ? Vector2{0, 1} : Vector2{1, 0});
        if (StretchesAcross) (IsVertical ? size.x : size.y) = IsVertical ? inside.size.x : inside.size.y;
        const Vector2 room = inside.size - size;
        if (IsVertical) {
            // Put expects the lower left corner, so a column goes down by the child's height
            // before placing it, while a row advances afterwards.
            at -= size.y;
            Put(child, {inside.min.x + room.x * Alignment.x, at}, size);
            at -= Spacing;
        } else {
            Put(child, {at, inside.min.y + room.y * Alignment.y}, size);
            at += size.x + Spacing;
        }
    }
}

int GridLayout::ColumnsFor(size_t count) const {
    if (Columns > 0) return Columns;
    if (FitsWidth) return std::max(static_cast<int>(count), 1);
    const float room = GetTransform().Size().x - PaddingSize().x;
    // The last column has no spacing after it, so one is added to the room: with cells of 100 and
    // a spacing of 10, a room of 320 gives 330 / 110 = 3 columns. The 0.01 absorbs rounding
    // errors, and the limits prevent a division by zero and a result below 1.
    return std::max(static_cast<int>((room + Spacing.x + 0.01f) / std::max(CellSize.x + Spacing.x, 1.0f)), 1);
}

Vector2 GridLayout::NaturalSize() const {
    const size_t count = LaidOutChildren().size();
    if (count == 0) return PaddingSize();
    // Rounds up: 7 children in 3 columns need (7 + 2) / 3 = 3 rows.
    const int columns = ColumnsFor(count), rows = (static_cast<int>(count) + columns - 1) / columns;
    // Columns that stay empty do not count, so two children in a grid of five columns are only two
    // cells wide.
    const Vector2 cells{static_cast<float>(std::min(columns, static_cast<int>(count))), static_cast<float>(rows)};
    return cells * (CellSize + Spacing) - Spacing + PaddingSize();
}

void GridLayout::Arrange() {
    const auto children = LaidOutChildren();
    const Rect inside = Inside();
    const Vector2 spare = inside.size - (NaturalSize() - PaddingSize());
    const int columns = ColumnsFor(children.size());
    const float left = inside.min.x + spare.x * Alignment.x, top = inside.Max().y - spare.y * (1 - Alignment.y);
    for (size_t i = 0; i < children.size(); ++i) {
        // Fills row by row: with 3 columns, the child with index 4 goes to column 1 of row 1, both
        // counted from 0. Each child gets the cell size, whatever its own size is.
        const auto column = static_cast<float>(static_cast<int>(i) % columns), row = static_cast<float>(static_cast<int>(i) / columns);
        Put(children[i], {left + column * (CellSize.x + Spacing.x), top - row * (CellSize.y + Spacing.y) - CellSize.y}, CellSize);
    }
}

}  // namespace Engine
