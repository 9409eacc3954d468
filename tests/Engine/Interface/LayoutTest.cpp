/*
 * Checks how layout components place and size objects, and how the canvas adapts to the screen.
 * Tests add a group from a template, run one frame so that the layout is applied, and compare
 * rectangles measured from the parent's lower left corner with y pointing up. The group tests run
 * tables of cases, and the label they print on failure identifies the case.
 */
#include "Engine/Graphics/Layout.h"

#include "Engine/Graphics/Display.h"
#include "Engine/Text/Label.h"
#include "ScreenFixture.h"

namespace {

class LayoutTest : public ScreenFixture {
protected:
    /// Returns a child's rectangle, measured from the lower left corner of its parent.
    static Rect AreaOf(const SceneObject& group, const char* name) {
        const SceneObject& child = *group.Find(name);
        const Rect rect = child.GetTransform().LocalRect();
        // LocalPosition() is that of the pivot, so the child's own minimum leads to its corner and
        // the parent's minimum moves the origin. With both pivots in the middle, a 50 x 30 child
        // at (-175, -135) in a 400 x 300 parent gives -175 - 25 + 200 = 0 and -135 - 15 + 150 = 0.
        return {child.GetTransform().LocalPosition() + rect.min - child.Parent()->GetTransform().LocalRect().min,
                rect.size};
    }
};

void ExpectNear(Rect found, Rect expected, const std::string& where) {
    // Visits x and y through pointers to members, so that both axes get the same checks.
    for (const auto part : {&Vector2::x, &Vector2::y}) {
        EXPECT_NEAR(found.min.*part, expected.min.*part, 0.02f) << where;
        EXPECT_NEAR(found.size.*part, expected.size.*part, 0.02f) << where;
    }
}

TEST_F(LayoutTest, ArrangesChildrenInStacksAndGrids) {
    // The group is 400 x 300. In the second case the padding leaves 380 x 290 and the row is 50 +
    // 10 + 50 = 110 wide, so it starts at 5 + (380 - 110) / 2 = 140, and "a" is at a height of 5 +
    // (290 - 30) / 2 = 135. With one column and a spacing of 20, "a" stands above "b" at 100 + 20
    // = 120. With a start of [1, 1] the cells fill from the right, so "a" is at 100 and "b" at 0.
    const struct {
        const char* layout;
        Rect a;  // its own size is 50 x 30
        Rect b;  // 50 x 50
    } cases[] = {
        {R"("StackLayout": {"Spacing": 10, "Alignment": [0, 0]})", {{0, 0}, {50, 30}}, {{60, 0}, {50, 50}}},
        {R"("StackLayout": {"Spacing": 10, "Padding": [5, 5, 15, 5]})", {{140, 135}, {50, 30}}, {{200, 125}, {50, 50}}},
        {R"("StackLayout": {"IsVertical": true, "Alignment": [0, 1], "StretchesAcross": true})",
         {{0, 270}, {400, 30}},
         {{0, 220}, {400, 50}}},
        {R"("StackLayout": {"IsReversed": true, "Alignment": [1, 0]})", {{350, 0}, {50, 30}}, {{300, 0}, {50, 50}}},
        {R"("StackLayout": {"Spacing": 10, "Alignment": [0, 0]}, "SizeFitter": {})",
         {{0, 0}, {50, 30}},
         {{60, 0}, {50, 50}}},
        {R"("GridLayout": {"CellSize": [200, 100], "Alignment": [0, 1]})",
         {{0, 200}, {200, 100}},
         {{200, 200}, {200, 100}}},
        {R"("GridLayout": {"CellSize": [200, 100], "Columns": 1, "Spacing": [0, 20], "Alignment": [0.5, 0]})",
         {{100, 120}, {200, 100}},
         {{100, 0}, {200, 100}}},
        {R"("GridLayout": {"CellSize": [200, 100], "IsVertical": true, "Alignment": [0, 1]})",
         {{0, 200}, {200, 100}},
         {{0, 100}, {200, 100}}},
        {R"("GridLayout": {"CellSize": [100, 100], "Start": [1, 1], "Alignment": [0, 1]})",
         {{100, 200}, {100, 100}},
         {{0, 200}, {100, 100}}},
        {R"("GridLayout": {"CellSize": [100, 100], "Rows": 2, "Start": [0, 0], "Alignment": [0, 0]})",
         {{0, 0}, {100, 100}},
         {{0, 100}, {100, 100}}},
    };
    for (const auto& [layout, a, b] : cases) {
        SceneObject& group = Add(R"({"name": "g", "at": [540, 500], "size": [400, 300],
            "children": [{"name": "a", "size": [50, 30]}, {"name": "b", "size": [50, 50]}],
            "components": {)" + std::string(layout) +
                                 "}}");
        Step();
        ExpectNear(AreaOf(group, "a"), a, layout);
        ExpectNear(AreaOf(group, "b"), b, layout);
        group.Destroy();
    }
}

TEST_F(LayoutTest, ChildrenGrowAndShrinkWithTheirGroup) {
    SceneObject& row = Add(R"({"name": "g", "components": {"StackLayout": {"Alignment": [0, 0]}}, "children": [
        {"name": "fixed", "size": [100, 100]},
        {"name": "shrinks", "components": {"LayoutElement": {"Width": 200, "MinSize": [50, 0]}}},
        {"name": "grows", "components": {"LayoutElement": {"Flexible": [1, 0]}}}]})");
    // At 400 the fixed child and the preferred 200 leave 100 for the one that grows. At 200 only
    // 100 is left for the one that shrinks, and at 100 it stops at its minimum of 50 and the row
    // overflows. The width of 400 comes back twice to show that the result does not depend on the
    // sizes before.
    const struct {
        float width, shrinks, grows;
    } cases[] = {{400, 200, 100}, {700, 200, 400}, {400, 200, 100}, {200, 100, 0}, {100, 50, 0}, {400, 200, 100}};
    for (const auto& [width, shrinks, grows] : cases) {
        row.GetTransform().SetSize({width, 100});
        Step();
        EXPECT_NEAR(AreaOf(row, "shrinks").size.x, shrinks, 0.02f) << width;
        EXPECT_NEAR(AreaOf(row, "grows").size.x, grows, 0.02f) << width;
        EXPECT_EQ(AreaOf(row, "fixed").size.x, 100) << width;
    }
}

// Counts size notifications and keeps the size seen at the last one, which shows whether a layout
// has come to rest.
class SizeCounter final : public Component {
    DESCRIBED(SizeCounter)
public:
    int count = 0;
    Vector2 lastSize;
    void OnRectChanged() override {
        ++count;
        lastSize = GetTransform().Size();
    }
};
DESCRIBE(SizeCounter) { is.A<Component>(); }

/// The page is as wide as the screen. Its column contains a box that fits around a text of several lines.
TEST_F(LayoutTest, NestedLayoutSettlesInOneFrame) {
    SceneObject& page = Add(R"({
        "name": "page", "stretch": [0, 0, 0, 0],
        "components": {"StackLayout": {"IsVertical": true, "StretchesAcross": true, "Alignment": [0, 1]}},
        "children": [
            {
                "name": "box",
                "components": {
                    "StackLayout": {"IsVertical": true, "StretchesAcross": true, "Padding": [20, 20, 20, 20]},
                    "SizeFitter": {"Width": false}, "SizeCounter": {}
                },
                "children": [{"name": "text", "components": {
                    "Label": {"Text": "Many words that never fit into a single line of this screen, however small it is"},
                    "SizeFitter": {"Width": false}
                }}]
            },
            {"name": "below", "size": [10, 50]}
        ]})");
    auto& counter = *page.Find("box")->Get<SizeCounter>();
    const Label& text = *page.Find("box/text")->Get<Label>();
    const auto expectSettled = [&](float width, const char* when) {
        // The box has a padding of 20 on each side, so the text gets the width less 40 and the box
        // is 40 higher than the text.
        const float height = text.PreferredSize(width - 40).y;
        ExpectNear(AreaOf(page, "box"), {{0, 1920 - height - 40}, {width, height + 40}}, when);
        ExpectNear(AreaOf(page, "box/text"), {{20, 20}, {width - 40, height}}, when);
        // The object below is 50 high: 1920 - (height + 40) - 50 = 1920 - height - 90.
        ExpectNear(AreaOf(page, "below"), {{0, 1920 - height - 90}, {width, 50}}, when);
        EXPECT_EQ(counter.lastSize, (Vector2{width, height + 40})) << when;
    };
    Step();
    expectSettled(1080, "on a page of full width");
    // A margin of 600 on one side leaves 1080 - 600 = 480. The text now wraps into a different
    // height, which must reach the box and the object below it in the same frame.
    page.GetTransform().Stretch(0, 0, 600, 0);
    Step();
    expectSettled(480, "after the page has become narrower");
    const int before = counter.count;
    const Matrix transform = page.Find("below")->GetTransform().ToWorld();
    // With nothing changing, further frames must neither resize the box nor move its neighbour by
    // even a rounding error.
    RunFor(0.2);
    EXPECT_EQ(counter.count, before);
    EXPECT_EQ(page.Find("below")->GetTransform().ToWorld(), transform);
}

TEST_F(LayoutTest, UsesTheSizeWithTheHighestPriority) {
    // The empty grid asks for its padding, 10 + 20 = 30 both ways. The element sets only a width,
    // so the height stays 30. Its width of 12 wins by default, but not with a priority of -1 or 0.
    const struct {
        const char* components;
        Vector2 size;
    } cases[] = {
        {R"("GridLayout": {"Padding": [10, 10, 20, 20]}, "LayoutElement": {"Width": 12})", {12, 30}},
        {R"("GridLayout": {"Padding": [10, 10, 20, 20]}, "LayoutElement": {"Width": 12, "Priority": -1})", {30, 30}},
        {R"("GridLayout": {"Padding": [10, 10, 20, 20]}, "LayoutElement": {"Width": 12, "Priority": 0})", {30, 30}},
    };
    for (const auto& [components, size] : cases) {
        SceneObject& object =
            Add(R"({"name": "a", "components": {"SizeFitter": {}, )" + std::string(components) + "}}");
        Step();
        EXPECT_EQ(object.GetTransform().Size(), size) << components;
    }
}

TEST_F(LayoutTest, CanvasFitsEveryScreenSize) {
    SceneObject& corner = Add(R"({"name": "a", "from": [0, 0], "size": [100, 100]})");
    // One screen has the proportions of the fixture's 1080 x 1920, one is taller and one is wider.
    for (const Vector2 screen : {Vector2{540, 960}, Vector2{1080, 2400}, Vector2{1536, 2048}}) {
        Current<Display>().SetSize(screen);
        Step();
        // The canvas size is in its own units, and the scale factor turns it into pixels. Both
        // axes must match, so the canvas may leave no border on any of the screens.
        const Vector2 point = canvas.GetTransform().LocalRect().size * canvas.Get<Canvas>()->ScaleFactor();
        EXPECT_NEAR(point.x, screen.x, 0.01f);
        EXPECT_NEAR(point.y, screen.y, 0.01f);
        // Corner 1 is the upper left. Screen points have y pointing up, so it belongs at the full
        // height.
        const Vector2 upperLeft = camera.Get<Camera>()->WorldToScreen(corner.GetTransform().WorldCorners()[1]);
        EXPECT_NEAR(upperLeft.x, 0, 0.01f);
        EXPECT_NEAR(upperLeft.y, screen.y, 0.01f);
    }
}

}  // namespace
