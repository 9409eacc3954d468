#pragma once

#include <memory>
#include <vector>

#include "Core/Basics/Cheats/CheatList.h"
#include "Core/Flow/GameState/GameState.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/Levels/LevelTracker.h"
#include "Game/Levels/Levels.h"
#include "Game/Play/BoardController.h"

namespace Game {

class BoardEvent final : public Event {
public:
    static constexpr std::string_view BOARD_STARTED = "BoardEvent.BOARD_STARTED";      ///< the camera has reached it
    static constexpr std::string_view BOARD_COMPLETED = "BoardEvent.BOARD_COMPLETED";  ///< won or lost
    static constexpr std::string_view GAME_COMPLETED = "BoardEvent.GAME_COMPLETED";    ///< so is the level
    static constexpr std::string_view BLOCK_COLLECTED = "BoardEvent.BLOCK_COLLECTED";
    static constexpr std::string_view BLOCK_MERGED = "BoardEvent.BLOCK_MERGED";
    BoardEvent(std::string_view type, int boardIndex, bool success)
        : Event(type), BoardIndex(boardIndex), Success(success) {}
    const int BoardIndex;
    const bool Success;
};

class BoardsManager;

/// What follows a won level: its reward, and the way on.
class IWinFlow {
public:
    virtual ~IWinFlow() = default;

    /// What is won is the player's. Nothing of it is shown yet.
    virtual void Count() = 0;
    virtual Task<> Do() = 0;
};

/// What follows a full hand: going on for a price, another try, or the way home.
class ILoseFlow {
public:
    virtual ~ILoseFlow() = default;
    virtual Task<> Do(BoardsManager& boards) = 0;
};

/// The boards of a level as one sees them, side by side.
class IBoardsView {
public:
    virtual ~IBoardsView() = default;

    /// Makes the view of a board, which registers itself with it.
    virtual Task<> AddBoard(BoardController& board, const BoardConfig& config, LevelType level) = 0;
    virtual void InitializeCameraSize() = 0;
    virtual Task<> SwitchTo(int board, bool animate) = 0;
};

/// Plays one level: its boards one after another, and then what follows a victory or a loss.
class BoardsManager final : public Object, public ICheatProvider {
    DESCRIBED(BoardsManager)
public:
    /// Builds the boards, one after another. The first one is active at once.
    Task<> Initialize(LevelConfig level);

    /// Shows the first board, and the level counts as begun.
    Task<> Start();

    /// What still happens on the boards has no consequences any more.
    void Release() { _listeners.clear(); }

    const LevelConfig& Level() const { return _level; }
    const std::vector<std::shared_ptr<BoardController>>& BoardControllers() const { return _boards; }
    BoardController& CurrentBoard() const { return *_boards.at(_current); }
    BoardModel& GetBoardModel(int board) const { return _boards.at(static_cast<size_t>(board))->Model(); }

    int LoseCount = 0;  ///< in this level

    /// A bot takes over, or the human again.
    void SetPlayerType(PlayerType type);
    std::vector<CheatList> Cheats() override;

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
    IBasicsTutorial* _tutorial = nullptr;

    LevelConfig _level;
    std::vector<std::shared_ptr<BoardController>> _boards;
    std::vector<Handle> _listeners;
    size_t _current = 0;
    bool _isSeen = false;
    bool _isWon = false;
};

}  // namespace Game
