/*
 * Performs moves and tricks on a board model and reports what follows from them. A move first
 * passes the checks, then changes the model at once, starts its animations and raises its signals,
 * and last tests for the end. A counter of running animations links the two sides: tricks and the
 * final signal wait until it is zero, ordinary moves do not.
 */
#include "Game/Play/BoardController.h"

#include "Core/Basics/Collections/Collections.h"
#include "Core/Sound/IAudioManager.h"
#include "Engine/Loop/Loop.h"
#include "Game/Play/Tricks.h"

namespace Game {

DESCRIBE(BoardController) { is.MadeFrom<BoardConfig, int>(); }

BoardController::BoardController(const BoardConfig& config, int index)
    : Index(index), _model(config), _player(std::make_shared<LocalPlayer>(*this)) {
    Log::Info("[BoardController] {} Seed: {}", config.Dump(), _model.Seed());
}

void BoardController::SetActive(bool isActive) {
    _isActive = isActive;
    // Runs on each activation, so a player is started again after ContinueGame.
    if (isActive && _player) _player->Start();
}

void BoardController::SetPlayer(std::shared_ptr<IPlayer> player) {
    // The old player is released before it is replaced. The new one is not started here; that is
    // up to SetActive or the caller.
    if (_player) _player->Release();
    _player = std::move(player);
}

void BoardController::Release() {
    SetPlayer(nullptr);
    OnGameDecided = {};
    OnGameFinished = {};
    _history.clear();
}

// ---- Moves ---------------------------------------------------------------------------------------------------------

Task<> BoardController::Play(const std::function<Dishes(BoardChanges*)>& move) {
    // Not a coroutine on purpose: the move runs before this returns, so lambdas may capture the
    // caller's locals by reference.
    BoardChanges changes;
    const Dishes dishes = move(_view ? &changes : nullptr);
    const Task<> animations = _view ? Follow(_view->Show(std::move(changes))) : Done();
    for (const BlockType dish : dishes) OnBlockMerged(dish);
    return animations;
}

Task<> BoardController::Follow(Task<> animation) {
    // A counter, not a flag, because animations of quick moves overlap. Finally lowers it even if
    // the animation throws.
    ++_runningAnimations;
    const Finally isOver([this] { --_runningAnimations; });
    co_await animation;
}

bool BoardController::TryCollectBlock(GridPoint cell) {
    if (!_isActive || !_model.Contains(cell) || !_model.HasBlock(cell)) return false;
    if (_model.IsLocked(cell)) {
        if (_view) _view->Refuse(cell);
        return false;
    }
    // Must come before the move, as undo needs the state without it. Refused taps return earlier
    // and leave no entry.
    SaveBoardState();
    Play([&](BoardChanges* changes) { return CollectBlocks(_model, cell, changes); }).Forget();
    // Raised after Play, so listeners hear of a merge before the collection that caused it.
    OnBlockCollected();
    CheckEndGame();
    return true;
}

bool BoardController::PopBlockFromAdditionalHand(int slot) {
    if (!_isActive || !_model.Hand.HasFreeSlots()) return false;
    SaveBoardState();
    Play([&](BoardChanges* changes) { return PopFromShelf(_model, slot, changes); }).Forget();
    CheckEndGame();
    return true;
}

bool BoardController::ApplyTrick(std::shared_ptr<ITrick> trick) {
    // Unlike moves, a trick also needs all animations to have ended.
    if (!_isActive || !IsStabilized() || !trick || !trick->CanApply()) return false;
    const Task<> button = Follow(trick->ShowOnButton());
    _trick = WhenAll(button, Play([&](BoardChanges* changes) { return trick->Do(changes); }));
    if (trick->ResetBoardHistory()) _history.clear();
    CheckEndGame();
    return true;
}

// ---- The end -------------------------------------------------------------------------------------------------------

void BoardController::CheckEndGame() {
    if (!_isActive) return;
    // Winning is tested first, so a served board counts as won even with a full hand.
    const bool isWon = IsServed(_model);
    if (isWon || !_model.Hand.HasFreeSlots()) End(isWon).Forget();
}

Task<> BoardController::End(bool isWon) {
    // Blocks further moves and makes CheckEndGame return early, so the result is decided once.
    _isActive = false;
    OnGameDecided(Index, isWon);
    co_await WaitUntil([this] { return IsStabilized(); });
    OnGameFinished(Index, isWon);
}

void BoardController::TriggerDeadEnd() {
    _isActive = false;
    OnGameFinished(Index, false);
}

Task<> BoardController::ContinueGame() {
    // Undo cannot go back behind the continuation.
    _history.clear();
    PlayAudio("audio/hand-free");
    Play([this](BoardChanges* changes) { return FreeSpaceOnHand(_model, changes); }).Forget();
    // Must precede CheckEndGame, which ignores inactive boards.
    SetActive(true);
    CheckEndGame();
    co_await WaitUntil([this] { return IsStabilized(); });
}

// ---- Undo ----------------------------------------------------------------------------------------------------------

/// Adds the model to the history. Boards without a view need none, since their moves are never undone.
void BoardController::SaveBoardState() {
    if (_view) _history.push_back(std::make_shared<const BoardModel>(_model));
}

std::shared_ptr<const BoardModel> BoardController::GetLastBoardState() { return Core::Pop(_history); }

}  // namespace Game
