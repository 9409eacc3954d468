#pragma once

#include "Game/Stage/BoardView.h"
#include "Support.h"

namespace Game {

inline const BoardView& ViewOf(const BoardController& board) { return dynamic_cast<const BoardView&>(*board.View()); }

/// Every block has its picture in its place, free or locked, and there is none too many.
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
    for (int slot = 0; const BlockType type : model.Hand.Shelf())
        places.emplace_back(type, view.Hand().ShelfPlaceOf(slot++));
    const auto blocks = view.Owner().GetAllInChildren<BlockView>();
    EXPECT_EQ(blocks.size(), places.size());
    for (const auto& [type, place] : places) {
        const auto isThere = [type, place](const BlockView* block) {
            return block->Type() == type && (block->WorldPosition() - place).Length() < 0.02f;
        };
        EXPECT_TRUE(std::ranges::any_of(blocks, isThere)) << NameOf(type) << " at " << place.x << ", " << place.y;
    }
}

}  // namespace Game
