/*
 * Checks that a group passes its alpha or colour on to the visuals below it. A value arrives
 * through a setter, through a field that is picked up in the next frame, or through an animation,
 * and a newer animation replaces the one that is running. Nested alpha groups and colour proxies
 * pass the value on further.
 */
#include "Core/Widgets/Components/AlphaGroup.h"
#include "Core/Widgets/Components/ColorGroup.h"
#include "Engine/Graphics/Trail.h"
#include "Engine/Interface/ScreenFixture.h"

namespace Core {
namespace {

class GroupsTest : public ScreenFixture {
protected:
    static float AlphaOf(const SceneObject& root, const char* path) { return root.Find(path)->Get<Visual>()->Alpha(); }
};

TEST_F(GroupsTest, AlphaGroupFadesItsChildrenAndNestedGroups) {
    SceneObject& root = Add(R"({ "components": { "AlphaGroup": {} }, "children": [
        { "name": "Text", "components": { "Label": {} } },
        { "name": "Gone", "components": { "SpriteRenderer": {} } },
        { "name": "Inner", "active": false,
          "components": { "SpriteRenderer": {}, "AlphaGroup": { "SyncWithParent": true, "ParentAlpha": [[0, 0], [0.5, 0.25, "linear"], [1, 1, "linear"]] } } } ] })");
    AlphaGroup& group = *root.Get<AlphaGroup>();
    // The group must cope with a child that has gone before the next value is set.
    root.Find("Gone")->Destroy();
    group.SetAlpha(0.5f);
    root.Find("Inner")->SetActive(true);
    EXPECT_EQ(AlphaOf(root, "Inner"), 0.5f);  // takes over its parent's value
    // Setting the same value again still reaches the nested group, this time through its
    // ParentAlpha curve, which turns 0.5 into 0.25.
    group.SetAlpha(0.5f);
    EXPECT_EQ(AlphaOf(root, "Inner"), 0.25f);

    group.Alpha = 0.3f;  // as an animation does
    Step();
    EXPECT_EQ(AlphaOf(root, "Text"), 0.3f);

    group.AnimateAlpha(0, 1, 1);
    RunFor(0.5);
    group.AnimateAlpha(0.8f, 0, 0.2f);  // replaces the first
    EXPECT_EQ(AlphaOf(root, "Text"), 0.8f);
    RunFor(1);
    EXPECT_EQ(AlphaOf(root, "Text"), 0);
}

TEST_F(GroupsTest, ColorGroupColoursAllItsAcceptors) {
    constexpr Colour red{1, 0, 0}, blue{0, 0, 1}, green{0, 1, 0};
    SceneObject& root = Add(R"({ "components": { "ColorGroup": {} }, "children": [
        { "name": "Text", "components": { "Label": {} } }, { "name": "Picture", "components": { "Image": {} } },
        { "name": "Ball", "components": { "ColorProxy": { "ColorAcceptors": ["#Ball", "#Ball/Tail"] }, "SpriteRenderer": {},
              "SpriteRendererColorAcceptor": { "SpriteRenderer": ["#Ball"] } },
          "children": [ { "name": "Tail", "components": { "Trail": { "Colours": ["#FFFFFF", "#000000"] },
              "TrailRendererColorAcceptor": { "TrailRenderer": "#Ball/Tail", "GradientIndex": 1 } } } ] } ] })");
    const auto colourOf = [&](const char* path) { return root.Find(path)->Get<Visual>()->colour; };
    ColorGroup& group = *root.Get<ColorGroup>();
    group.Animate(blue, green, 1);
    group.Animate(blue, red, 0.2f);
    // Runs past the full second of the first animation, which would leave green behind if it were
    // still alive.
    RunFor(1.1);
    EXPECT_EQ(colourOf("Text"), red);
    EXPECT_EQ(colourOf("Picture"), red);

    root.Find("Ball")->Get<ColorProxy>()->SetColor(blue);
    EXPECT_EQ(colourOf("Ball"), blue);
    // GradientIndex 1 recolours just the second entry, so the first stays white.
    EXPECT_THAT(root.Find("Ball/Tail")->Get<Trail>()->Colours, ElementsAre(Colour{}, blue));
}

}  // namespace
}  // namespace Core
