#pragma once

#include "Game/Stage/BoardView.h"
#include "Support.h"

namespace Game {

inline const BoardView& ViewOf(const BoardController& board) { return dynamic_cast<const BoardView&>(*board.View()); }

/// Checks that every block has a picture at its position, shown as free or locked, and that there are no others. On the
/// shelf only the order is checked, since the row may still have to close its gaps.
inline void ExpectViewMatchesModel(BoardController& board) {
    const BoardModel& model = board.Model();
    const BoardView& view = ViewOf(board);
    std::vector<std::pair<BlockType, Vector2>> positions;
    model.ForEachCell([&](GridPoint cell) {
        if (!model.HasBlock(cell)) return;
        positions.emplace_back(model.BlockAt(cell), view.PositionOf(cell));
        EXPECT_EQ(view.BlockAt(cell)->IsLocked(), model.IsLocked(cell)) << cell.x << ", " << cell.y;
    });
    for (int slot = 0; const BlockType type : model.Hand.Row())
        positions.emplace_back(type, view.Hand().PositionOf(slot++));
    const auto blocks = view.Owner().GetAllInChildren<BlockView>();
    const std::vector<BlockType> shelf = model.Hand.Shelf();
    std::vector<float> shelved(shelf.size());
    for (const BlockView* block : blocks) {
        const int slot = view.Hand().ShelfSlotOf(*block);
        if (slot < 0) continue;
        EXPECT_EQ(block->Type(), shelf.at(slot)) << "The shelf shows another block than the model in slot " << slot;
        EXPECT_NEAR(block->WorldPosition().y, view.Hand().ShelfPositionOf(slot).y, 0.02f);
        shelved[slot] = block->WorldPosition().x;
    }
    EXPECT_TRUE(std::ranges::is_sorted(shelved));
    EXPECT_EQ(blocks.size(), positions.size() + shelf.size());
    for (const auto& [type, position] : positions) {
        const auto isThere = [type, position](const BlockView* block) {
            return block->Type() == type && (block->WorldPosition() - position).Length() < 0.02f;
        };
        EXPECT_TRUE(std::ranges::any_of(blocks, isThere))
            << NameOf(type) << " has no picture at " << position.x << ", " << position.y;
    }
}

}  // namespace Game
