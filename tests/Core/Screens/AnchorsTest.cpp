/*
 * Checks how anchors are found by ID, waited for, and lifted into a highlight. Anchors sit on
 * their own scene objects, and the shared AnchorManager has to follow as they are activated,
 * renamed or destroyed. Highlights are held by handles, whose release must leave the object as it
 * was before.
 */
#include "Core/Screens/Anchors/Anchor.h"
#include "Core/Screens/Anchors/Highlight.h"
#include "Engine/Graphics/Visual.h"
#include "Engine/Interface/ScreenFixture.h"

namespace Core {
namespace {

class AnchorsTest : public ScreenFixture {
protected:
    // Several anchors may share an ID. The reference is good until the owning object is destroyed.
    Anchor& AddAnchor(const std::string& id) {
        SceneObject& object = scene.Create(id, &canvas);
        object.Add<Anchor>().SetId(id);
        return *object.Get<Anchor>();
    }
    AnchorManager& anchors = Current<AnchorManager>();
};

TEST_F(AnchorsTest, GetAnchorReturnsTheLastActivatedOne) {
    Anchor &first = AddAnchor("coins"), &second = AddAnchor("coins");
    EXPECT_EQ(anchors.GetAnchor("coins"), &second);
    second.Owner().SetActive(false);
    EXPECT_EQ(anchors.GetAnchor("coins"), &first);
    // Reactivating puts the anchor back on top, although it was not newly created.
    second.Owner().SetActive(true);
    EXPECT_EQ(anchors.GetAnchor("coins"), &second);

    second.SetId("lives");
    EXPECT_EQ(anchors.GetAnchor("lives"), &second);
    first.Owner().Destroy();
    EXPECT_FALSE(anchors.HasAnchor("coins"));
    // An empty ID takes the anchor out of the lookup instead of registering it under "".
    second.SetId("");
    EXPECT_FALSE(anchors.HasAnchor("lives"));
    EXPECT_FALSE(anchors.HasAnchor(""));
}

TEST_F(AnchorsTest, GetAnchorAsyncWaitsUntilTheAnchorExists) {
    const auto found = AnchorManager::GetAnchorAsync("hand");
    CancelSource source;
    const auto givenUp = AnchorManager::GetAnchorAsync("hand", source.Token());
    Step();
    EXPECT_FALSE(found.HasEnded());
    // Cancelled before the anchor exists, so its arrival can complete the first search alone.
    source.Cancel();
    Anchor& hand = AddAnchor("hand");
    Step();
    EXPECT_EQ(found.Result(), &hand);
    EXPECT_EQ(givenUp.Status(), TaskStatus::Canceled);
    EXPECT_EQ(AnchorManager::GetAnchorAsync("").Result(), nullptr);
}

TEST_F(AnchorsTest, ReleasingAHighlightRestoresTheObject) {
    SceneObject& plain = AddAnchor("plain").Owner();
    SceneObject& own = AddAnchor("own").Owner();
    own.Add<GraphicRaycaster>();
    Canvas& canvas = own.Add<Canvas>();
    canvas.SortingOrder = 7;
    canvas.OverridesSorting = false;

    Handle first = HighlightAnchor("plain");
    Handle second = HighlightAnchorNoRaycast("plain");  // begins before the first one ends
    // The second highlight still needs the canvas, so the added components may go only with the
    // last release.
    first.Release();
    ASSERT_TRUE(plain.Get<Canvas>());
    EXPECT_EQ(plain.Get<Canvas>()->SortingLayer, "UIOverlay");
    second.Release();
    EXPECT_FALSE(plain.Get<Canvas>());
    EXPECT_FALSE(plain.Get<GraphicRaycaster>());

    // This object had its own canvas and raycaster, so releasing must restore order 7 and keep
    // both components.
    Handle lifted = CreateHighlight(own, "UI", 3, true);
    EXPECT_TRUE(canvas.OverridesSorting);
    EXPECT_EQ(canvas.SortingOrder, 3);
    lifted.Release();
    EXPECT_FALSE(canvas.OverridesSorting);
    EXPECT_EQ(canvas.SortingOrder, 7);
    EXPECT_TRUE(own.Get<GraphicRaycaster>());

    EXPECT_THROW(static_cast<void>(HighlightAnchor("nobody")), std::logic_error);
}

}  // namespace
}  // namespace Core
