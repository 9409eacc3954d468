#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Game/Board/BoardModel.h"

namespace Game {

/// Finds the cheapest ways from the exit to blocks, only as deep as somebody asks. A block in the way costs one, with a
/// rubber band two, and free floor nothing.
///
/// Of equally cheap cells the one is settled first that stands first in the list of open ones, where a slot that has
/// become free is taken by the next. This decides through which blocks a bot digs, and so the win rates of deals.
class Digging {
public:
    struct Block {
        size_t place;
        int cost;
    };

    Digging(const BoardModel& board, int maxDepth);

    /// Begins anew, on the board as it is now, with the blocks at the edge of the free floor.
    void Start();

    /// Finds the blocks that cost one more.
    void GoDeeper();
    bool IsAll() const { return _depth > _maxDepth; }

    int Depth() const { return _depth; }  ///< no unknown block is cheaper or costs as much

    /// Those of a colour, the cheapest first.
    const std::vector<Block>& Found(BlockType colour) const { return _found[static_cast<size_t>(colour)]; }

    /// The block that has to be taken first, to get at this one.
    GridPoint FirstOnTheWayTo(Block block) const;

private:
    struct Slot {
        int16_t place;  // in a free one the slot that is taken after it
        int16_t cost;
    };

    void SettleDepth();
    void ListBlocks();

    const BoardModel& _board;
    const int _maxDepth;
    const int _exit;
    int _depth = 0;
    std::array<std::vector<Block>, ColourCount> _found;
    std::vector<int16_t> _costs;  // of what lies on the way to each place, itself included
    std::vector<int16_t> _from;   // the next place on the way to the exit; free floor is left out
    std::vector<Slot> _open;
    int _usedSlots;  // since the start, free again or not
    int _freeSlot = 0;
};

}  // namespace Game
