#pragma once

#include <string>

#include "Core/Player/Items/Pack.h"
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
    virtual Task<> Do(BoardsManager& boards) = 0;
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
    virtual void TrackWin() = 0;
    virtual void TrackOutOfSpace() = 0;
    virtual void TrackStartFromLose() = 0;  ///< lost, and tried again at once
    virtual void TrackLevelLose() = 0;      ///< lost, and gone home
};

class ILoseScreenTracker {
public:
    virtual ~ILoseScreenTracker() = default;
    virtual void Initialize(std::string gameId, int level, int board) = 0;
    virtual void Track(std::string event, int price = 0) = 0;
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

// ---- What goes on around the levels. Each takes part as soon as it is there. ---------------------------------------

/// Counts levels and has a prize of its own in them: a battle pass, a league, a duel.
class ILevelEvent {
public:
    virtual ~ILevelEvent() = default;
    virtual void OnLevelWon(int level) = 0;
    virtual void OnLevelGivenUp(int level) = 0;
    virtual Packs GetRewardForLevel(int level) const = 0;
};

/// The street between the levels. Without it, one level leads to the next.
class IHomeScreen {
public:
    virtual ~IHomeScreen() = default;
    virtual void Enter(Packs rewards) = 0;  ///< begins to leave the level
};

/// A place in the game where an advert may play.
class IAdvertPlacement {
public:
    virtual ~IAdvertPlacement() = default;
    virtual bool IsReady() const = 0;
    virtual void Display() = 0;      ///< the player has been offered it
    virtual Task<bool> Watch() = 0;  ///< ends with whether he has seen it whole
};
class IAdvertManager {
public:
    virtual ~IAdvertManager() = default;
    virtual IAdvertPlacement* FindPlacement(std::string_view id) const = 0;
};

/// Null while no advert can play there, or when there are none at all.
IAdvertPlacement* FindReadyAdvert(const IAdvertManager* adverts, std::string_view id);

/// An advert between two screens, if there is one.
Task<> TryPlayInterstitial(const IAdvertManager* adverts, std::string id);

/// Sells coins.
class IBankManager {
public:
    virtual ~IBankManager() = default;
    virtual Task<> Show(std::string source) = 0;  ///< ends when the player has closed it
};

/// Help for who has lost a hard level. It shows itself in the window that says so.
class IHardLevelOffer {
public:
    virtual ~IHardLevelOffer() = default;
    virtual bool TryProduce() = 0;
    virtual void Fulfill() = 0;  ///< its time is over
};

}  // namespace Game
