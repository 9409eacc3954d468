/*
 * Runs the boards of a level in sequence and passes their signals on as events. Initialize must
 * come before Start: it builds the controllers, subscribes to them and activates the first. A won
 * board leads to the next one, the last win to the win flow, and a loss on any board to the lose
 * flow. The list of listeners also serves as the sign that the level is still being played.
 */
#include "Game/Play/BoardsManager.h"

#include <fmt/format.h>

namespace Game {

DESCRIBE(BoardsManager) {
    is.Marked(Service{"level"});
    is.Injected<&BoardsManager::_dispatcher, &BoardsManager::_levels, &BoardsManager::_winFlow,
                &BoardsManager::_loseFlow>();
    is.Injected<&BoardsManager::_view>(Optional);
    is.Injected<&BoardsManager::_tracker>();
    is.On<&BoardsManager::Release>(GameStateEvent::START_CHANGE);
}

Task<> BoardsManager::Initialize(LevelConfig level) {
    // Drops the old subscriptions first, so boards of the previous level can no longer change the
    // state reset below.
    Release();
    _boards.clear();
    _current = 0;
    _isWinCounted = false;
    _level = std::move(level);
    Log::Info("[BoardsManager] Level start: {}", _level.Dump());
    if (_level.Boards.empty() || _level.Boards.size() > LevelConfig::MaxBoards)
        throw std::invalid_argument(fmt::format("Level {} can't have {} boards", _level.Index, _level.Boards.size()));
    for (const BoardConfig& config : _level.Boards) {
        // The size before insertion is the index, so indices match positions in both lists of
        // boards.
        const auto board = std::make_shared<BoardController>(config, static_cast<int>(_boards.size()));
        _boards.push_back(board);
        Listen(*board);
        if (_view) co_await _view->AddBoard(*board, config, _level.Type);
    }
    CurrentBoard().SetActive(true);
}

void BoardsManager::Listen(BoardController& board) {
    _listeners.push_back(
        board.OnGameDecided.Listen([this](int index, bool isWon) { OnBoardDecided(index, isWon).Forget(); }));
    _listeners.push_back(board.OnGameFinished.Listen([this](int index, bool isWon) { OnBoardFinished(index, isWon); }));
    // This signal carries no index, so the current board's is used.
    _listeners.push_back(
        board.OnBlockCollected.Listen([this] { Dispatch(BoardEvent::BLOCK_COLLECTED, CurrentBoard().Index, true); }));
    _listeners.push_back(board.OnBlockMerged.Listen(
        [this](BlockType) { Dispatch(BoardEvent::BLOCK_MERGED, CurrentBoard().Index, true); }));
}

Task<> BoardsManager::Start() {
    LoseCount = 0;
    LogBoardStart();
    TrackStart();
    if (_view) {
        _view->InitializeCameraSize();
        co_await _view->SwitchTo(CurrentBoard().Index, false);
    }
    Dispatch(BoardEvent::BOARD_STARTED, CurrentBoard().Index, false);
}

void BoardsManager::TrackStart() {
    // The growing size is the index of the board being added, which pairs each model with its
    // configuration. The aliasing pointer refers to the model but shares ownership of the whole
    // controller.
    std::vector<LevelTracker::Frame> frames;
    for (const auto& board : _boards)
        frames.push_back({_level.Boards[frames.size()].LevelID.value_or(""),
                          std::shared_ptr<const BoardModel>(board, &board->Model())});
    _tracker->TrackStart(_levels->CurrentLevel(), _level.Type, std::move(frames));
}

void BoardsManager::LogBoardStart() const {
    Log::Info("[BoardsManager] Board Start: {}", _level.Boards[_current].Dump());
}

/// Counts a won level before the last animations, so that players who leave during them keep it. This happens at the
/// end of the frame, when a trick that won the level has been paid for.
Task<> BoardsManager::OnBoardDecided(int board, bool isWon) {
    // With three boards, only a win on index 2 passes, as 2 + 1 equals the size.
    if (!isWon || !IsLast(board)) co_return;
    co_await EndOfFrame();
    CountWin();
}

void BoardsManager::CountWin() {
    // Both the decision and the finish call this; the exchange lets only the first call count. The
    // second is needed when a board finishes without a decision signal.
    if (std::exchange(_isWinCounted, true)) return;
    _levels->LevelCompleted();
    _winFlow->Count();
}

void BoardsManager::OnBoardFinished(int board, bool isWon) {
    if (!isWon) ++LoseCount;
    Dispatch(BoardEvent::BOARD_COMPLETED, board, isWon);
    // Must happen before _current moves on, or the next board would be deactivated instead.
    CurrentBoard().SetActive(false);
    if (isWon && !IsLast(board)) {
        _current = static_cast<size_t>(board) + 1;
        LogBoardStart();
        _tracker->TrackFrameChange(board + 1);
        return SwitchBoard().Forget();
    }
    Dispatch(BoardEvent::GAME_COMPLETED, board, isWon);
    if (isWon) {
        CountWin();
        // After a loss the listeners stay, so a continued board can still report its end.
        Release();
        return _winFlow->Do().Forget();
    }
    _loseFlow->Do(*this).Forget();
}

Task<> BoardsManager::SwitchBoard() {
    // This copy keeps the controller alive during the camera movement.
    const auto board = _boards[_current];
    if (_view) co_await _view->SwitchTo(board->Index, true);
    if (_listeners.empty()) co_return;  // the player has left the level meanwhile
    board->SetActive(true);
    Dispatch(BoardEvent::BOARD_STARTED, board->Index, false);
}

}  // namespace Game
