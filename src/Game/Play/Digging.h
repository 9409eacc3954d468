#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Game/Board/BoardModel.h"

namespace Game {

/// Finds the cheapest paths from the exit to blocks, one level of cost at a time. A block on the path costs 1, with a
/// rubber band 2, and a free cell nothing.
///
/// Among equally cheap cells, the first in the list of open cells is settled first. Freed slots of this list are
/// reused. This order must not change: it decides through which blocks bots dig, and thereby the win rates of deals.
class Digging {
public:
    struct Block {
        size_t Index;  ///< of its cell, see `BoardModel::CellIndex`
        int Cost;
    };

    Digging(const BoardModel& board, int maxDepth);

    /// Starts again on the current board, and finds the blocks at the edge of the free cells.
    void Start();

    /// Finds the blocks that cost 1 more.
    void GoDeeper();
    bool IsComplete() const { return _depth > _maxDepth; }

    int Depth() const { return _depth; }  ///< all blocks up to this cost are known

    /// Returns the blocks of a colour that have been found, the cheapest first.
    const std::vector<Block>& Found(BlockType colour) const { return _found[static_cast<size_t>(colour)]; }

    /// Returns the block that must be taken first to reach this one.
    GridPoint FirstBlockOnPathTo(Block block) const;

private:
    struct Slot {
        int16_t Index;  // of a cell, or if the slot is free, of the next free slot
        int16_t Cost;
    };

    void SettleDepth();
    void ListBlocks();

    const BoardModel& _board;
    const int _maxDepth;
    const int _exit;
    int _depth = 0;
    std::array<std::vector<Block>, ColourCount> _found;
    std::vector<int16_t> _costs;  // cost of the path to each cell, including itself
    std::vector<int16_t> _from;   // the next cell on the path to the exit; free cells are left out
    std::vector<Slot> _open;
    int _usedSlots;  // number of slots used since `Start`, even if free again
    int _freeSlot = 0;
};

}  // namespace Game
