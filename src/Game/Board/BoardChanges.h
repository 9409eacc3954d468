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
    GridPoint Cell;
    std::vector<GridPoint> Path;  ///< from its own cell to the exit
};

struct PoppedBlock {
    GridPoint Tunnel;
    GridPoint Cell;
    BlockType Type;
    bool IsLocked;
    int BlocksLeft;  ///< in the tunnel
};
struct OpenedBox {
    GridPoint Cell;
    BlockType Type;  ///< of the block that was inside
    bool IsLocked;
};
struct DamagedIce {
    GridPoint Cell;
    int Durability;  ///< remaining hits; 0 if the ice has broken
};
struct KeyMatch {
    GridPoint Key;
    GridPoint Lock;
};

/// One update of all mechanics: first tunnels, boxes and ice, then keys and scoops, which depend on reached cells.
struct BoardUpdated {
    std::vector<PoppedBlock> Popped;
    std::vector<OpenedBox> OpenedBoxes;
    std::vector<DamagedIce> DamagedIce;
    std::vector<GridPoint> Locked;  ///< cells that were free before
    std::vector<GridPoint> Freed;

    std::vector<KeyMatch> Keys;
    std::vector<GridPoint> OtherKeys;  ///< unused keys of the same metals, which are removed too
    std::vector<GridPoint> Scoops;     ///< main cells of the scoops that were removed
};

/// Three blocks of the hand became a dish on the first empty plate of their colour.
struct DishMade {
    BlockType Type;
};

/// Blocks moved from the right end of the hand to the shelf, the rightmost one first.
struct BlocksShelved {
    int Count;
};
struct BlockUnshelved {
    int Slot;
};

/// The blocks in each pair of cells were swapped.
struct BlocksSwapped {
    std::vector<std::pair<GridPoint, GridPoint>> Pairs;
};

/// A block that the magnet took.
struct AttractedBlock {
    enum class Source { Hand, Shelf, Board, Tunnel, Box } From;
    GridPoint Cell = NoCell;
    int Slot = 0;        ///< in the hand or on the shelf; the list is sorted from the highest slot down
    int BlocksLeft = 0;  ///< in the tunnel
};

/// The magnet made a dish of three blocks.
struct DishAttracted {
    BlockType Type;
    std::vector<AttractedBlock> Blocks;
};

/// The board was restored to its state before an earlier move.
struct MoveUndone {
    std::shared_ptr<const BoardModel> Before;  ///< the state before the undo
    std::shared_ptr<const BoardModel> Restored;
};

using BoardChange = std::variant<BlockTaken, BoardUpdated, DishMade, BlocksShelved, BlockUnshelved, BlocksSwapped,
                                 DishAttracted, MoveUndone>;

/// The changes in the order in which they happened.
using BoardChanges = std::vector<BoardChange>;

}  // namespace Game
