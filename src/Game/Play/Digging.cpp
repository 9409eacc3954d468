#include "Game/Play/Digging.h"

#include <algorithm>
#include <limits>
#include <span>

namespace Game {

namespace {

constexpr int16_t Unseen = std::numeric_limits<int16_t>::max();
constexpr int16_t Settled = -1;

}  // namespace

Digging::Digging(const BoardModel& board, int maxDepth)
    : _board(board),
      _maxDepth(maxDepth),
      _exit(static_cast<int>(board.CellIndex({board.Width() / 2, board.Height() - 1}))),
      _costs(board.DiggingCosts().size()),
      _from(_costs.size()),
      _open(_costs.size()),
      _usedSlots(static_cast<int>(_open.size())) {}

void Digging::Start() {
    std::ranges::transform(_board.DiggingCosts(), _costs.begin(),
                           [](uint8_t cost) { return cost == BoardModel::Undiggable ? Settled : Unseen; });
    for (int slot = 0; slot < _usedSlots; ++slot)
        _open[static_cast<size_t>(slot)].Place = static_cast<int16_t>(slot + 1);
    _open[0] = {.Place = static_cast<int16_t>(_exit), .Cost = 0};
    _usedSlots = _freeSlot = 1;
    for (std::vector<Block>& blocks : _found) blocks.clear();
    _depth = 0;
    ListBlocks();
    GoDeeper();
}

void Digging::GoDeeper() {
    if (_depth < _maxDepth) SettleDepth();
    ++_depth;
    ListBlocks();
}

/// Settles all places whose cost equals the current depth, and opens their neighbours. Bots spend half of their time
/// here, so the loop uses local pointers and numbers instead of members.
void Digging::SettleDepth() {
    const uint8_t* const prices = _board.DiggingCosts().data();
    int16_t *const costs = _costs.data(), *const ways = _from.data();
    Slot* const open = _open.data();
    const int column = _board.Column(), depth = _depth;
    const bool isFloor = depth == 0;
    int used = _usedSlots, free = _freeSlot;
    for (int slot = 0; slot < used;) {
        if (open[slot].Cost != depth) {
            ++slot;
            continue;
        }
        const int place = open[slot].Place;
        costs[place] = Settled;
        open[slot] = {.Place = static_cast<int16_t>(free), .Cost = Settled};
        free = slot++;
#pragma clang loop unroll(full)  // lets the processor predict the branches of each side separately
        for (const int next : {place + 1, place - 1, place + column, place - column}) {
            const int price = prices[next], cost = depth + price, known = costs[next];
            if (known < cost) continue;
            ways[next] = static_cast<int16_t>(isFloor ? _exit : place);
            if (known == cost) continue;
            costs[next] = static_cast<int16_t>(isFloor ? Settled : cost);  // no other way can be cheaper
            const int taken = free;
            free = open[taken].Place;
            open[taken] = {.Place = static_cast<int16_t>(next), .Cost = static_cast<int16_t>(cost)};
            used = std::max(used, taken + 1);
            if (price == 0) slot = std::min(slot, taken);
        }
    }
    _usedSlots = used;
    _freeSlot = free;
}

void Digging::ListBlocks() {
    for (const Slot& open : std::span(_open).first(static_cast<size_t>(_usedSlots))) {
        if (open.Cost != _depth) continue;
        const auto place = static_cast<size_t>(open.Place);
        const BlockType type = _board.BlockAt(place);
        if (type != BlockType::None) _found[static_cast<size_t>(type)].push_back({place, _depth});
    }
}

GridPoint Digging::FirstOnTheWayTo(Block block) const {
    size_t first = block.Place;
    for (size_t place = first; place != 0; place = static_cast<size_t>(_from[place])) {
        if (_board.BlockAt(place) != BlockType::None) first = place;
    }
    return _board.CellAt(first);
}

}  // namespace Game
