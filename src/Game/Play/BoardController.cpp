#include "Game/Play/BoardController.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

#include "Game/Play/Tricks.h"

namespace Game {

DESCRIBE(BoardController) { is.MadeFrom<BoardConfig, int>(); }

BoardController::BoardController(const BoardConfig& config, int index)
    : Index(index), _actions(std::make_shared<BoardActions>(config)), _player(std::make_shared<LocalPlayer>(*this)) {
    Log::Info(fmt::format("[BoardController] {} Seed: {}", config.Dump(), Model().Seed()));
}

void BoardController::SetActive(bool isActive) {
    _isActive = isActive;
    if (isActive && _player) _player->Start();
}

Handle BoardController::IncreaseProcessCounter() {
    ++_actionsInProgress;
    return Handle([this, alive = shared_from_this()] { --_actionsInProgress; });
}

Handle BoardController::IncreaseInputLock() {
    ++_inputLocks;
    return Handle([this, alive = shared_from_this()] { --_inputLocks; });
}

void BoardController::SetPlayer(std::shared_ptr<IPlayer> player) {
    if (_player) _player->Release();
    _player = std::move(player);
}

void BoardController::Release() {
    SetPlayer(nullptr);
    OnGameFinished = {};
    ClearHistory();
}

// ---- Moves ---------------------------------------------------------------------------------------------------------

bool BoardController::TryCollectBlock(GridPoint cell) {
    if (!_isActive || InputLocked() || !Model().Contains(cell)) return false;
    const BlockViewLink block = View() ? View()->BlockAt(cell) : nullptr;
    if (Model().IsLocked(cell)) {
        if (block) block->Tap().Forget();
        return false;
    }
    if (!Model().HasBlock(cell)) return false;
    if (View() && !block) throw std::logic_error("[BoardController] BlockView is not set");
    SaveBoardState();
    Collect(cell).Forget();
    return true;
}

Task<> BoardController::Collect(GridPoint cell) {
    {
        const Handle process = IncreaseProcessCounter();
        Model().PreserveLockedMap();
        const bool isTaken = co_await _actions->TryRemoveBlock(cell, [this] { return IncreaseInputLock(); });
        Model().ResetInteractionMap();
        OnBlockCollected(isTaken);
    }
    co_await CheckEndGame();
}

void BoardController::PopBlockFromAdditionalHand(BlockViewLink block) {
    if (!View()) throw std::logic_error("[BoardController] View is not set");
    if (!_isActive || InputLocked() || !block || !Model().Hand.HasFreeSlots()) return;
    SaveBoardState();
    Model().Hand.PopFromAdditionalBlocks(block->Type());
    PopFromShelf(block).Forget();
}

Task<> BoardController::PopFromShelf(BlockViewLink block) {
    {
        const Handle process = IncreaseProcessCounter();
        co_await View()->Hand().PopFromAdditionalHand(block);
        co_await _actions->TryMergeBlocks(false);
    }
    co_await CheckEndGame();
}

bool BoardController::ApplyTrick(std::shared_ptr<ITrick> trick) {
    if (!_isActive || !trick) return false;
    RunTrick(std::move(trick)).Forget();
    return true;
}

Task<> BoardController::RunTrick(std::shared_ptr<ITrick> trick) {
    {
        const Handle process = IncreaseProcessCounter();
        const Handle lock = IncreaseInputLock();
        Model().PreserveLockedMap();
        Model().ResetInteractionMap();
        co_await trick->Do();
        co_await _actions->UpdateBoard();
        co_await _actions->TryMergeBlocks(false);
        if (trick->ResetBoardHistory()) ClearHistory();
    }
    co_await CheckEndGame();
}

// ---- The end -------------------------------------------------------------------------------------------------------

Task<> BoardController::CheckEndGame() {
    if (!_isActive) co_return;
    if (IsServed(Model())) co_return co_await End(true);
    if (Model().Hand.HasFreeSlots()) co_return;
    {
        const Handle lock = IncreaseInputLock();  // a dish that is still on its way may make room
        co_await WaitUntil([this] { return IsStabilized(); });
    }
    if (!_isActive || Model().Hand.HasFreeSlots()) co_return;
    Model().IsActive = false;
    co_await End(false);
}

Task<> BoardController::End(bool isWon) {
    _isActive = false;
    co_await WaitUntil([this] { return IsStabilized(); });
    OnGameFinished(Index, isWon);
}

void BoardController::TriggerDeadEnd() {
    _isActive = false;
    Model().IsActive = false;
    OnGameFinished(Index, false);
}

Task<> BoardController::ContinueGame() {
    Model().IsActive = true;
    const auto isEnough = [](const ColourCounts::Entry& entry) { return entry.count >= BlocksForADish; };
    for (bool hasMerged = true; hasMerged && Model().Hand.FindBlock(isEnough) != BlockType::None;) {
        co_await WaitUntil([this] { return IsStabilized(); });
        const Handle process = IncreaseProcessCounter();
        hasMerged = co_await _actions->TryMergeBlocks(true);
    }
    co_await FreeSpaceOnHand();
    SetActive(true);
    co_await CheckEndGame();
}

Task<> BoardController::FreeSpaceOnHand() {
    constexpr int PlacesToFree = 3;
    const Handle process = IncreaseProcessCounter();
    if (!View()) throw std::logic_error("[BoardController] View is not set");
    View()->PlayFreeSpaceOnHand();
    const int count = std::max(PlacesToFree - Model().Hand.FreeSlots(), 0);
    for (const BlockViewLink& block : View()->Hand().BlockViews() | std::views::take(count)) {
        if (!block || !View()) continue;
        Model().Hand.PushToAdditionalBlocks(block->Type());
        co_await View()->Hand().PushMoveToAdditionalBlocks(block);
        ClearHistory();
    }
}

// ---- Undo ----------------------------------------------------------------------------------------------------------

void BoardController::SaveBoardState() {
    if (View()) _history.push_back(std::make_shared<const BoardModel>(Model()));
}

std::shared_ptr<const BoardModel> BoardController::GetLastBoardState() {
    auto last = _history.back();
    _history.pop_back();
    return last;
}

void LocalPlayer::OnBlockClicked(IBlockView& block) {
    if (!_isActive) return;
    if (block.IsOnAdditionalHand())
        _board.PopBlockFromAdditionalHand(&block);
    else if (!block.IsOnHand())
        _board.TryCollectBlock(block.Position());
}

}  // namespace Game
