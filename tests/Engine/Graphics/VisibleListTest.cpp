/*
 * Checks the order in which a scene's sprites are listed and the geometry of painted tiles. The
 * first test builds a tree from a template and compares the collected names. The second paints
 * cells directly and asks for points and bounds. Both use the current scene and need no frame to
 * run.
 */
#include "Engine/Graphics/VisibleList.h"

#include "Engine/Assets/Template.h"
#include "Engine/Graphics/TileLayer.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

namespace {

TEST(VisibleListTest, SortsByLayerThenByOrderThenByPositionInTheTree) {
    // Layers rank by their place in this list, so "front" comes last in spite of its order of -5.
    Current<SortingLayers>().names = {"Default", "Front"};
    Template(JsonTree::parse(R"({ "name": "Root", "children": [
        { "name": "front",    "components": { "SpriteRenderer": { "SortingLayer": "Front", "SortingOrder": -5 } } },
        { "name": "high",     "components": { "SpriteRenderer": { "SortingOrder": 2 } } },
        { "name": "low",      "components": { "SpriteRenderer": { "SortingOrder": -1 } } },
        { "name": "group",    "components": { "SortingGroup": { "SortingOrder": 1 } }, "children": [
            { "name": "inner high", "components": { "SpriteRenderer": { "SortingLayer": "Front", "SortingOrder": 9 } } },
            { "name": "inner low",  "components": { "SpriteRenderer": {} } } ] },
        { "name": "hidden",   "active": false, "components": { "SpriteRenderer": {} } },
        { "name": "plain",    "components": { "SpriteRenderer": {} } },
        { "name": "later",    "components": { "SpriteRenderer": {} } }
    ] })"))
        .Instantiate();
    std::vector<std::string> names;
    VisibleList list;
    for (const auto& item : list.Collect()) names.push_back(item.visual->Owner().Name);
    // The group's order of 1 stands for its children, so "inner high" sits between 0 and 2
    // although it names Front and 9. Equal orders keep the order of the tree.
    EXPECT_THAT(names, ElementsAre("low", "plain", "later", "inner high", "inner low", "high", "front"));
}

TEST(TileLayerTest, ReturnsThePositionsOfItsCells) {
    auto& tiles = Current<Scene>().Create("Floor").Add<TileLayer>();
    tiles.CellSize = {2, 1};
    tiles.GetTransform().SetPosition({10, 20});
    tiles.Paint(-1, 0);
    tiles.Paint(2, 3);
    // 10 + 2 * 2 = 14 and 20 + 3 * 1 = 23. The position of the object is added, unlike in the
    // local bounds below.
    EXPECT_EQ(tiles.CellCorner(2, 3), (Vector2{14, 23}));
    EXPECT_EQ(tiles.CellCenter(-1, 0), (Vector2{9, 20.5f}));
    // Columns -1 to 2 are four cells of width 2, and rows 0 to 3 are four of height 1. The second
    // pair is a size, not a corner.
    EXPECT_EQ(tiles.LocalBounds(), (Rect{{-2, 0}, {8, 4}}));
    tiles.Erase(2, 3);
    EXPECT_FALSE(tiles.IsPainted(2, 3));
}

}  // namespace
