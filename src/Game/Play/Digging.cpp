#include "Game/Play/Digging.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <utility>

namespace Game {

namespace {

constexpr int16_t Unseen = std::numeric_limits<int16_t>::max();
constexpr int16_t Settled = -1;

}  // namespace

Digging::Digging(const BoardModel& board, int maxDepth)
    : _board(board),
      _maxDepth(maxDepth),
      _column(board.Column()),
      _exit(static_cast<int>(board.PlaceOf({board.Width() / 2, board.Height() - 1}))),
      _cells(board.DiggingCosts().size()),
      _costs(_cells.size()),
      _from(_cells.size()),
      _open(_cells.size()),
      _free(_cells.size()) {
    board.ForEachCell([&](GridPoint cell) { _cells[board.PlaceOf(cell)] = cell; });
    for (Slots& slots : _openAt) slots.resize(_cells.size() / Word + 1);
}

void Digging::Start() {
    std::ranges::transform(_board.DiggingCosts(), _costs.begin(),
                           [](uint8_t cost) { return cost == BoardModel::Undiggable ? Settled : Unseen; });
    _freeCount = _free.size() - 1;
    for (size_t i = 0; i < _freeCount; ++i) _free[i] = static_cast<int16_t>(_freeCount - i);
    for (Slots& slots : _openAt) std::ranges::fill(slots, 0);
    _open[0] = static_cast<int16_t>(_exit);
    _openAt[0][0] = 1;
    _found.clear();
    _depth = 0;
    ListBlocks();
}

void Digging::GoDeeper() {
    if (_depth < _maxDepth) SettleDepth();
    ++_depth;
    ListBlocks();
}

/// Settles all cells that cost as much as this depth, and opens those beside them. Half of the bot's time is spent
/// here, so what it reads again and again lies in plain pointers and numbers.
void Digging::SettleDepth() {
    const uint8_t* const prices = _board.DiggingCosts().data();
    int16_t *const costs = _costs.data(), *const ways = _from.data(), *const cells = _open.data();
    int16_t* free = _free.data() + _freeCount;
    uint64_t* const slots[] = {OpenAt(_depth).data(), OpenAt(_depth + 1).data(), OpenAt(_depth + 2).data()};
    const size_t words = _openAt[0].size();
    const bool isFloor = _depth == 0;
    size_t word = 0;
    uint64_t rest = std::exchange(slots[0][0], 0);  // of this word
    for (;;) {
        while (rest == 0 && ++word < words) rest = std::exchange(slots[0][word], 0);
        if (rest == 0) break;
        const size_t slot = word * Word + static_cast<size_t>(std::countr_zero(rest));
        rest &= rest - 1;
        *free++ = static_cast<int16_t>(slot);
        const int cell = cells[slot];
        costs[cell] = Settled;
#pragma clang loop unroll(full)  // the processor foresees each side by itself
        for (const int next : {cell + 1, cell - 1, cell + _column, cell - _column}) {
            const int price = prices[next], cost = _depth + price;
            if (costs[next] < cost) continue;
            ways[next] = static_cast<int16_t>(isFloor ? _exit : cell);
            if (costs[next] == cost) continue;
            costs[next] = static_cast<int16_t>(isFloor ? Settled : cost);  // nothing is cheaper than free floor
            const auto taken = static_cast<size_t>(*--free);
            cells[taken] = static_cast<int16_t>(next);
            const uint64_t bit = uint64_t{1} << (taken % Word);
            if (price == 0 && taken / Word == word) {
                rest |= bit;
                continue;
            }
            slots[price][taken / Word] |= bit;
            if (price > 0 || taken / Word > word) continue;
            slots[0][word] = rest;
            word = taken / Word;
            rest = std::exchange(slots[0][word], 0);
        }
    }
    _freeCount = static_cast<size_t>(free - _free.data());
}

void Digging::ListBlocks() {
    const Slots& slots = OpenAt(_depth);
    for (size_t i = 0; i < slots.size(); ++i) {
        for (uint64_t rest = slots[i]; rest != 0; rest &= rest - 1) {
            const int place = _open[i * Word + static_cast<size_t>(std::countr_zero(rest))];
            const BlockType type = _board.BlockAt(_cells[static_cast<size_t>(place)]);
            if (type != BlockType::None) _found.push_back({type, _depth, place});
        }
    }
}

GridPoint Digging::FirstOnTheWayTo(const Block& block) const {
    GridPoint first;
    for (auto place = static_cast<size_t>(block.place); place != 0; place = static_cast<size_t>(_from[place])) {
        if (_board.HasBlock(_cells[place])) first = _cells[place];
    }
    return first;
}

}  // namespace Game
