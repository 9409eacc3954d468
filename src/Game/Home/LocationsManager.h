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
    static constexpr std::string_view UPDATED = "LocationEvent.UPDATED";  ///< views must show the current progress
    explicit LocationEvent(std::string_view type) : Event(type) {}
};

/// The cost of a location in blocks, and its progress. Each won level is worth the number of its blocks.
struct LocationUpgradeInfo {
    LocationUpgradeInfo(Game::LocationConfig location, std::vector<int> blocksPerLevel, int completedLevels,
                        int levelsForUpgrade);

    Game::LocationConfig LocationConfig;
    std::vector<int> BlocksPerLevel;
    std::vector<int> BlocksPerStep;
    int CompletedLevels;          ///< levels whose construction the player has seen
    int LevelsForUpgrade;         ///< levels whose construction is shown next
    int StepCompletedLevels = 0;  ///< part of `CompletedLevels` that belongs to the current step
    int BlocksForSpend = 0;

    int GetStepIndex(int proceededLevels) const;
    int GetLocationSpentBlocks() const;
    int GetStepSpentBlocks() const;
    int GetTotalBlocks() const;
};

/// Turns won levels into progress on the street. A won level counts at once, and is saved as built. The number of
/// levels whose construction the player has yet to see is not saved.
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
    bool IsCurrentLocationReadyToComplete() const;  ///< whether all its levels are won
    LocationState GetLocationState(const LocationConfig& location) const;
    int OpeningLevel(const LocationConfig& closed) const;  ///< level at which all locations before it will be finished

    /// The levels whose construction the player has seen, and the step that these have reached.
    int CurrentLocationCompletedLevelsAmount() const;
    int CurrentLocationStepIndex() const;
    StepInfo GetCurrentStepInfo() const;  ///< in blocks

    bool HasRewards() const;  ///< whether rewards of finished locations are still to be given
    int NotProcessedLevels() const { return _unprocessedLevels; }
    LocationUpgradeInfo GetLocationUpgradeInfo() const;

    void AddProgress(int levelsAmount);

    /// Marks the levels as processed. Called before their construction is shown, or if it is skipped. Levels beyond the
    /// current location are kept for the next one.
    void ClearNotProcessedLevels();

    /// Finishes the current location, opens the next one, and stores the reward until `ShowRewards`.
    void CompleteLocation(bool withReward = true);

    /// Gives the stored rewards of finished locations, each in a window of its own. Returns them, so that the caller
    /// can animate them to their counters.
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
    mutable std::map<int, int> _blocksOfLevels;  // cache of `BlocksOf`
};

}  // namespace Game
