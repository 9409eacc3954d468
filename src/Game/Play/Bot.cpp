#include "Game/Play/Bot.h"

#include <algorithm>

#include "Core/Random/Random.h"
#include "Engine/Loop/Clock.h"
#include "Engine/Scene/SceneObject.h"

namespace Game {

DESCRIBE(BotPlayerNoVisual) {}
DESCRIBE(BotPlayer) { is.A<Component>(); }

namespace {

constexpr int BlocksForADish = 3;

/// The cheapest ways from the exit to all cells: a block in the way costs one, free floor nothing.
class BotPathFinder {
public:
    BotPathFinder(const BoardModel& board, int maxDepth) : _board(board), _nodes(board.Width(), board.Height()) {
        const GridPoint exit{board.Width() / 2, board.Height() - 1};
        Open(exit, {0, exit, State::Open});
        while (_openCount > 0) {
            const size_t slot = Cheapest();
            const GridPoint cell = *_open[slot];
            _open[slot].reset();
            _free.push_back(slot);
            --_openCount;
            Node& node = _nodes.At(cell.x, cell.y);
            node.state = State::Settled;
            if (node.cost >= maxDepth) continue;
            constexpr GridPoint order[] = {{0, 1}, {0, -1}, {1, 0}, {-1, 0}};
            for (const GridPoint step : order) {
                const GridPoint next = cell + step;
                if (!board.Contains(next) || board.IsWall(next) || !board.MechanicAt(next).IsPassable()) continue;
                const Node& known = _nodes.At(next.x, next.y);
                const int cost = node.cost + CostOf(next);
                if (known.state == State::Settled || (known.state == State::Open && known.cost < cost)) continue;
                Open(next, {cost, cell, State::Open});
            }
        }
    }

    bool IsSettled(GridPoint cell) const { return _nodes.At(cell.x, cell.y).state == State::Settled; }
    int Cost(GridPoint cell) const { return _nodes.At(cell.x, cell.y).cost; }

    std::vector<GridPoint> Path(GridPoint cell) const {
        std::vector<GridPoint> path;
        while (true) {
            if (CostOf(cell) > 0) path.push_back(cell);
            const GridPoint parent = _nodes.At(cell.x, cell.y).parent;
            if (parent == cell) break;
            cell = parent;
        }
        std::ranges::reverse(path);
        return path;
    }

private:
    enum class State : uint8_t { Unknown, Open, Settled };
    struct Node {
        int cost = 0;
        GridPoint parent;
        State state = State::Unknown;
    };

    int CostOf(GridPoint cell) const { return _board.HasBlock(cell) + _board.MechanicAt(cell).Is(MechanicType::Rubber); }

    /// A cell that is open already keeps its place among the others.
    void Open(GridPoint cell, Node node) {
        Node& known = _nodes.At(cell.x, cell.y);
        if (known.state == State::Unknown) {
            ++_openCount;
            if (_free.empty()) {
                _open.emplace_back(cell);
            } else {
                _open[_free.back()] = cell;
                _free.pop_back();
            }
        }
        known = node;
    }

    size_t Cheapest() const {
        size_t best = _open.size();
        for (size_t i = 0; i < _open.size(); ++i) {
            if (_open[i] && (best == _open.size() || Cost(*_open[i]) < Cost(*_open[best]))) best = i;
        }
        return best;
    }

    const BoardModel& _board;
    Grid<Node> _nodes;
    std::vector<std::optional<GridPoint>> _open;
    std::vector<size_t> _free;
    int _openCount = 0;
};

}  // namespace

std::map<BlockType, std::vector<BotBlockPicker::Candidate>> BotBlockPicker::CalculateBlockCosts() const {
    const BoardModel& model = _board.Model();
    const BotPathFinder ways(model, _settings.MaxDepth);
    std::map<BlockType, std::vector<Candidate>> costs;
    model.ForEachCell([&](GridPoint cell) {
        if (model.HasBlock(cell) && ways.IsSettled(cell)) costs[model.BlockAt(cell)].push_back({ways.Cost(cell), ways.Path(cell)});
    });
    for (auto& [type, candidates] : costs) std::ranges::stable_sort(candidates, {}, &Candidate::cost);
    return costs;
}

void BotBlockPicker::AddBlock(BlockType type) {
    int& count = _hand[type];
    if (++count >= BlocksForADish) count = 0;
}

GridPoint BotBlockPicker::SelectNextBlock() {
    const BoardModel& model = _board.Model();
    int freeSlots = model.Hand.Capacity;
    for (const auto& [type, count] : _hand) freeSlots -= count;

    const auto costs = CalculateBlockCosts();
    std::vector<BlockType> best;
    int bestScore = std::numeric_limits<int>::max();
    for (const auto& [type, candidates] : costs) {
        if (!model.Trays.CanPlaceFood(type)) continue;
        const auto held = _hand.find(type);
        const int amount = held == _hand.end() ? 0 : held->second, needed = BlocksForADish - amount;
        const int there = std::min(needed, static_cast<int>(candidates.size()));
        float score = -0.5f * static_cast<float>(amount) + static_cast<float>((needed - there) * 3);
        for (int i = 0; i < there; ++i) {
            const int cost = candidates[static_cast<size_t>(i)].cost;
            score += static_cast<float>(freeSlots < cost ? cost + 1 : cost);
        }
        const int rounded = static_cast<int>(score * 100);
        if (rounded < bestScore) best.clear();
        if (rounded <= bestScore) best.push_back(type);
        bestScore = std::min(bestScore, rounded);
    }
    if (best.empty()) return {};

    const std::vector<Candidate>& candidates = costs.at(Core::Random(best));
    const auto cheapest = std::ranges::count(candidates, candidates.front().cost, &Candidate::cost);
    const Candidate& chosen = candidates[static_cast<size_t>(UnseededRandom().Next(0, static_cast<int>(cheapest)))];
    const auto next = std::ranges::find_if(chosen.path, [&](GridPoint cell) { return model.HasBlock(cell); });
    if (next == chosen.path.end()) return {};
    AddBlock(model.BlockAt(*next));
    return *next;
}

Task<> BotPlayerNoVisual::Run() {
    constexpr int MostRefusals = 100;
    constexpr double LongestTurn = 0.2;
    double pause = Current<Clock>().Stopwatch();
    for (int refusals = 0; _board.IsActive();) {
        if (_token.IsCanceled()) _board.SetActive(false);
        _token.ThrowIfCanceled();
        refusals = _board.TryCollectBlock(_picker.SelectNextBlock()) ? 0 : refusals + 1;
        if (refusals > MostRefusals) {
            _board.TriggerDeadEnd();
            co_return;
        }
        if (Current<Clock>().Stopwatch() - pause < LongestTurn) continue;
        co_await NextFrame(_token);
        pause = Current<Clock>().Stopwatch();
    }
}

void BotPlayer::Initialize(BoardController& board, const BotSettings& settings) {
    _board = board.weak_from_this();
    _picker = std::make_unique<BotBlockPicker>(board, settings);
    _turnPeriod = _turnTime = settings.TurnPeriod;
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
    board->TryCollectBlock(_picker->SelectNextBlock());
}

bool SimulateGame(const BoardConfig& config, const BotSettings& settings) {
    const auto board = std::make_shared<BoardController>(config, 0);
    const auto bot = std::make_shared<BotPlayerNoVisual>(*board, settings);
    bool isWon = false, isOver = false;
    const Handle end = board->OnGameFinished.Listen([&](int, bool won) {
        isWon = won;
        isOver = true;
    });
    board->SetPlayer(bot);
    board->SetActive(true);
    while (!isOver) Current<Loop>().Step(0);
    return isWon;
}

}  // namespace Game
