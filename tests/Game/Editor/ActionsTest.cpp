/*
 * Checks the editing functions for boards and the undo history built on them. Some tests call
 * functions such as PutMechanic directly on the fixture's board, while those about undo pass edits
 * through ActionsController::Do, which records them. Results are compared as lists in the order of
 * board.Mechanics, so order counts as well as content. The last test makes thousands of random
 * edits, undos and redos and compares the board with its own list of snapshots.
 */
#include "Core/Basics/Random/SeededRandom.h"
#include "Game/Editor/ActionsController.h"
#include "Game/Editor/BoardEdits.h"
#include "Support.h"

using namespace Game;

namespace {

using CellList = std::vector<GridPoint>;

struct ActionsTest : testing::Test {
    void Do(const std::function<void(BoardConfig&)>& edit) { actions.Do(board, edit); }
    std::vector<GridPoint> Cells() const {
        std::vector<GridPoint> cells;
        for (const MechanicConfig& mechanic : board.Mechanics) cells.push_back(mechanic.Position);
        return cells;
    }
    // Entry i belongs to the same mechanic as entry i of Cells(). Mechanics with equal main cells
    // form one object, such as a scoop or a band of rubber.
    std::vector<GridPoint> MainCells() const {
        std::vector<GridPoint> cells;
        for (const MechanicConfig& mechanic : board.Mechanics) cells.push_back(mechanic.MainCellPosition);
        return cells;
    }

    Context context;
    BoardConfig board{10, 13};
    ActionsController actions;
};

TEST_F(ActionsTest, ScoopOccupiesThreeCellsAndUndoRestoresAllOfThem) {
    Do([](BoardConfig& drawn) { PutMechanic(drawn, {4, 5}, MechanicType::ScoopDown); });
    const CellList three{{4, 5}, {4, 6}, {4, 7}};
    EXPECT_EQ(Cells(), three);
    EXPECT_EQ(MainCells(), CellList(3, {4, 5}));
    // Removing the middle cell takes away the whole scoop, because its three mechanics share the
    // main cell {4, 5}.
    Do([](BoardConfig& drawn) { RemoveMechanic(drawn, {4, 6}); });
    EXPECT_TRUE(board.Mechanics.empty());
    actions.Undo(board);
    EXPECT_EQ(Cells(), three);
}

TEST_F(ActionsTest, ScoopThatDoesNotFitChangesNothing) {
    PutMechanic(board, {4, 11}, MechanicType::Box);
    // With 13 rows the last is y = 12. A scoop at {4, 11} meets the box and needs row 13, one at
    // {4, 9} covers rows 9 to 11 and meets the box, and one at {4, 12} runs off the grid.
    for (const GridPoint cell : {GridPoint{4, 11}, {4, 9}, {4, 12}}) PutMechanic(board, cell, MechanicType::ScoopDown);
    EXPECT_EQ(Cells(), CellList(1, {4, 11}));
}

TEST_F(ActionsTest, AdjacentRubberFormsOneBand) {
    // {0, 3} touches {1, 2} only at a corner, so it stays separate until {1, 3} connects the two.
    for (const GridPoint cell : {GridPoint{1, 1}, {1, 2}, {2, 2}, {0, 3}, {1, 3}})
        PutMechanic(board, cell, MechanicType::Rubber);
    EXPECT_EQ(MainCells(), CellList(5, {1, 1}));
    // Without {1, 2} the band falls into three: {1, 1} alone, {2, 2} alone, and the pair {0, 3}
    // and {1, 3}, which takes the earlier cell in the list as its main cell.
    RemoveMechanic(board, {1, 2});
    EXPECT_EQ(MainCells(), (CellList{{1, 1}, {2, 2}, {0, 3}, {0, 3}}));
    PutMechanic(board, {0, 0}, MechanicType::Rubber);
    // {1, 0} joins {0, 0} to {1, 1}. The band takes {1, 1} as main cell, which comes first in the
    // list, although {0, 0} has the smaller coordinates.
    PutMechanic(board, {1, 0}, MechanicType::Rubber);
    EXPECT_EQ(MainCells(), (CellList{{1, 1}, {2, 2}, {0, 3}, {0, 3}, {1, 1}, {1, 1}}));
}

TEST_F(ActionsTest, ExistingRubberKeepsItsBands) {
    for (const GridPoint cell : {GridPoint{0, 5}, {0, 6}, {1, 6}})
        board.Mechanics.push_back({.Type = MechanicType::Rubber, .Position = cell});
    // This cell touches {0, 6} but has a band of its own. Pushing into the list directly bypasses
    // the joining in PutMechanic, and edits elsewhere must not join the two later.
    board.Mechanics.back().MainCellPosition = {1, 6};
    PutMechanic(board, {0, 0}, MechanicType::Rubber);
    PutMechanic(board, {5, 5}, MechanicType::Rubber);
    EXPECT_EQ(MainCells(), (CellList{{0, 0}, {0, 0}, {1, 6}, {0, 0}, {5, 5}}));
}

TEST_F(ActionsTest, NothingIsDrawnOutsideTheGrid) {
    const std::string before = board.ToText();
    // One cell lies left of the grid, and the others are the first column and the first row beyond
    // a board of 10 x 13.
    for (const GridPoint cell : {GridPoint{-1, 2}, {10, 2}, {2, 13}}) {
        RemoveWall(board, cell);
        PutBlock(board, cell, BlockType::Block0);
        PutMechanic(board, cell, MechanicType::Box);
    }
    EXPECT_EQ(board.ToText(), before);
}

TEST_F(ActionsTest, MechanicsOnWallsCanBeErased) {
    PutMechanic(board, {4, 5}, MechanicType::Box);
    AddWall(board, {4, 5});
    PutMechanic(board, {4, 5}, MechanicType::Lock);
    EXPECT_EQ(Cells(), CellList({{4, 5}}));
    PutMechanic(board, {4, 5}, MechanicType::None);
    EXPECT_TRUE(Cells().empty());
}

TEST_F(ActionsTest, ResizingOnlyRemovesTheWallsOfSidesThatGrow) {
    // One wall in the last column, one in the last row and one inside. Growing to 11 x 13 clears
    // the wall at {9, 5} but keeps {5, 12}, since the height stays the same.
    const CellList walls{{9, 5}, {5, 12}, {3, 3}};
    for (const GridPoint wall : walls) AddWall(board, wall);
    const std::tuple<int, int, CellList> cases[] = {
        {11, 13, {{5, 12}, {3, 3}}}, {10, 14, {{9, 5}, {3, 3}}}, {11, 14, {{3, 3}}}, {9, 13, {{5, 12}, {3, 3}}}};
    for (const auto& [width, height, remaining] : cases) {
        BoardConfig resized = board;
        Resize(resized, width, height);
        CellList found;
        // A narrower board no longer contains {9, 5}, so the grid is checked before the wall is
        // looked up.
        std::ranges::copy_if(walls, std::back_inserter(found),
                             [&](GridPoint wall) { return IsOnGrid(resized, wall) && resized.HasWall(wall); });
        EXPECT_EQ(found, remaining) << width << " x " << height;
    }
}

/// Undo must also restore the order of all lists, since the deal of a seed depends on it.
TEST_F(ActionsTest, UndoAndRedoRestoreTheExactBoard) {
    SeededRandom random(5);
    const auto content = [&] {
        return std::tuple(board.LayoutSize, board.Layout, board.Blocks, board.Mechanics, board.Decors);
    };
    // history[now] equals the current board after each step, and later entries are the states that
    // redo can reach.
    std::vector history{content()};
    size_t now = 0;
    for (int step = 0; step < 10000; ++step) {
        const int choice = random.Next(0, 10);
        // When nothing can be undone, a choice below 3 falls through to redo, and then to a new
        // edit.
        if (choice < 3 && actions.UndoAvailable()) {
            actions.Undo(board);
            --now;
        } else if (choice < 5 && actions.RedoAvailable()) {
            actions.Redo(board);
            ++now;
        } else {
            const GridPoint cell{random.Next(0, 11), random.Next(0, 14)};
            Do([&](BoardConfig& drawn) {
                switch (random.Next(0, 8)) {
                    case 0: return AddWall(drawn, cell);
                    case 1: return RemoveWall(drawn, cell);
                    case 2: return RemoveMechanic(drawn, cell);
                    case 3: return Resize(drawn, random.Next(4, 12), random.Next(4, 15));
                    case 4: return drawn.Decors.resize(static_cast<size_t>(random.Next(0, 4)));
                    case 5: return PutBlock(drawn, cell, static_cast<BlockType>(random.Next(0, 10)));
                    default: return PutMechanic(drawn, cell, static_cast<MechanicType>(random.Next(0, 13)));
                }
            });
            // An edit without effect must not become an undo step, or the next undo would leave
            // the board one state behind history.
            if (content() == history[now]) continue;  // nothing to undo
            // Drops the states that could be redone. With now = 2 and five entries, three are kept
            // and the new one gets index 3, which is then the value of now.
            history.resize(++now);
            history.push_back(content());
        }
        ASSERT_TRUE(content() == history[now]) << "step " << step;
    }
    while (actions.UndoAvailable()) actions.Undo(board);
    EXPECT_TRUE(content() == history[0]);
}

}  // namespace
