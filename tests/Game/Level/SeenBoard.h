#pragma once

#include "Game/Stage/BoardView.h"
#include "Support.h"

namespace Game {

inline const BoardView& ViewOf(const BoardController& board) { return dynamic_cast<const BoardView&>(*board.View()); }

/// Every block has its picture in its place, free or locked, and there is none too many. On the shelf they lie in their
/// order, for the row may still have to close up.
inline void ExpectPicturesToFollow(BoardController& board) {
    const BoardModel& model = board.Model();
    const BoardView& view = ViewOf(board);
    std::vector<std::pair<BlockType, Vector2>> places;
    model.ForEachCell([&](GridPoint cell) {
        if (!model.HasBlock(cell)) return;
        places.emplace_back(model.BlockAt(cell), view.PlaceOf(cell));
        EXPECT_EQ(view.BlockAt(cell)->IsLocked(), model.IsLocked(cell)) << cell.x << ", " << cell.y;
    });
    for (int slot = 0; const BlockType type : model.Hand.Row()) places.emplace_back(type, view.Hand().PlaceOf(slot++));
    const auto blocks = view.Owner().GetAllInChildren<BlockView>();
    const std::vector<BlockType> shelf = model.Hand.Shelf();
    std::vector<float> shelved(shelf.size());
    for (const BlockView* block : blocks) {
        const int slot = view.Hand().ShelfSlotOf(*block);
        if (slot < 0) continue;
        EXPECT_EQ(block->Type(), shelf.at(slot)) << "on the shelf, slot " << slot;
        EXPECT_NEAR(block->WorldPosition().y, view.Hand().ShelfPlaceOf(slot).y, 0.02f);
        shelved[slot] = block->WorldPosition().x;
    }
    EXPECT_TRUE(std::ranges::is_sorted(shelved));
    EXPECT_EQ(blocks.size(), places.size() + shelf.size());
    for (const auto& [type, place] : places) {
        const auto isThere = [type, place](const BlockView* block) {
            return block->Type() == type && (block->WorldPosition() - place).Length() < 0.02f;
        };
        EXPECT_TRUE(std::ranges::any_of(blocks, isThere)) << NameOf(type) << " at " << place.x << ", " << place.y;
    }
}

}  // namespace Game
