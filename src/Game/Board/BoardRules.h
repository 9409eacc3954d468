#pragma once

#include <vector>

#include "Game/Board/BoardChanges.h"

namespace Game {

// The moves on a board. Each function is a complete move: it changes the model, updates all mechanics, and makes all
// dishes that can be made. It returns the dishes. Those that become possible at the same time are listed from the last
// to the first.
//
// If `changes` is given, the functions append to it what has happened, for views. It is null for boards without a view,
// which saves time.

inline constexpr int BlocksForADish = 3;
using Dishes = std::vector<BlockType>;

/// Moves a free block to the hand, together with all blocks of its rubber band.
Dishes CollectBlocks(BoardModel& board, GridPoint cell, BoardChanges* changes = nullptr);

/// Moves `count` blocks from the right end of the hand to the shelf, or all if there are fewer.
Dishes PushToShelf(BoardModel& board, int count, BoardChanges* changes = nullptr);

/// Moves a block from the shelf back to the hand.
Dishes PopFromShelf(BoardModel& board, int slot, BoardChanges* changes = nullptr);

/// Lets the player continue after a loss: makes dishes even from an overfilled hand, and then moves blocks to the shelf
/// until three slots are free.
Dishes FreeSpaceOnHand(BoardModel& board, BoardChanges* changes = nullptr);

/// Completes a change of the model: updates all mechanics and makes all dishes that can be made.
Dishes Settle(BoardModel& board, BoardChanges* changes = nullptr);

/// Whether no block is left on the board, in boxes and tunnels, in the hand or on the shelf.
bool IsServed(const BoardModel& board);

}  // namespace Game
