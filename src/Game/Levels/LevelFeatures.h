#pragma once

#include "Core/Player/Items/Pack.h"
#include "Game/Game.h"

namespace Game {

// What features bring to the levels. A service that implements one of these takes part; level play finds it by itself.

// Who hears of a won level, in this order:
// - `LevelsManagerEvent::LEVEL_UP`: who counts how far the player has come.
// - `ILevelFollower::OnLevelWon`: features for which he has earned something by it.
// - `LevelEvent::WIN`: everybody else whom the end of an attempt concerns; `LOSE` and `EXIT` are the others.
// - `BoardEvent::GAME_COMPLETED`: lessons on the board, when the last guest has gone. It comes for a lost level too.

/// Follows the player's levels, and has a prize of its own in them: a battle pass, a league, a duel.
class ILevelFollower {
public:
    virtual ~ILevelFollower() = default;
    virtual void OnLevelWon(int) {}
    virtual void OnLevelGivenUp(int) {}
    virtual Packs GetRewardForLevel(int) const { return {}; }
    virtual bool IsRace() const { return false; }  ///< against somebody or the clock, now; levels sound like it
};

/// Has its turn between the end of a level and the way on: an advert.
class ILevelEndStep {
public:
    virtual ~ILevelEndStep() = default;
    virtual Task<> AfterLevel(bool isWon) = 0;
};

/// Help for who has lost, shown in the window that says so.
class ILossHelp {
public:
    virtual ~ILossHelp() = default;
    virtual Handle Offer() = 0;  ///< it needs room there while the handle lives; an empty one needs none
};

/// Teaches the first levels. It ends when a tester ends its level.
class IBasicsTutorial {
public:
    virtual ~IBasicsTutorial() = default;
    virtual bool IsCompleted() const = 0;
    virtual void Complete() = 0;
};

/// The street between the levels. Without it, one level leads to the next.
class IHomeScreen {
public:
    virtual ~IHomeScreen() = default;
    virtual bool IsOpen() const = 0;             ///< a new player learns the basics first
    virtual bool IsHere() const = 0;             ///< the player is there
    virtual void Enter(Packs rewards = {}) = 0;  ///< begins to leave the level
};

/// Where the player can go from home. Every service that is one has its button on the counter below.
class IHomePlace {
public:
    virtual ~IHomePlace() = default;
    virtual std::string PlaceName() const = 0;    ///< that of its button
    virtual bool IsHere() const = 0;              ///< the player is there
    virtual bool IsOpen() const { return true; }  ///< a closed one says why when he enters
    virtual void Enter() = 0;
    virtual void EnterByWay() { Enter(); }  ///< from a thing that leads there: he wants more of it
    virtual void Leave() = 0;
};

}  // namespace Game
