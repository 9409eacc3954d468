#pragma once

#include <map>

#include "Core/Player/Rewards/RewardManager.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Game/Home/Locations.h"
#include "Game/Items/GameItems.h"
#include "Game/Levels/Levels.h"

namespace Game {

class LocationEvent final : public Event {
public:
    static constexpr std::string_view LOCATION_PROGRESS_CHANGED = "LocationEvent.LOCATION_PROGRESS_CHANGED";
    static constexpr std::string_view LOCATION_COMPLETED = "LocationEvent.LOCATION_COMPLETED";
    static constexpr std::string_view UPDATED = "LocationEvent.UPDATED";  ///< its scene looks anew at what is built
    explicit LocationEvent(std::string_view type) : Event(type) {}
};

/// What building a place costs in blocks, and how far it has come. Each of its levels is worth the blocks it had.
struct LocationUpgradeInfo {
    LocationUpgradeInfo(Game::LocationConfig location, std::vector<int> blocksPerLevel, int completedLevels,
                        int levelsForUpgrade);

    Game::LocationConfig LocationConfig;
    std::vector<int> BlocksPerLevel;
    std::vector<int> BlocksPerStep;
    int CompletedLevels;          ///< those whose building has been seen
    int LevelsForUpgrade;         ///< and those that come now
    int StepCompletedLevels = 0;  ///< of the seen ones, those in the step that is being built
    int BlocksForSpend = 0;

    int GetStepIndex(int proceededLevels) const;
    int GetLocationSpentBlocks() const;
    int GetStepSpentBlocks() const;
    int GetTotalBlocks() const;
};

/// Turns won levels into the growth of the street. A won level counts at once and is saved as built; that the player
/// has still to see it being built is known in this run only.
class LocationsManager final : public Object {
    DESCRIBED(LocationsManager)
public:
    struct StepInfo {
        int TotalCost = 0;
        int SpentAmount = 0;
    };

    const LocationConfig& CurrentLocationConfig() const;
    Game::LocationsRecord& LocationsRecord() const { return _profile->Get<Game::LocationsRecord>(); }
    LocationRecord& CurrentLocationRecord() const { return LocationsRecord().GetCurrentLocationRecord(); }

    bool IsCurrentLocationCompleted() const { return CurrentLocationRecord().State() == LocationState::Completed; }
    bool IsCurrentLocationLastOne() const;
    bool HasLocationForUpgrade() const { return !IsCurrentLocationLastOne() || !IsCurrentLocationCompleted(); }
    bool IsCurrentLocationReadyToComplete() const;  ///< all its levels are won
    LocationState GetLocationState(const LocationConfig& location) const;
    int OpeningLevel(const LocationConfig& closed) const;  ///< at which the player will have built all before it

    /// What the player has seen being built, of the levels and of the step they have led to.
    int CurrentLocationCompletedLevelsAmount() const;
    int CurrentLocationStepIndex() const;
    StepInfo GetCurrentStepInfo() const;  ///< in blocks

    bool HasRewards() const;  ///< of completed places, which he has not had yet
    int NotProcessedLevels() const { return _unprocessedLevels; }
    LocationUpgradeInfo GetLocationUpgradeInfo() const;

    void AddProgress(int levelsAmount);

    /// Somebody shows them being built, or nobody will. Those beyond the current place stay for the next one.
    void ClearNotProcessedLevels();

    /// Opens the next place, and stores the reward of this one until `ShowRewards`.
    void CompleteLocation(bool withReward = true);

    /// Gives the rewards of completed places that the player has not had yet, each in a window of its own. Who called
    /// gets them to show how they come to their counters.
    Task<Packs> ShowRewards();

private:
    void OnLevelWin() { AddProgress(1); }
    void OnProfileLoaded();
    int BlocksOf(int level) const;

    LocationsConfig* _config = nullptr;
    ProfileManager* _profile = nullptr;
    ItemManager* _items = nullptr;
    GameItemConfig* _itemConfig = nullptr;
    RewardManager* _rewards = nullptr;
    WindowManager* _windows = nullptr;
    LevelsManager* _levels = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    std::vector<ILocationTracker*> _trackers;
    int _unprocessedLevels = 0;
    mutable std::map<int, int> _blocksOfLevels;  // as far as they were asked for
};

}  // namespace Game
