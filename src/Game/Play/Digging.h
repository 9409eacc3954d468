#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Game/Board/BoardModel.h"

namespace Game {

/// Finds the cheapest ways from the exit to blocks, only as deep as somebody asks. A block in the way costs one, with a
/// rubber band two, and free floor nothing.
///
/// Of equally cheap cells the one is settled first that stands first in the list of open ones, where a place that has
/// become free is taken by the next. This decides through which blocks a bot digs, and so the win rates of deals.
class Digging {
public:
    struct Block {
        BlockType type;
        int cost;
        int place;
    };

    Digging(const BoardModel& board, int maxDepth);

    /// Begins anew, on the board as it is now.
    void Start();

    /// Finds the blocks that cost one more.
    void GoDeeper();
    bool IsAll() const { return _depth > _maxDepth; }

    int Depth() const { return _depth; }                        ///< no unknown block is cheaper or costs as much
    const std::vector<Block>& Found() const { return _found; }  ///< the cheapest first

    /// The block that has to be taken first, to get at this one.
    GridPoint FirstOnTheWayTo(const Block& block) const;

private:
    static constexpr int Word = 64;
    using Slots = std::vector<uint64_t>;  // a bit for each place in the list of open cells

    void SettleDepth();
    void ListBlocks();
    Slots& OpenAt(int cost) { return _openAt[static_cast<size_t>(cost) % _openAt.size()]; }

    const BoardModel& _board;
    const int _maxDepth;
    const int _column;  // cells from one column to the next, with a wall around the board
    const int _exit;
    int _depth = 0;
    std::vector<Block> _found;

    std::vector<GridPoint> _cells;  // the first one is a corner of that wall, and so stands for none
    std::vector<int16_t> _costs;    // of what lies on the way, the cell itself included
    std::vector<int16_t> _from;     // the next cell on the way to the exit; free floor is left out

    std::vector<int16_t> _open;  // the cells in the slots
    std::vector<int16_t> _free;  // slots; the last one is taken next
    size_t _freeCount = 0;
    std::array<Slots, 3> _openAt;  // that are open at a cost; no step costs more than two
};

}  // namespace Game
