#include "Game/Play/Bot.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>

#include "Engine/Scene/SceneObject.h"

namespace Game {

DESCRIBE(BotPlayer) { is.A<Component>(); }

// ---- Choosing ------------------------------------------------------------------------------------------------------

/// Finds the colours of the tray whose next dish costs least, measured in hundredths of a block. Blocks that were not
/// found count as three at most. Returns false if a deeper search might change the result.
bool BotBlockPicker::FindBestColours() {
    constexpr int MaxUnseenCost = 3;
    std::array<bool, ColourCount> isOrdered{};
    if (const auto& tray = _board.Trays.ActiveTray()) {
        for (const PlateModel& plate : tray->Plates()) isOrdered[static_cast<size_t>(plate.Type)] |= plate.IsEmpty;
    }
    const int freeSlots = _board.Hand.Capacity - std::accumulate(_hand.begin(), _hand.end(), 0);
    const auto price = [freeSlots](int cost) { return cost + (freeSlots < cost); };  // 1 more if the hand lacks room
    const bool isSearchComplete = _digging.IsComplete();
    const int unseenCost = isSearchComplete ? MaxUnseenCost : std::min(MaxUnseenCost, price(_digging.Depth() + 1));
    int bestScore = std::numeric_limits<int>::max();
    bool isSure = true;
    _bestColours.clear();
    for (size_t colour = 0; colour < ColourCount; ++colour) {
        const std::vector<Digging::Block>& blocks = _digging.Found(static_cast<BlockType>(colour));
        if (!isOrdered[colour] || (isSearchComplete && blocks.empty())) continue;
        const int held = _hand[colour];
        const auto missing = static_cast<size_t>(BlocksForADish - held);
        int score = -50 * held;
        for (size_t i = 0; i < missing; ++i) score += 100 * (i < blocks.size() ? price(blocks[i].Cost) : unseenCost);
        if (score > bestScore) continue;
        if (score < bestScore) _bestColours.clear();
        // A score is certain if all missing blocks were found. Of several best colours, each must be certain.
        isSure = (isSure || score < bestScore) && (isSearchComplete || blocks.size() >= missing);
        bestScore = score;
        _bestColours.push_back(static_cast<BlockType>(colour));
    }
    return isSure;
}

GridPoint BotBlockPicker::SelectAnotherBlock() {
    while (!FindBestColours()) _digging.GoDeeper();
    if (_bestColours.empty()) return {};
    const std::vector<Digging::Block>& blocks = _digging.Found(Core::Random(_bestColours, _chance));
    const auto cheapest = std::ranges::equal_range(blocks, blocks.front().Cost, {}, &Digging::Block::Cost);
    const GridPoint chosen = _digging.FirstBlockOnPathTo(Core::Random(cheapest, _chance));
    int& held = _hand[static_cast<size_t>(_board.BlockAt(chosen))];
    held = (held + 1) % BlocksForADish;
    return chosen;
}

// ---- Players -------------------------------------------------------------------------------------------------------

bool BotPlayerNoVisual::Play(BoardModel board) {
    constexpr int MaxRefusals = 100;
    BotBlockPicker picker(board, _settings, SeededRandom(_chance.Next()));
    for (int refusals = 0; refusals <= MaxRefusals;) {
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
    Log::Info("[BotPlayer] Results Win:{} {}", isWon, taps);
    _end.Release();
}

void BotPlayer::Release() {
    _isPlaying = false;
    Owner().Destroy();
}

/// Returns any free block, for when the picker has no valid choice: the blocks that it needs lie too deep, or another
/// player has moved before.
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
