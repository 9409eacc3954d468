#pragma once

#include <vector>

#include "Game/Board/BoardModel.h"

namespace Game {

// What happens on a board. Every function is one change of the models, made at once and in one piece, and tells what it
// changed, so that pictures can follow. Who plays without pictures calls `CollectBlocks`, which is a whole move.

inline constexpr int BlocksForADish = 3;

/// Takes a free block to the hand, with all blocks of its rubber band; lets everything on the board answer, and makes
/// dishes of threes. Returns the dishes, the last one of each chain first.
std::vector<BlockType> CollectBlocks(BoardModel& board, GridPoint cell);

/// Nothing is left anywhere: on the board, in what stands on it, on the way, in the hand, on the shelf.
bool IsServed(const BoardModel& board);

// ---- Taking blocks -------------------------------------------------------------------------------------------------

/// The blocks that leave together with this one. The first can leave by itself; the others follow from neighbour to
/// neighbour.
std::vector<GridPoint> GetGroupBlocks(const BoardModel& board, GridPoint cell);

/// The block is now on its way to the hand.
BlockType RemoveBlockFromBoard(BoardModel& board, GridPoint cell);
void AddBlockToHand(BoardModel& board, BlockType type);

// ---- Dishes --------------------------------------------------------------------------------------------------------

/// Takes three of a colour out of the hand and reserves their plate; none when no plate waits for any. An overfilled
/// hand only merges when it is forced to.
BlockType TryMergeBlocks(BoardModel& board, bool force);

/// A full tray makes room for the next one.
bool TrySwitchTray(BoardModel& board);

// ---- What stands in the way ----------------------------------------------------------------------------------------
//
// Passes follow one another until one changes nothing. In each, the mechanics that feel a touch answer first, and then
// those that wait to be reached.

struct PoppedBlock {
    GridPoint tunnel;
    GridPoint cell;
    int blocksLeft;
};

/// What answered to the blocks that left.
struct TouchedMechanics {
    std::vector<PoppedBlock> popped;
    std::vector<GridPoint> openedBoxes;
    std::vector<GridPoint> damagedIce;
    bool hasLostRubber = false;

    bool IsEmpty() const { return popped.empty() && openedBoxes.empty() && damagedIce.empty() && !hasLostRubber; }
};
/// Ice only breaks in the first pass of a move.
TouchedMechanics TouchMechanics(BoardModel& board, bool isFirstPass);

/// A key, and a lock that it opens.
struct KeyMatch {
    GridPoint key;
    GridPoint lock;
};
struct ReachedKeys {
    std::vector<KeyMatch> matches;
    std::vector<GridPoint> otherKeys;  ///< of the same metals; they vanish

    bool IsEmpty() const { return matches.empty() && otherKeys.empty(); }
};
/// Keys and locks stay where they are until the keys have arrived.
ReachedKeys FindReachedKeys(const BoardModel& board);
void RemoveKeysAndLocks(BoardModel& board, const ReachedKeys& keys);

/// Scoops go when the cell before them is free. Returns their main cells.
std::vector<GridPoint> OpenScoops(BoardModel& board);

}  // namespace Game
