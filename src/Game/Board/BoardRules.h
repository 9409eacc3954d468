#pragma once

#include <vector>

#include "Game/Board/BoardChanges.h"

namespace Game {

// What can happen on a board. Each of these functions is a whole move: it changes the model, lets everything answer,
// and makes all dishes that can be made. It returns the dishes, the last one of each chain first.
//
// Who shows the board gives a list, and finds in it what happened. For all others that would be work for nothing.

inline constexpr int BlocksForADish = 3;
using Dishes = std::vector<BlockType>;

/// Takes a free block to the hand, with all blocks of its rubber band.
Dishes CollectBlocks(BoardModel& board, GridPoint cell, BoardChanges* changes = nullptr);

/// Puts so many blocks from the right end of the hand on the shelf, or all when there are fewer.
Dishes PushToShelf(BoardModel& board, int count, BoardChanges* changes = nullptr);

/// Takes a block from the shelf back to the hand.
Dishes PopFromShelf(BoardModel& board, int slot, BoardChanges* changes = nullptr);

/// Helps who has lost: also an overfilled hand makes its dishes now, and then three of its places become free.
Dishes FreeSpaceOnHand(BoardModel& board, BoardChanges* changes = nullptr);

/// What follows every change of a board.
Dishes Settle(BoardModel& board, BoardChanges* changes = nullptr);

/// Nothing is left anywhere: on the board, in what stands on it, in the hand, on the shelf.
bool IsServed(const BoardModel& board);

}  // namespace Game
