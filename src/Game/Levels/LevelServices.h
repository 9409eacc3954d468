#pragma once

#include <string>

#include "Game/Levels/Levels.h"
#include "Game/Play/Tricks.h"

namespace Game {

class BoardsManager;

// What the play of a level asks of others. The container has them; trackers, tutorial and pictures may be missing.

/// What follows a won level: its reward, and the way on.
class IWinFlow {
public:
    virtual ~IWinFlow() = default;
    virtual Task<> Do() = 0;
};

/// What follows a full hand: going on for a price, another try, or the way home.
class ILoseFlow {
public:
    virtual ~ILoseFlow() = default;
    virtual Task<> Do(BoardsManager& boards, CancelToken token) = 0;
};

/// Counts what happens in a level.
class ILevelTracker {
public:
    virtual ~ILevelTracker() = default;
    virtual std::string GameId() const = 0;  ///< empty while no level is counted
    virtual int LevelAttempts() const = 0;
    virtual void TrackInitStart(BoardsManager& boards, const LevelConfig& level) = 0;
    virtual void TrackFrameChange(int board) = 0;
    virtual void AddTrickUse(TrickType trick) = 0;
};

class ILoseScreenTracker {
public:
    virtual ~ILoseScreenTracker() = default;
    virtual void Initialize(std::string gameId, int level, int board) = 0;
};

/// The basics tutorial ends when a tester ends its level.
class IBasicsTutorial {
public:
    virtual ~IBasicsTutorial() = default;
    virtual bool IsActive() const = 0;
    virtual void Complete() = 0;
};

/// The tricks that the player owns, and what a new one costs him.
class ITrickStock {
public:
    virtual ~ITrickStock() = default;
    virtual int Count(TrickType trick) const = 0;
    virtual bool CanPay(TrickType trick) const = 0;
    virtual void Add(TrickType trick, int amount, std::string source, std::string gameId) = 0;  ///< or take away
    virtual void Pay(TrickType trick, std::string source, std::string gameId) = 0;
    virtual void ShowBank(std::string source) = 0;
    virtual void PlayUseSound(TrickType trick) = 0;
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

}  // namespace Game
