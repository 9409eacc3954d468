#include "Game/Play/Bot.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <numeric>
#include <ranges>
#include <span>

#include "Engine/Scene/SceneObject.h"

namespace Game {

DESCRIBE(BotPlayer) { is.A<Component>(); }

// ---- Choosing ------------------------------------------------------------------------------------------------------

namespace {

/// Finds the cheapest ways from the exit: a block in the way costs one, free floor nothing.
///
/// Of equally cheap cells the one is settled first that stands first in the list of open ones, where a place that has
/// become free is taken by the next. This decides through which blocks the bot digs, and so the win rates of deals.
class BotPathFinder {
public:
    explicit BotPathFinder(const BoardModel& board)
        : _column(board.Height() + 2), _nodes(static_cast<size_t>(_column * (board.Width() + 2))) {
        board.ForEachCell([&](GridPoint cell) {
            Node& node = At(PlaceOf(cell));
            node.isClosed = board.IsWall(cell);
            node.hasBlock = board.HasBlock(cell);
            node.price = node.hasBlock;
        });
        board.ForEachMechanic([&](GridPoint cell) {
            Node& node = At(PlaceOf(cell));
            node.isClosed |= !board.MechanicAt(cell).IsPassable();
            node.price += board.MechanicAt(cell).Is(MechanicType::Rubber);
        });
        _exit = PlaceOf({board.Width() / 2, board.Height() - 1});
        for (auto& slots : _slots) slots.resize(_nodes.size() / Word + 1);
        _open.reserve(_nodes.size());
        _free.reserve(_nodes.size());
    }

    /// Calls `reach` for every block that was reached, the cheapest first: its cell, its cost, and the first block on
    /// the way to it.
    template<class Function> void Search(int maxDepth, Function reach) {
        Open(_exit, 0, At(_exit).hasBlock ? _exit : 0);
        for (int cost = 0; cost <= _highestCost; ++cost) {
            for (int cell; (cell = TakeFirst(cost)) != 0;) {
                Node& node = At(cell);
                node.isClosed = true;
                if (node.hasBlock) reach(CellAt(cell), cost, CellAt(node.firstBlock));
                if (cost >= maxDepth) continue;
                for (const int next : {cell + 1, cell - 1, cell + _column, cell - _column}) {
                    const Node& other = At(next);
                    if (other.isClosed) continue;
                    Open(next, cost + other.price, node.firstBlock == 0 && other.hasBlock ? next : node.firstBlock);
                }
            }
        }
    }

private:
    struct Node {
        int firstBlock = 0;  // on the way from the exit
        int cost = 0;        // of what lies on the way, the cell itself included
        int16_t slot = -1;   // in the list of open cells
        int8_t price = 0;
        bool hasBlock = false;
        bool isClosed = true;  // a wall, or settled
    };

    Node& At(int place) { return _nodes[static_cast<size_t>(place)]; }
    int PlaceOf(GridPoint cell) const { return (cell.x + 1) * _column + cell.y + 1; }
    GridPoint CellAt(int place) const { return {place / _column - 1, place % _column - 1}; }

    void Open(int cell, int cost, int firstBlock) {
        Node& node = At(cell);
        if (node.slot >= 0) {
            if (node.cost < cost) return;
            node.firstBlock = firstBlock;
            if (node.cost == cost) return;
            Mark(node.slot, node.cost, false);
        } else if (!_free.empty()) {
            node.slot = _free.back();
            _free.pop_back();
        } else {
            node.slot = static_cast<int16_t>(_open.size());
            _open.emplace_back();
        }
        _open[static_cast<size_t>(node.slot)] = cell;
        Mark(node.slot, cost, true);
        node.firstBlock = firstBlock;
        node.cost = cost;
        _highestCost = std::max(_highestCost, cost);
    }

    static constexpr int Word = 64;
    uint64_t& WordOf(int slot, int cost) {
        auto& slots = _slots[static_cast<size_t>(cost) % _slots.size()];
        return slots[static_cast<size_t>(slot / Word)];
    }
    void Mark(int slot, int cost, bool isOpen) {
        const uint64_t bit = uint64_t{1} << (slot % Word);
        uint64_t& word = WordOf(slot, cost);
        word = isOpen ? word | bit : word & ~bit;
    }
    int TakeFirst(int cost) {
        auto& slots = _slots[static_cast<size_t>(cost) % _slots.size()];
        for (size_t i = 0; i < slots.size(); ++i) {
            if (slots[i] == 0) continue;
            const auto slot = static_cast<int16_t>(static_cast<int>(i) * Word + std::countr_zero(slots[i]));
            slots[i] &= slots[i] - 1;
            _free.push_back(slot);
            return _open[static_cast<size_t>(slot)];
        }
        return 0;
    }

    int _column;               // cells from one column to the next, with a wall around the board
    std::vector<Node> _nodes;  // the first one is a corner of that wall, and so stands for none
    int _exit = 0;
    int _highestCost = 0;
    std::vector<int> _open;  // the cells in the slots
    std::vector<int16_t> _free;
    std::array<std::vector<uint64_t>, 3> _slots;  // that are open at a cost; no step costs more than two
};

}  // namespace

void BotBlockPicker::CalculateBlockCosts() {
    for (auto& candidates : _candidates) candidates.clear();
    BotPathFinder(_board).Search(_settings.MaxDepth, [this](GridPoint cell, int cost, GridPoint firstBlock) {
        _candidates[static_cast<size_t>(_board.BlockAt(cell))].push_back({cost, firstBlock});
    });
}

/// What a dish of this colour would cost, in hundredths of a block. What can't be seen counts three.
int BotBlockPicker::Score(size_t colour) const {
    const int held = _hand[colour], needed = BlocksForADish - held;
    const int seen = std::min(needed, static_cast<int>(_candidates[colour].size()));
    const int freeSlots = _board.Hand.Capacity - std::accumulate(_hand.begin(), _hand.end(), 0);
    int sum = 3 * (needed - seen);
    for (const auto& [cost, firstBlock] : _candidates[colour] | std::views::take(seen))
        sum += cost + (freeSlots < cost);
    return sum * 100 - held * 50;
}

GridPoint BotBlockPicker::SelectAnotherBlock() {
    std::vector<size_t> best;
    int bestScore = std::numeric_limits<int>::max();
    for (size_t colour = 0; colour < _candidates.size(); ++colour) {
        if (_candidates[colour].empty() || !_board.Trays.CanPlaceFood(static_cast<BlockType>(colour))) continue;
        const int score = Score(colour);
        if (score < bestScore) best.clear();
        if (score <= bestScore) best.push_back(colour);
        bestScore = std::min(bestScore, score);
    }
    if (best.empty()) return {};

    const std::vector<Candidate>& candidates = _candidates[Core::Random(best, _chance)];
    const auto cheapest = std::ranges::count(candidates, candidates.front().cost, &Candidate::cost);
    const GridPoint chosen =
        Core::Random(std::span(candidates).first(static_cast<size_t>(cheapest)), _chance).firstBlock;
    int& held = _hand[static_cast<size_t>(_board.BlockAt(chosen))];
    held = (held + 1) % BlocksForADish;
    return chosen;
}

// ---- Players -------------------------------------------------------------------------------------------------------

bool BotPlayerNoVisual::Play(BoardModel board) {
    constexpr int MostRefusals = 100;
    BotBlockPicker picker(board, _settings, SeededRandom(_chance.Next()));
    for (int refusals = 0; refusals <= MostRefusals;) {
        const GridPoint cell = refusals == 0 ? picker.SelectNextBlock() : picker.SelectAnotherBlock();
        if (!board.HasBlock(cell) || board.IsLocked(cell)) {
            ++refusals;
            continue;
        }
        refusals = 0;
        CollectBlocks(board, cell);
        if (IsServed(board)) return true;
        if (!board.Hand.HasFreeSlots()) return false;
    }
    return false;
}

void BotPlayer::Initialize(BoardController& board, const BotSettings& settings) {
    _board = board.weak_from_this();
    _picker = std::make_unique<BotBlockPicker>(board.Model(), settings);
    _turnPeriod = _turnTime = settings.TurnPeriod;
    _end = board.OnGameFinished.Listen([this](int, bool isWon) { LogResult(isWon); });
}

void BotPlayer::LogResult(bool isWon) {
    std::string taps;
    for (const GridPoint cell : _taps) taps += fmt::format("{}({}, {})", taps.empty() ? "" : ", ", cell.x, cell.y);
    Log::Info(fmt::format("[BotPlayer] Results Win:{} {}", isWon, taps));
    _end.Release();
}

void BotPlayer::Release() {
    _isPlaying = false;
    Owner().Destroy();
}

/// What can be taken when it has nothing to choose: what is ordered lies deeper than it digs, or somebody else has
/// played before.
static GridPoint AnyFreeBlock(const BoardModel& board) {
    GridPoint free;
    board.ForEachCell([&](GridPoint cell) {
        if (board.HasBlock(cell) && !board.IsLocked(cell)) free = cell;
    });
    return free;
}

void BotPlayer::OnUpdate() {
    const auto board = std::static_pointer_cast<BoardController>(_board.lock());
    if (!board || !_isPlaying || !board->IsActive()) return;
    _turnTime -= Current<Loop>().DeltaTime();
    if (_turnTime > 0) return;
    _turnTime = _turnPeriod;
    _taps.push_back(_picker->SelectNextBlock());
    if (board->TryCollectBlock(_taps.back())) return;
    _taps.back() = AnyFreeBlock(board->Model());
    board->TryCollectBlock(_taps.back());
}

}  // namespace Game
