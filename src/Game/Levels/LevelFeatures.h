#pragma once

#include "Core/Player/Items/Pack.h"
#include "Game/Game.h"

namespace Game {

// Interfaces through which features take part in levels. Services that implement them are found automatically.

// A won level is reported in this order:
// - `LevelsManagerEvent::LEVEL_UP`: for features that count the player's levels.
// - `ILevelFollower::OnLevelWon`: for features in which the player earns something by it.
// - `LevelEvent::WIN`: for everything else that depends on the end of an attempt. The other ends are `LOSE` and `EXIT`.
// - `BoardEvent::GAME_COMPLETED`: for tutorials, when the last guest has left. It is raised for a lost level, too.

/// A feature that follows the player's levels and can add its own reward to them: the battle pass, a league, a duel.
class ILevelFollower {
public:
    virtual ~ILevelFollower() = default;
    virtual void OnLevelWon(int) {}
    virtual void OnLevelGivenUp(int) {}
    virtual Packs GetRewardForLevel(int) const { return {}; }
    virtual bool IsRace() const { return false; }  ///< whether a competition is running; levels then have other music
};

/// Something that happens between the end of a level and the next state, such as an advert.
class ILevelEndStep {
public:
    virtual ~ILevelEndStep() = default;
    virtual Task<> AfterLevel(bool isWon) = 0;
};

/// Help for players who have run out of space, shown below the window that opens then.
class ILossHelp {
public:
    virtual ~ILossHelp() = default;
    virtual Handle Offer() = 0;  ///< shown until the handle is released; an empty handle if there is none
};

/// The tutorial of the first levels. `Complete` is called when a tester wins a level by a cheat.
class IBasicsTutorial {
public:
    virtual ~IBasicsTutorial() = default;
    virtual bool IsCompleted() const = 0;
    virtual void Complete() = 0;
};

/// The home screen with the street. Without this service, one level leads to the next.
class IHomeScreen {
public:
    virtual ~IHomeScreen() = default;
    virtual bool IsOpen() const = 0;  ///< false until a new player has learnt the basics
    virtual bool IsCurrent() const = 0;
    virtual void Enter(Packs rewards = {}) = 0;  ///< starts to change to it; the rewards are presented there
};

/// A place that the player can visit from home, such as the bank. `HomeCounter` has a button for each.
class IHomePlace {
public:
    virtual ~IHomePlace() = default;
    virtual std::string ButtonName() const = 0;
    virtual bool IsCurrent() const = 0;
    virtual bool IsOpen() const { return true; }  ///< if false, `Enter` only shows the reason
    virtual void Enter() = 0;
    virtual void EnterByShortcut() { Enter(); }  ///< by a tap on an item's counter, to get more of that item
    virtual void Leave() = 0;
};

}  // namespace Game
