#pragma once

#include <memory>
#include <utility>
#include <variant>
#include <vector>

#include "Game/Board/BoardModel.h"

namespace Game {

// What has happened on a board, for views. The model may have changed again when a view reads this, so it contains all
// that views need.

/// A block moved from the board to the hand.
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
    BlockType type;  ///< of the block that was inside
    bool isLocked;
};
struct DamagedIce {
    GridPoint cell;
    int durability;  ///< remaining hits; 0 if the ice has broken
};
struct KeyMatch {
    GridPoint key;
    GridPoint lock;
};

/// One update of all mechanics: first tunnels, boxes and ice, then keys and scoops, which depend on reached cells.
struct BoardUpdated {
    std::vector<PoppedBlock> popped;
    std::vector<OpenedBox> openedBoxes;
    std::vector<DamagedIce> damagedIce;
    std::vector<GridPoint> locked;  ///< cells that were free before
    std::vector<GridPoint> freed;

    std::vector<KeyMatch> keys;
    std::vector<GridPoint> otherKeys;  ///< unused keys of the same metals, which are removed too
    std::vector<GridPoint> scoops;     ///< main cells of the scoops that were removed
};

/// Three blocks of the hand became a dish on the first empty plate of their colour.
struct DishMade {
    BlockType type;
};

/// Blocks moved from the right end of the hand to the shelf, the rightmost one first.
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

/// A block that the magnet took.
struct AttractedBlock {
    enum class Origin { Hand, Shelf, Board, Tunnel, Box } origin;
    GridPoint cell = NoCell;
    int slot = 0;        ///< in the hand or on the shelf; the list is sorted from the highest slot down
    int blocksLeft = 0;  ///< in the tunnel
};

/// The magnet made a dish of three blocks.
struct DishAttracted {
    BlockType type;
    std::vector<AttractedBlock> blocks;
};

/// The board was restored to its state before an earlier move.
struct MoveUndone {
    std::shared_ptr<const BoardModel> left;  ///< the state before the undo
    std::shared_ptr<const BoardModel> restored;
};

using BoardChange = std::variant<BlockTaken, BoardUpdated, DishMade, BlocksShelved, BlockUnshelved, BlocksSwapped,
                                 DishAttracted, MoveUndone>;

/// The changes in the order in which they happened.
using BoardChanges = std::vector<BoardChange>;

}  // namespace Game
