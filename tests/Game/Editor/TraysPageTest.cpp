/*
 * Tests the editor's page for trays by tapping foods, plates and buttons, then comparing the
 * board's trays with the counts on the page. The fixture opens the page and draws a board with
 * known numbers of blocks. A test usually chooses a food with Take and then taps plates to place
 * it, while the counts show how many plates of each food are still to be placed.
 */
#include "Game/Editor/EditorFixture.h"
#include "Game/Editor/TraysPanel.h"

namespace {

using enum BlockType;
using Trays = std::vector<TrayConfig>;

class TraysPageTest : public EditorFixture {
protected:
    TraysPageTest() {
        Open();
        editor->Press(EditorSign::Trays);
        // A plate stands for three blocks: 9 of Block2 give 3 plates and 4 of Block5 give 1. The 2
        // random blocks and the 7 in the tunnel make 9, which gives 3 again.
        editor->Change([](BoardConfig& board) {
            const auto draw = [&](BlockType type, int y, int count) {
                for (int x = 0; x < count; ++x) board.Blocks.push_back({type, {x, y}});
            };
            draw(Block2, 1, 9);
            draw(Block5, 2, 4);
            draw(BlockRandom, 3, 2);
            board.Mechanics.push_back({.Type = MechanicType::TunnelDown, .Position = {5, 5}, .Size = 7});
        });
        RunFor(0.1);
    }

    static SceneObject& Part(const std::string& path) { return Find("Right/TraysPage/" + path); }
    static void ClickOn(const SceneObject& object) {
        TapAt(object);
        RunFor(0.1);
    }
    // The foods are in the order Block2, Block5, BlockRandom and eraser, so their indices run from
    // 0 to 3.
    static void Take(size_t food) { ClickOn(*Part("Foods").Children()[food]); }
    static SceneObject& Row(size_t tray) { return *Part("List/Rows/Trays").Children()[tray]; }
    static void ClickPlate(size_t tray, size_t plate) { ClickOn(*Row(tray).Find("Plates")->Children()[plate]); }

    /// Returns the counts of all foods. The eraser, which is the last one, has none.
    static std::string FoodCounts() {
        std::string counts;
        for (const auto& food : Part("Foods").Children()) {
            if (food->Find("Count")->IsActiveSelf()) counts += food->Find("Count")->Get<Label>()->Text + " ";
        }
        return counts;
    }
    // Needs a board whose trays are set. They are absent until the first one is added.
    const Trays& EditedTrays() const { return *editor->Model()->Trays; }
};

TEST_F(TraysPageTest, TraysCanBeEditedByHand) {
    EXPECT_EQ(FoodCounts(), "3 1 3 ");  // random blocks on the board and in tunnels are counted together
    EXPECT_FALSE(editor->Model()->Trays);
    ClickOn(Part("List/Rows/Last/Add"));
    ClickPlate(0, 0);
    EXPECT_EQ(EditedTrays(), Trays{{}}) << "A click should change nothing while no dish is chosen";

    Take(1);
    ClickPlate(0, 0);
    ClickPlate(0, 1);
    // Two plates of Block5 with one available: 1 - 2 = -1. Too many are allowed but shown in the
    // colour for errors.
    EXPECT_EQ(FoodCounts(), "3 -1 3 ");
    EXPECT_EQ(Part("Foods").Children()[1]->Find("Count")->Get<Label>()->colour, WrongText);
    ClickPlate(0, 1);
    EXPECT_EQ(FoodCounts(), "3 -1 3 ") << "A click with the same dish should change nothing";
    Take(0);
    // Replaces Block5 on the first plate and adds a third one, so Block2 falls to 3 - 2 = 1 and
    // Block5 returns to 1 - 1 = 0.
    ClickPlate(0, 0);
    ClickPlate(0, 2);
    EXPECT_EQ(EditedTrays(), (Trays{{{Block2, Block5, Block2}}}));
    EXPECT_EQ(FoodCounts(), "1 0 3 ");

    Take(3);
    // Erasing an empty plate does nothing. Erasing the first one moves the others up, so no gap
    // remains.
    ClickPlate(0, 3);
    ClickPlate(0, 0);
    EXPECT_EQ(EditedTrays(), (Trays{{{Block5, Block2}}}));
    EXPECT_EQ(FoodCounts(), "2 0 3 ");
}

TEST_F(TraysPageTest, RemovingATrayReturnsItsPlates) {
    editor->Change([](BoardConfig& board) { board.Trays = {{{Block2}}, {{Block5, Block2}}, {{BlockRandom}}}; });
    RunFor(0.1);
    EXPECT_EQ(FoodCounts(), "1 0 2 ");
    ClickOn(*Row(1).Find("Remove"));
    EXPECT_EQ(EditedTrays(), (Trays{{{Block2}}, {{BlockRandom}}}));
    EXPECT_EQ(FoodCounts(), "2 1 2 ");
    // The third tray has moved up and is numbered again; numbers start at 0.
    EXPECT_EQ(Row(1).Find("Number")->Get<Label>()->Text, "1");
}

TEST_F(TraysPageTest, ManyTraysScroll) {
    for (int i = 0; i < 20; ++i) ClickOn(Part("List/Rows/Last/Add"));
    ASSERT_EQ(EditedTrays().size(), 20);
    Take(0);
    // Reaches the last tray by tapping, so the list must have scrolled down to it.
    for (size_t plate = 0; plate < 12; ++plate) ClickPlate(19, plate);
    EXPECT_EQ(EditedTrays()[19].Plates.size(), 12);
    const SceneObject& page = Find("Right/TraysPage");
    // However many trays there are, the page's first corner must stay above the lower edge of the
    // screen.
    EXPECT_GT(Camera::Of(page.Layer)->WorldToScreen(page.GetTransform().WorldCorners()[0]).y, 0);
    gallery.Save("editor-trays-many");
}

TEST_F(TraysPageTest, SizesHaveLimits) {
    // More clicks than the range allows: the values must stop at 1 and 10.
    for (int i = 0; i < 3; ++i) ClickOn(Part("Dealt/Min/Minus"));
    for (int i = 0; i < 9; ++i) ClickOn(Part("Dealt/Max/Plus"));
    EXPECT_EQ(editor->Model()->TrayMinSize, 1);
    EXPECT_EQ(editor->Model()->TrayMaxSize, 10);
}

}  // namespace
