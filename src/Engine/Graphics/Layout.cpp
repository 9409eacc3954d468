/*
 * Keeps the interface laid out by resizing and moving objects, one axis after the other. Canvases,
 * fitters and groups stand in the lists of `Layouts`, which fitters and groups join when enabled
 * and leave when disabled. In each round the fitters first size the objects that no group
 * controls, then the groups place their children, parents before descendants. Stacks and grids
 * share the measuring in `ChildrenOn` and the writing in `Put`, and differ only in how they divide
 * the space. The horizontal pass must come first, because heights may be derived from widths that
 * are already set.
 */
#include "Engine/Graphics/Layout.h"

#include <algorithm>
#include <cmath>

#include "Engine/Basics/Context.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Scene/Scene.h"

namespace Engine {

DESCRIBE(SizeFitter) {
    is.A<Component>();
    is.Stored<&SizeFitter::Width>("Width");
    is.Stored<&SizeFitter::Height>("Height");
    is.Stored<&SizeFitter::Aspect>("Aspect");
    is.Stored<&SizeFitter::MaxSize>("MaxSize");
}

DESCRIBE(LayoutElement) {
    is.A<Component>();
    is.A<INaturalSize>();
    is.Stored<&LayoutElement::Width>("Width");
    is.Stored<&LayoutElement::Height>("Height");
    is.Stored<&LayoutElement::Priority>("Priority");
    is.Stored<&LayoutElement::MinSize>("MinSize");
    is.Stored<&LayoutElement::Flexible>("Flexible");
    is.Stored<&LayoutElement::IgnoresLayout>("IgnoresLayout");
}

// `Padding` and `Alignment` are described once here. `StackLayout` and `GridLayout` name this type
// as their base and add only their own fields.
DESCRIBE(LayoutGroup) {
    is.A<Component>();
    is.A<INaturalSize>();
    is.Stored<&LayoutGroup::Padding>("Padding");
    is.Stored<&LayoutGroup::Alignment>("Alignment");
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
    is.Stored<&GridLayout::Rows>("Rows");
    is.Stored<&GridLayout::IsVertical>("IsVertical");
    is.Stored<&GridLayout::Start>("Start");
    is.Stored<&GridLayout::SpreadsLastRow>("SpreadsLastRow");
}

namespace {

// Returns a reference, so that code written for one axis can change that component and leave the
// other alone. The overload below reads from constants and temporaries.
float& On(Vector2& vector, Axis axis) { return axis == Axis::Horizontal ? vector.x : vector.y; }
float On(const Vector2& vector, Axis axis) { return axis == Axis::Horizontal ? vector.x : vector.y; }

float NaturalSizeOn(const SceneObject& object, Axis axis) {
    return axis == Axis::Horizontal ? NaturalWidth(object) : NaturalHeight(object);
}

int DepthOf(const SceneObject& object) { return object.Parent() ? DepthOf(*object.Parent()) + 1 : 0; }

// `Fit`, `ChildrenOn` and the cell count of a grid all rely on this test. They must agree: a child
// that its group skips has to size itself, and one that the group places must not.
bool TakesPart(const SceneObject& child) {
    const auto* element = child.Get<LayoutElement>();
    return child.IsActiveSelf() && child.GetTransform().HasRect() && !(element && element->IgnoresLayout);
}

}  // namespace

// ---- The whole interface -------------------------------------------------------------------------------------------

Layouts::Layouts() : _everyFrame(Current<Loop>().Every(Phase::Layout, [this] { Run(); })) {}

void Layouts::Run() {
    constexpr int MaxRounds = 4;  // a component may react to its new size by changing sizes again
    // Ends as soon as `AnnounceSizes` returns false. The limit stops components that keep changing
    // each other's sizes from blocking the frame; the result of the last round then stands.
    for (int round = 0; round < MaxRounds; ++round) {
        LayOut();
        if (!Current<Scene>().AnnounceSizes()) return;
    }
}

void Layouts::LayOut() {
    for (Canvas* canvas : _canvases) canvas->Fit();
    // A group must have its own final size before it divides it among its children, so parents are
    // arranged before nested groups. Sorting in each round also covers groups that were enabled or
    // moved to another parent since the last one.
    std::ranges::stable_sort(_groups, {}, [](const LayoutGroup* group) { return DepthOf(group->Owner()); });
    for (const Axis axis : {Axis::Horizontal, Axis::Vertical}) {
        for (SizeFitter* fitter : _fitters) fitter->Fit(axis);
        for (LayoutGroup* group : _groups) group->Arrange(axis);
    }
}

// ---- Sizes ---------------------------------------------------------------------------------------------------------

void SizeFitter::OnEnabled() { Current<Layouts>()._fitters.push_back(this); }
// The list holds plain pointers, so a fitter that stayed in it after its end would be used by the
// next layout.
void SizeFitter::OnDisabled() { std::erase(Current<Layouts>()._fitters, this); }

std::optional<float> SizeFitter::SizeOn(Axis axis) const {
    // The aspect takes precedence over `Height` and `MaxSize`. A width of 300 with an aspect of
    // 1.5 gives a height of 200. This reads the current width, so it is right only once the
    // horizontal pass has set it.
    if (axis == Axis::Vertical && Aspect) return GetTransform().Size().x / *Aspect;
    if (!(axis == Axis::Horizontal ? Width : Height)) return {};
    const float size = NaturalSizeOn(Owner(), axis), max = On(MaxSize, axis);
    return max > 0 ? std::min(size, max) : size;
}

void SizeFitter::Fit(Axis axis) {
    const SceneObject* parent = Owner().Parent();
    const auto* group = parent ? parent->Get<LayoutGroup>() : nullptr;
    // If both set the size, they would overwrite each other in every round. The group still
    // respects this fitter, since `ChildrenOn` asks `SizeOn` for the preferred size.
    if (group && group->IsActive() && TakesPart(Owner())) return;  // the group sets its size
    Vector2 size = GetTransform().Size();
    // An axis without a fitted size keeps its present value, as `SetSize` takes both axes at once.
    On(size, axis) = SizeOn(axis).value_or(On(size, axis));
    if (size != GetTransform().Size()) GetTransform().SetSize(size);
}

void LayoutGroup::OnEnabled() { Current<Layouts>()._groups.push_back(this); }
void LayoutGroup::OnDisabled() { std::erase(Current<Layouts>()._groups, this); }

/// Measures the children. Those that shrink or grow start from their preferred size, not from that of the last layout.
std::vector<LayoutGroup::Child> LayoutGroup::ChildrenOn(Axis axis) const {
    std::vector<Child> children;
    for (const auto& object : Owner().Children()) {
        if (!TakesPart(*object)) continue;
        const auto* element = object->Get<LayoutElement>();
        const auto* fitter = object->Get<SizeFitter>();
        const float flexible = element ? On(element->Flexible, axis) : 0;
        // The first source that yields a size wins: an enabled fitter, the natural size if the
        // element sets one on this axis, the minimum of a flexible child, and last the present
        // size. A flexible child must not use its present size, or the space it was given last
        // time would count as its preference and it could not become smaller again.
        std::optional<float> size, min;
        if (element && element->MinSize) min = On(*element->MinSize, axis);
        if (fitter && fitter->IsEnabled()) size = fitter->SizeOn(axis);
        if (!size && element && On(element->NaturalSize(), axis) >= 0) size = NaturalSizeOn(*object, axis);
        if (!size && flexible > 0) size = min.value_or(0);
        if (!size) size = On(object->GetTransform().Size(), axis);
        // The minimum is capped at the preferred size, so `min <= size` holds for every child.
        // `ArrangeAlong` needs this for its shrinkable amount, and `ArrangeAcross` for
        // `std::clamp`. Without a minimum both are equal, and the child does not shrink.
        children.push_back({object.get(), *size, std::min(min.value_or(*size), *size), flexible});
    }
    return children;
}

LayoutGroup::Span LayoutGroup::InsideOn(Axis axis) const {
    const Rect rect = GetTransform().LocalRect();
    // The first two paddings, left and bottom, move the lower left corner; the size loses the
    // padding of both sides. It becomes negative if the padding is larger than the rectangle.
    return {On(rect.min + Vector2{Padding[0], Padding[1]}, axis), On(rect.size - PaddingSize(), axis)};
}

void LayoutGroup::Put(SceneObject& child, Axis axis, float from, float size) {
    constexpr float Tolerance = 0.01f;  // smaller differences are ignored
    Transform& transform = child.GetTransform();
    if (Vector2 newSize = transform.Size(); std::abs(On(newSize, axis) - size) > Tolerance) {
        On(newSize, axis) = size;
        transform.SetSize(newSize);
    }
    // `from` is the left or lower edge, but the position of an object is that of its pivot. An
    // edge at 10, a size of 100 and a pivot of 0.5 give a position of 60.
    const float pivot = from + On(transform.Pivot(), axis) * size;
    if (Vector2 position = transform.LocalPosition(); std::abs(On(position, axis) - pivot) > Tolerance) {
        On(position, axis) = pivot;
        transform.SetLocalPosition(position);
    }
}

// ---- Rows and columns ----------------------------------------------------------------------------------------------

Vector2 StackLayout::NaturalSize() const {
    Vector2 total;
    for (const Axis axis : {Axis::Horizontal, Axis::Vertical}) {
        const auto children = ChildrenOn(axis);
        float& size = On(total, axis);
        // Sizes add up along the stack, while across it the largest child counts. Three children
        // of 100 with a spacing of 10 need 320 along, plus padding.
        for (const Child& child : children) size = axis == Along() ? size + child.size : std::max(size, child.size);
        if (axis == Along() && !children.empty()) size += Spacing * static_cast<float>(children.size() - 1);
    }
    return total + PaddingSize();
}

void StackLayout::Arrange(Axis axis) {
    if (axis == Along())
        ArrangeAlong();
    else
        ArrangeAcross(axis);
}

void StackLayout::ArrangeAlong() {
    std::vector<Child> children = ChildrenOn(Along());
    if (children.empty()) return;
    // Positions are assigned in ascending order below, so the list has to start with the leftmost
    // or lowest child. For a column that is the last child, unless the column is reversed too.
    if (IsReversed != IsVertical) std::ranges::reverse(children);  // y points up, but a column runs downwards
    const Span inside = InsideOn(Along());
    float spare = inside.size - Spacing * static_cast<float>(children.size() - 1);  // negative if space is short
    float flexible = 0, shrinkable = 0;
    for (const Child& child : children) {
        spare -= child.size;
        flexible += child.flexible;
        shrinkable += child.size - child.min;
    }
    // Spare space is shared in proportion to `flexible`: 200 spare pixels with shares of 1 and 3
    // add 50 and 150. Nothing is then left for the alignment.
    if (spare > 0 && flexible > 0) {
        for (Child& child : children) child.size += spare * child.flexible / flexible;
        spare = 0;
    } else if (spare < 0 && shrinkable > 0) {
        // Each child gives up the same fraction of what it can lose. If 60 are missing and the
        // children can lose 100 in total, the share is 0.6. It stops at 1, so no child falls below
        // its minimum.
        const float share = std::min(-spare / shrinkable, 1.0f);
        for (Child& child : children) child.size -= (child.size - child.min) * share;
        spare += shrinkable * share;
    }
    // What is still left is placed by the alignment. If it is negative, the children overflow: at
    // 0.5 equally on both sides, at 0 only at the far end.
    float position = inside.from + spare * On(Alignment, Along());
    for (const Child& child : children) {
        Put(*child.object, Along(), position, child.size);
        position += child.size + Spacing;
    }
}

void StackLayout::ArrangeAcross(Axis axis) {
    const Span inside = InsideOn(axis);
    for (const Child& child : ChildrenOn(axis)) {
        const bool fills = StretchesAcross || child.flexible > 0;
        // A child that does not fill the space keeps its preferred size if it fits, and otherwise
        // shrinks down to its minimum. With a preferred size of 120 and a minimum of 50, a space
        // of 80 gives 80 and a space of 30 gives 50.
        const float size = fills ? inside.size : std::clamp(inside.size, child.min, child.size);
        Put(*child.object, axis, inside.from + (inside.size - size) * On(Alignment, axis), size);
    }
}

// ---- Grids ---------------------------------------------------------------------------------------------------------

namespace {

// Division rounded up, so that an incomplete line counts: 7 cells with 3 per line need 3 lines.
// `cellsPerLine` must be positive.
int LinesFor(int count, int cellsPerLine) { return (count + cellsPerLine - 1) / cellsPerLine; }

}  // namespace

/// Returns the number of cells in a line: a row, or a column if `IsVertical`.
int GridLayout::CellsPerLine(int count) const {
    const int lines = IsVertical ? Columns : Rows;
    int cells = IsVertical ? Rows : Columns;
    // A fixed number of cells per line takes precedence. If only the number of lines is fixed, the
    // cells follow from it: 10 children in 3 lines make 4 per line.
    if (cells <= 0 && lines > 0) cells = LinesFor(count, lines);
    if (cells <= 0) {  // as many as fit
        const float step = On(CellSize + Spacing, Along());
        // The last cell needs no spacing after it, so one spacing is added to the space. Cells of
        // 100 with a spacing of 10 in a width of 320 give 330 / 110 = 3. The small addition below
        // keeps a rounding error from losing a cell that just fits.
        const float space = On(GetTransform().Size() - PaddingSize() + Spacing, Along());
        cells = static_cast<int>((space + 0.01f) / std::max(step, 1.0f));
    }
    return std::clamp(cells, 1, std::max(count, 1));
}

Vector2 GridLayout::NaturalSize() const {
    const auto takesPart = [](const auto& child) { return TakesPart(*child); };
    const auto count = static_cast<int>(std::ranges::count_if(Owner().Children(), takesPart));
    if (count == 0) return PaddingSize();
    const int cellsPerLine = CellsPerLine(count);
    Vector2 cells;
    // Without fixed columns or rows, the grid asks for a single line along its direction. The
    // other axis still counts the lines that result from the present rectangle.
    On(cells, Along()) = static_cast<float>(Columns > 0 || Rows > 0 ? cellsPerLine : count);
    On(cells, IsVertical ? Axis::Horizontal : Axis::Vertical) = static_cast<float>(LinesFor(count, cellsPerLine));
    return cells * (CellSize + Spacing) - Spacing + PaddingSize();
}

void GridLayout::Arrange(Axis axis) {
    const auto children = ChildrenOn(axis);
    const auto count = static_cast<int>(children.size());
    if (count == 0) return;
    // The last line has between 1 and `cellsPerLine` cells: 7 children with 3 per line leave 6 % 3
    // + 1 = 1, and 6 children leave 3, a full line.
    const int cellsPerLine = CellsPerLine(count), cellsInLastLine = (count - 1) % cellsPerLine + 1;
    const bool isAlong = axis == Along();
    const int cellsOnAxis = isAlong ? cellsPerLine : LinesFor(count, cellsPerLine);
    const float cellSize = On(CellSize, axis), spacing = On(Spacing, axis);
    const float length = (cellSize + spacing) * static_cast<float>(cellsOnAxis) - spacing;
    const Span inside = InsideOn(axis);
    const float from = inside.from + (inside.size - length) * On(Alignment, axis);

    const bool spreadsLastLine = SpreadsLastRow && isAlong && cellsInLastLine < cellsPerLine;
    // Equal gaps go before, between and after the cells of the last line. Two cells of 100 in a
    // length of 320 get gaps of 40 and start at 40 and 180.
    const float spreadSpacing =
        (length - cellSize * static_cast<float>(cellsInLastLine)) / static_cast<float>(cellsInLastLine + 1);
    // Positions grow to the right and upwards, so cells that run to the left or downwards are counted from the end.
    const bool countsDown = axis == Axis::Horizontal ? Start.x > 0.5f : Start.y >= 0.5f;
    for (int i = 0; i < count; ++i) {
        const bool isSpread = spreadsLastLine && i >= count - cellsInLastLine;
        // The same loop serves both passes: the remainder is the place within the line, the
        // quotient is the number of the line.
        const int index = isAlong ? i % cellsPerLine : i / cellsPerLine;
        const int last = (isSpread ? cellsInLastLine : cellsOnAxis) - 1;
        const float gap = isSpread ? spreadSpacing : spacing;
        const float offset = (cellSize + gap) * static_cast<float>(countsDown ? last - index : index);
        Put(*children[static_cast<size_t>(i)].object, axis, from + (isSpread ? gap : 0) + offset, cellSize);
    }
}

}  // namespace Engine
