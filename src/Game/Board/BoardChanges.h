#pragma once

#include <memory>
#include <utility>
#include <variant>
#include <vector>

#include "Game/Board/BoardModel.h"

namespace Game {

// What has happened on a board, for those who show it. The models have gone on when they read it, so it holds all that
// they need.

/// A block left the board for the hand.
struct BlockTaken {
    GridPoint cell;
    std::vector<GridPoint> way;  ///< from its own cell to the exit
};

struct PoppedBlock {
    GridPoint tunnel;
    GridPoint cell;
    BlockType type;
    bool isLocked;
    int blocksLeft;  ///< in the tunnel
};
struct OpenedBox {
    GridPoint cell;
    BlockType type;  ///< of the block that stands there now
    bool isLocked;
};
struct DamagedIce {
    GridPoint cell;
    int durability;  ///< that is left; at 0 it has broken
};
struct KeyMatch {
    GridPoint key;
    GridPoint lock;
};

/// All that stands in the way answered once: first what feels a touch, and then what waits to be reached.
struct BoardUpdated {
    std::vector<PoppedBlock> popped;
    std::vector<OpenedBox> openedBoxes;
    std::vector<DamagedIce> damagedIce;
    std::vector<GridPoint> locked;  ///< that were free before
    std::vector<GridPoint> freed;

    std::vector<KeyMatch> keys;
    std::vector<GridPoint> otherKeys;  ///< of the same metals; they vanish
    std::vector<GridPoint> scoops;     ///< the main cells of those that turned away
};

/// Three blocks of the hand became a dish, for the first plate that still waited for one.
struct DishMade {
    BlockType type;
};

/// So many blocks went from the right end of the hand to the shelf, the last one first.
struct BlocksShelved {
    int count;
};
struct BlockUnshelved {
    int slot;
};

/// Pairs of blocks changed places.
struct BlocksSwapped {
    std::vector<std::pair<GridPoint, GridPoint>> pairs;
};

/// A block that the magnet found.
struct AttractedBlock {
    enum class Place { Hand, Shelf, Board, Tunnel, Box } place;
    GridPoint cell = NoCell;
    int slot = 0;        ///< in the hand or on the shelf; the last ones come first
    int blocksLeft = 0;  ///< in the tunnel
};

/// Three blocks became a dish, wherever they were.
struct DishAttracted {
    BlockType type;
    std::vector<AttractedBlock> blocks;
};

/// Everything is as it was before an earlier move.
struct MoveUndone {
    std::shared_ptr<const BoardModel> left;
    std::shared_ptr<const BoardModel> restored;
};

using BoardChange = std::variant<BlockTaken, BoardUpdated, DishMade, BlocksShelved, BlockUnshelved, BlocksSwapped,
                                 DishAttracted, MoveUndone>;

/// In the order in which it happened.
using BoardChanges = std::vector<BoardChange>;

}  // namespace Game
