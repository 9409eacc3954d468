#include "Game/Play/Bot.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>
#include <ranges>
#include <span>

#include "Core/Basics/Random/Random.h"
#include "Engine/Loop/Clock.h"
#include "Engine/Scene/SceneObject.h"

namespace Game {

DESCRIBE(BotPlayerNoVisual) {}
DESCRIBE(BotPlayer) { is.A<Component>(); }

// ---- Choosing ------------------------------------------------------------------------------------------------------

namespace {

/// The cheapest ways from the exit to all cells: a block in the way costs one, free floor nothing.
///
/// Of equally cheap cells the one is settled first that stands first in the list of open ones, where a place that has
/// become free is taken by the next. This decides through which blocks the bot digs, and so the win rates of deals.
class BotPathFinder {
public:
    struct Node {
        GridPoint firstBlock = NoCell;  // on the way from the exit
        int cost = 0;                   // of what lies on the way, the cell itself included
        int price = 0;                  // of the cell
        int place = -1;                 // in the list of open cells
        bool isWall = false;
        bool isSettled = false;
    };

    BotPathFinder(const BoardModel& board, int maxDepth) : _nodes(board.Width(), board.Height()) {
        board.ForEachCell([&](GridPoint cell) {
            const MechanicModel& mechanic = board.MechanicAt(cell);
            Node& node = _nodes.At(cell.x, cell.y);
            node.isWall = board.IsWall(cell) || !mechanic.IsPassable();
            node.price = board.HasBlock(cell) + mechanic.Is(MechanicType::Rubber);
        });
        const GridPoint exit{board.Width() / 2, board.Height() - 1};
        Open(exit, 0, board.HasBlock(exit) ? exit : NoCell);
        for (int cost = 0; cost != Place::Free;) {
            const auto place = std::ranges::find(_open, cost, &Place::cost);
            if (place == _open.end()) {
                cost = std::ranges::min_element(_open, {}, &Place::cost)->cost;
                continue;
            }
            const GridPoint cell = std::exchange(*place, {}).cell;
            _free.push_back(static_cast<int>(place - _open.begin()));
            Node& node = _nodes.At(cell.x, cell.y);
            node.isSettled = true;
            if (cost >= maxDepth) continue;
            constexpr GridPoint order[] = {{0, 1}, {0, -1}, {1, 0}, {-1, 0}};
            for (const GridPoint step : order) {
                const GridPoint next = cell + step;
                if (!board.Contains(next)) continue;
                const Node& other = _nodes.At(next.x, next.y);
                if (other.isWall || other.isSettled) continue;
                const bool isFirst = node.firstBlock == NoCell && board.HasBlock(next);
                Open(next, cost + other.price, isFirst ? next : node.firstBlock);
            }
        }
    }

    const Node& NodeAt(GridPoint cell) const { return _nodes.At(cell.x, cell.y); }

private:
    struct Place {
        static constexpr int Free = std::numeric_limits<int>::max();
        GridPoint cell;
        int cost = Free;
    };

    void Open(GridPoint cell, int cost, GridPoint firstBlock) {
        Node& node = _nodes.At(cell.x, cell.y);
        if (node.place >= 0 && node.cost < cost) return;
        if (node.place < 0) {
            if (_free.empty()) {
                _free.push_back(static_cast<int>(_open.size()));
                _open.emplace_back();
            }
            node.place = _free.back();
            _free.pop_back();
        }
        node.firstBlock = firstBlock;
        node.cost = cost;
        _open[static_cast<size_t>(node.place)] = {cell, cost};
    }

    Core::Grid<Node> _nodes;
    std::vector<Place> _open;
    std::vector<int> _free;
};

}  // namespace

void BotBlockPicker::CalculateBlockCosts() {
    const BoardModel& model = _board.Model();
    const BotPathFinder ways(model, _settings.MaxDepth);
    for (auto& candidates : _candidates) candidates.clear();
    model.ForEachCell([&](GridPoint cell) {
        const auto& way = ways.NodeAt(cell);
        if (!model.HasBlock(cell) || !way.isSettled) return;
        _candidates[static_cast<size_t>(model.BlockAt(cell))].push_back({way.cost, way.firstBlock});
    });
    for (auto& candidates : _candidates) std::ranges::sort(candidates, {}, &Candidate::cost);
}

/// What a dish of this colour would cost, in hundredths of a block. What can't be seen counts three.
int BotBlockPicker::Score(size_t colour) const {
    const int held = _hand[colour], needed = BlocksForADish - held;
    const int seen = std::min(needed, static_cast<int>(_candidates[colour].size()));
    const int freeSlots = _board.Model().Hand.Capacity - std::accumulate(_hand.begin(), _hand.end(), 0);
    int sum = 3 * (needed - seen);
    for (const auto& [cost, firstBlock] : _candidates[colour] | std::views::take(seen))
        sum += cost + (freeSlots < cost);
    return sum * 100 - held * 50;
}

GridPoint BotBlockPicker::SelectAnotherBlock() {
    std::vector<size_t> best;
    int bestScore = std::numeric_limits<int>::max();
    for (size_t colour = 0; colour < _candidates.size(); ++colour) {
        if (_candidates[colour].empty() || !_board.Model().Trays.CanPlaceFood(static_cast<BlockType>(colour))) continue;
        const int score = Score(colour);
        if (score < bestScore) best.clear();
        if (score <= bestScore) best.push_back(colour);
        bestScore = std::min(bestScore, score);
    }
    if (best.empty()) return {};

    const std::vector<Candidate>& candidates = _candidates[Core::Random(best)];
    const auto cheapest = std::ranges::count(candidates, candidates.front().cost, &Candidate::cost);
    const GridPoint chosen = Core::Random(std::span(candidates).first(static_cast<size_t>(cheapest))).firstBlock;
    int& held = _hand[static_cast<size_t>(_board.Model().BlockAt(chosen))];
    held = (held + 1) % BlocksForADish;
    return chosen;
}

// ---- Players -------------------------------------------------------------------------------------------------------

Task<> BotPlayerNoVisual::Run() {
    constexpr int MostTurns = std::numeric_limits<int>::max() / 100, MostRefusals = 100;
    constexpr double LongestWork = 0.2;
    const auto alive = _board.shared_from_this();
    const Clock& clock = Current<Clock>();
    const double start = clock.Stopwatch();
    double pause = start;
    int turns = 0, breaks = 0;
    for (int refusals = 0; _board.IsActive() && turns < MostTurns; ++turns) {
        if (_token.IsCanceled()) _board.SetActive(false);
        _token.ThrowIfCanceled();
        const GridPoint cell = refusals == 0 ? _picker.SelectNextBlock() : _picker.SelectAnotherBlock();
        refusals = _board.TryCollectBlock(cell) ? 0 : refusals + 1;
        if (refusals > MostRefusals) _board.TriggerDeadEnd();
        if (clock.Stopwatch() - pause <= LongestWork) continue;
        ++breaks;
        co_await NextFrame(_token);
        pause = clock.Stopwatch();
    }
    const double milliseconds = (clock.Stopwatch() - start) * 1000;
    Log::Info(fmt::format("[BotPlayer] Iterations: {} Time: {:.0f}ms Breaks: {}", turns, milliseconds, breaks));
}

void BotPlayer::Initialize(BoardController& board, const BotSettings& settings) {
    _board = board.weak_from_this();
    _picker = std::make_unique<BotBlockPicker>(board, settings);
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

void BotPlayer::OnUpdate() {
    const auto board = std::static_pointer_cast<BoardController>(_board.lock());
    if (!board || !_isPlaying || !board->IsActive()) return;
    _turnTime -= Current<Loop>().DeltaTime();
    if (_turnTime > 0) return;
    _turnTime = _turnPeriod;
    _taps.push_back(_picker->SelectNextBlock());
    board->TryCollectBlock(_taps.back());
}

Task<bool> SimulateGame(BoardConfig config, BotSettings settings, CancelToken token) {
    const auto board = std::make_shared<BoardController>(config, 0);
    const TaskSource<bool> end;
    const Handle ended = board->OnGameFinished.Listen([end](int, bool isWon) { end.TrySet(isWon); });
    board->SetPlayer(std::make_shared<BotPlayerNoVisual>(*board, settings, token));
    board->SetActive(true);
    co_return co_await end.GetTask().Until(token);
}

}  // namespace Game
