/*
 * Checks toolbox widgets in a running scene: a button that ignores quick clicks, canvas orders
 * that add up, a temporary sorting group and an object that follows another across cameras. Each
 * test builds its objects, lets frames pass so that the components can act, and then reads the
 * outcome from the scene.
 */
#include "Core/Toolbox/CanvasSortOrderController.h"
#include "Core/Toolbox/ClickTimeoutButton.h"
#include "Core/Toolbox/SortingGroups.h"
#include "Core/Toolbox/WorldAttachTarget.h"
#include "Engine/Interface/ScreenFixture.h"

namespace Core {
namespace {

using ToolboxWidgetsTest = ScreenFixture;

TEST_F(ToolboxWidgetsTest, ButtonWithATimeoutIgnoresClicksForHalfASecond) {
    AddButton(R"({ "name": "Buy", "size": [400, 200], "components": { "Image": {}, "ClickTimeoutButton": {} } })");
    Step();
    Tap(540, 960);
    RunFor(0.3);
    Tap(540, 960);
    EXPECT_THAT(events, ElementsAre("Buy"));
    // The third tap comes 0.6 seconds after the first but only 0.3 after the second, so an ignored
    // tap must not restart the timeout.
    RunFor(0.3);
    Tap(540, 960);
    EXPECT_THAT(events, ElementsAre("Buy", "Buy"));
}

TEST_F(ToolboxWidgetsTest, SortOrdersOfNestedCanvasesAddUp) {
    SceneObject& root = Add(R"({
        "components": { "Canvas": {}, "CanvasSortOrderController": { "Root": true, "Order": 100 } },
        "children": [ { "name": "A", "components": { "Canvas": {}, "CanvasSortOrderController": { "Order": 5 } },
            "children": [ { "name": "B", "components": { "Canvas": {},
                "CanvasSortOrderController": { "Order": 2 } } } ] } ] })");
    Step();
    EXPECT_EQ(root.Get<Canvas>()->SortingOrder, 100);
    // Each controller adds its own order to that of the one above: 100 + 5 = 105, then 105 + 2 =
    // 107.
    EXPECT_EQ(root.Find("A")->Get<Canvas>()->SortingOrder, 105);
    EXPECT_EQ(root.Find("A/B")->Get<Canvas>()->SortingOrder, 107);
}

TEST_F(ToolboxWidgetsTest, ApplySortingGroupLastsAsLongAsItsHandle) {
    SceneObject& object = Add("{}");
    {
        // The group belongs to this handle and goes away once the handle leaves the scope; its
        // absence is checked after a frame.
        const Handle group = ApplySortingGroup(object, 7, "UI");
        ASSERT_TRUE(object.Get<SortingGroup>());
        EXPECT_EQ(object.Get<SortingGroup>()->SortingOrder, 7);
        EXPECT_EQ(object.Get<SortingGroup>()->SortingLayer, "UI");
    }
    Step();
    EXPECT_FALSE(object.Get<SortingGroup>());
}

TEST(WorldAttachTargetTest, AttachedObjectFollowsItsTargetInTheWorld) {
    Instantiate("interface/cameras");
    SceneObject& canvas = Current<Scene>().Create("Canvas");
    // Puts the canvas on another layer than the guest, so each side is seen by its own camera and
    // positions can only be compared on the screen.
    canvas.Layer = 5;
    canvas.Add<Canvas>();
    SceneObject& guest = Current<Scene>().Create("Guest");
    SceneObject& bubble = Current<Scene>().Create("Bubble", &canvas);
    SceneObject& head = Template(ParseJson(R"({ "position": [0, 2], "components": { "Pivot": { "Type": "Top" } } })"))
                            .Instantiate(&guest);
    auto& target = bubble.Add<WorldAttachTarget>();
    target.Pivot = &guest;
    // The guest has no pivot of type Middle, so the bubble falls back to the guest itself. For Top
    // it must move to the head, two units higher, although the guest stays where it is.
    for (const PivotType type : {PivotType::Middle, PivotType::Top}) {
        target.Type = type;
        guest.GetTransform().SetPosition({4, -7});
        RunFor(0.05);
        const SceneObject& expected = type == PivotType::Top ? head : guest;
        const Vector2 ofGuest = Camera::Of(0)->WorldToScreen(expected.GetTransform().Position());
        const Vector2 ofBubble = Camera::Of(5)->WorldToScreen(bubble.GetTransform().Position());
        EXPECT_LT((ofGuest - ofBubble).Length(), 0.1f);
    }
}

}  // namespace
}  // namespace Core
