#pragma once

#include <memory>
#include <vector>

#include "Core/Flow/GameState/GameState.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/Levels/LevelTracker.h"
#include "Game/Levels/Levels.h"
#include "Game/Play/BoardController.h"

namespace Game {

class BoardEvent final : public Event {
public:
    static constexpr std::string_view BOARD_STARTED = "BoardEvent.BOARD_STARTED";      ///< the camera has arrived
    static constexpr std::string_view BOARD_COMPLETED = "BoardEvent.BOARD_COMPLETED";  ///< won or lost
    /// The last board was won, or any board was lost.
    static constexpr std::string_view GAME_COMPLETED = "BoardEvent.GAME_COMPLETED";
    static constexpr std::string_view BLOCK_COLLECTED = "BoardEvent.BLOCK_COLLECTED";
    /// Three blocks in the hand have become a dish.
    static constexpr std::string_view BLOCK_MERGED = "BoardEvent.BLOCK_MERGED";
    BoardEvent(std::string_view type, int boardIndex, bool success)
        : Event(type), BoardIndex(boardIndex), Success(success) {}
    const int BoardIndex;
    const bool Success;
};

class BoardsManager;

/// Handles a won level: grants its reward and leaves it.
class IWinFlow {
public:
    virtual ~IWinFlow() = default;

    /// Grants everything that the player has won, without showing it.
    virtual void Count() = 0;
    virtual Task<> Do() = 0;
};

/// Handles a full hand: the player can continue for a price, try again, or go home.
class ILoseFlow {
public:
    virtual ~ILoseFlow() = default;
    virtual Task<> Do(BoardsManager& boards) = 0;
};

/// Shows the boards of a level side by side.
class IBoardsView {
public:
    virtual ~IBoardsView() = default;

    /// Creates a view of the board. The view registers itself with the controller.
    virtual Task<> AddBoard(BoardController& board, const BoardConfig& config, LevelType level) = 0;
    virtual void InitializeCameraSize() = 0;
    virtual Task<> SwitchTo(int board, bool animate) = 0;
};

/// Plays the boards of a level one after another, and starts the win or lose flow at the end.
class BoardsManager final : public Object {
    DESCRIBED(BoardsManager)
public:
    /// Creates the boards and activates the first one.
    Task<> Initialize(LevelConfig level);

    /// Shows the first board and reports the start of the level.
    Task<> Start();

    /// Ignores everything that still happens on the boards.
    void Release() { _listeners.clear(); }

    const LevelConfig& Level() const { return _level; }
    const std::vector<std::shared_ptr<BoardController>>& BoardControllers() const { return _boards; }
    BoardController& CurrentBoard() const { return *_boards.at(_current); }
    BoardModel& GetBoardModel(int board) const { return _boards.at(static_cast<size_t>(board))->Model(); }

    int LoseCount = 0;  ///< in this level

private:
    Task<> OnBoardDecided(int board, bool isWon);
    void OnBoardFinished(int board, bool isWon);
    bool IsLast(int board) const { return board + 1 == std::ssize(_boards); }
    void CountWin();
    void Listen(BoardController& board);
    void Dispatch(std::string_view type, int board, bool success) {
        _dispatcher->Dispatch(BoardEvent(type, board, success));
    }
    Task<> SwitchBoard();
    void LogBoardStart() const;
    void TrackStart();

    EventDispatcher* _dispatcher = nullptr;
    LevelsManager* _levels = nullptr;
    IWinFlow* _winFlow = nullptr;
    ILoseFlow* _loseFlow = nullptr;
    IBoardsView* _view = nullptr;
    LevelTracker* _tracker = nullptr;

    LevelConfig _level;
    std::vector<std::shared_ptr<BoardController>> _boards;
    std::vector<Handle> _listeners;
    size_t _current = 0;
    bool _isWinCounted = false;
};

}  // namespace Game
