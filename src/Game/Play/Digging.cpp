/*
 * Searches outward from the exit, one level of cost at a time, with a plain list of open cells in
 * place of a priority queue. Start opens the exit and handles level 0; GoDeeper settles the cells
 * of the current depth, raises the depth and lists the blocks that cost exactly that much.
 * FirstBlockOnPathTo follows the links that settling leaves in _from, so it needs a Start on the
 * current board.
 */
#include "Game/Play/Digging.h"

#include <algorithm>
#include <limits>
#include <span>

namespace Game {

namespace {

constexpr int16_t Unseen = std::numeric_limits<int16_t>::max();
constexpr int16_t Settled = -1;

}  // namespace

// The full slot count makes the first Start chain every slot; later ones relink just the slots
// used since.
Digging::Digging(const BoardModel& board, int maxDepth)
    : _board(board),
      _maxDepth(maxDepth),
      _exit(static_cast<int>(board.CellIndex({board.Width() / 2, board.Height() - 1}))),
      _costs(board.DiggingCosts().size()),
      _from(_costs.size()),
      _open(_costs.size()),
      _usedSlots(static_cast<int>(_open.size())) {}

void Digging::Start() {
    // Undiggable cells count as settled from the outset, so no path enters them. Old links in
    // _from may stay, as opening a cell rewrites its link.
    std::ranges::transform(_board.DiggingCosts(), _costs.begin(),
                           [](uint8_t cost) { return cost == BoardModel::Undiggable ? Settled : Unseen; });
    for (int slot = 0; slot < _usedSlots; ++slot)
        _open[static_cast<size_t>(slot)].Index = static_cast<int16_t>(slot + 1);
    _open[0] = {.Index = static_cast<int16_t>(_exit), .Cost = 0};
    _usedSlots = _freeSlot = 1;
    for (std::vector<Block>& blocks : _found) blocks.clear();
    _depth = 0;
    ListBlocks();
    GoDeeper();
}

void Digging::GoDeeper() {
    // With a limit of 3, depths 0 to 2 are settled. The call at depth 3 just lists cells of cost 4
    // that are open already, and completes the search.
    if (_depth < _maxDepth) SettleDepth();
    ++_depth;
    ListBlocks();
}

/// Settles all cells whose cost equals the current depth, and opens their neighbours. Bots spend half of their time
/// here, so the loop uses local pointers and numbers instead of members.
void Digging::SettleDepth() {
    const uint8_t* const cellCosts = _board.DiggingCosts().data();
    int16_t *const costs = _costs.data(), *const from = _from.data();
    Slot* const open = _open.data();
    const int column = _board.ColumnStep(), depth = _depth;
    const bool isFloor = depth == 0;
    int used = _usedSlots, free = _freeSlot;
    for (int slot = 0; slot < used;) {
        if (open[slot].Cost != depth) {
            ++slot;
            continue;
        }
        const int cell = open[slot].Index;
        costs[cell] = Settled;
        open[slot] = {.Index = static_cast<int16_t>(free), .Cost = Settled};
        free = slot++;
#pragma clang loop unroll(full)  // lets the processor predict the branches of each side separately
        for (const int next : {cell + 1, cell - 1, cell + column, cell - column}) {
            const int cellCost = cellCosts[next], cost = depth + cellCost, knownCost = costs[next];
            if (knownCost < cost) continue;
            from[next] = static_cast<int16_t>(isFloor ? _exit : cell);
            if (knownCost == cost) continue;
            costs[next] = static_cast<int16_t>(isFloor ? Settled : cost);  // no other path can be cheaper
            const int newSlot = free;
            free = open[newSlot].Index;
            open[newSlot] = {.Index = static_cast<int16_t>(next), .Cost = static_cast<int16_t>(cost)};
            used = std::max(used, newSlot + 1);
            // A free cell belongs to the current depth too. If it lands in a slot already passed,
            // the scan steps back: after slot 4, `slot` is 5 and returns to 4.
            if (cellCost == 0) slot = std::min(slot, newSlot);
        }
    }
    _usedSlots = used;
    _freeSlot = free;
}

void Digging::ListBlocks() {
    for (const Slot& open : std::span(_open).first(static_cast<size_t>(_usedSlots))) {
        if (open.Cost != _depth) continue;
        const auto cell = static_cast<size_t>(open.Index);
        const BlockType type = _board.BlockAt(cell);
        // Since the depth only rises, each list stays sorted by cost, which BotBlockPicker relies
        // on.
        if (type != BlockType::None) _found[static_cast<size_t>(type)].push_back({cell, _depth});
    }
}

GridPoint Digging::FirstBlockOnPathTo(Block block) const {
    size_t first = block.Index;
    // The exit's link is 0, which ends the walk. With A behind B, it visits A, B and the exit, and
    // returns B.
    for (size_t cell = first; cell != 0; cell = static_cast<size_t>(_from[cell])) {
        if (_board.BlockAt(cell) != BlockType::None) first = cell;
    }
    return _board.CellAt(first);
}

}  // namespace Game
