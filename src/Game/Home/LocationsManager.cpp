/*
 * Tracks how many levels have been won for the current location and how many of them the player
 * has yet to see built. `AddProgress` raises both the saved count and `_unprocessedLevels`; the
 * getters subtract the second from the first to describe what is visible now.
 * `ClearNotProcessedLevels` is called once the building has been shown, and `CompleteLocation`
 * then moves the street on and hands surplus levels to the next location. Rewards are stored at
 * that moment and given later by `ShowRewards`. Loading a profile repairs the choice of the
 * current location.
 */
#include "Game/Home/LocationsManager.h"

#include <algorithm>
#include <numeric>

#include "Core/Basics/Collections/Collections.h"
#include "Engine/Loop/TaskExtensions.h"
#include "Game/Home/LocationCompleteWindow.h"
#include "Game/Levels/LevelTracker.h"

namespace Game {

DESCRIBE(LocationsManager) {
    is.Marked(Service{});
    is.Injected<&LocationsManager::_config, &LocationsManager::_profile, &LocationsManager::_items,
                &LocationsManager::_itemConfig, &LocationsManager::_rewards, &LocationsManager::_windows,
                &LocationsManager::_levels, &LocationsManager::_dispatcher, &LocationsManager::_trackers>();
    is.On<&LocationsManager::OnLevelWin>(LevelEvent::WIN);
    is.On<&LocationsManager::OnProfileLoaded>(ProfileEventSignal::LOADED, 1);  // after `RewardManager`
}

// Adds the range from `first` up to but excluding `end`. Both must lie within the vector; they are
// not checked here.
static int Sum(const std::vector<int>& blocks, int first, int end) {
    return std::accumulate(blocks.begin() + first, blocks.begin() + end, 0);
}

// ---- Cost ----------------------------------------------------------------------------------------------------------

LocationUpgradeInfo::LocationUpgradeInfo(Game::LocationConfig location, std::vector<int> blocksPerLevel,
                                         int completedLevels, int levelsForUpgrade)
    : LocationConfig(std::move(location)), BlocksPerLevel(std::move(blocksPerLevel)) {
    const int total = static_cast<int>(BlocksPerLevel.size());
    // The order matters, since the next line limits the upgrade to what is left. With 7 levels in
    // total, 5 completed and 4 to be added, only 2 are used, and `BlocksForSpend` covers the
    // levels at index 5 and 6.
    CompletedLevels = std::clamp(completedLevels, 0, total);
    LevelsForUpgrade = std::clamp(levelsForUpgrade, 0, total - CompletedLevels);
    BlocksForSpend = Sum(BlocksPerLevel, CompletedLevels, CompletedLevels + LevelsForUpgrade);
    StepCompletedLevels = LocationConfig.GetStepCompletedLevelsAmount(CompletedLevels);
    int first = 0;
    for (const int levels : LocationConfig.StepsRequiredLevels) {
        // Steps take consecutive levels: sizes of 3 and 4 cover index 0 to 2 and 3 to 6.
        // `BlocksPerLevel` therefore needs an entry for every level of the location, which
        // `GetLocationUpgradeInfo` provides.
        BlocksPerStep.push_back(Sum(BlocksPerLevel, first, first + levels));
        first += levels;
    }
}

// Adds levels handled so far to the count at the start of the upgrade, so 0 gives the step where
// it begins.
int LocationUpgradeInfo::GetStepIndex(int proceededLevels) const {
    return LocationConfig.GetStepIndexByRelativeLevel(CompletedLevels + proceededLevels);
}

int LocationUpgradeInfo::GetLocationSpentBlocks() const { return Sum(BlocksPerLevel, 0, CompletedLevels); }

// The levels of the current step are the last ones before `CompletedLevels`. With steps of 3 and 4
// levels and 5 completed, these are the 2 levels at index 3 and 4.
int LocationUpgradeInfo::GetStepSpentBlocks() const {
    return Sum(BlocksPerLevel, CompletedLevels - StepCompletedLevels, CompletedLevels);
}

int LocationUpgradeInfo::GetTotalBlocks() const {
    return Sum(BlocksPerLevel, 0, static_cast<int>(BlocksPerLevel.size()));
}

// ---- Progress ------------------------------------------------------------------------------------------------------

const LocationConfig& LocationsManager::CurrentLocationConfig() const {
    return _config->GetLocation(LocationsRecord().CurrentLocationId());
}

bool LocationsManager::IsCurrentLocationLastOne() const {
    return LocationsRecord().CurrentLocationId() == _config->Locations.back().Id;
}

// More levels than needed may have been won, hence the comparison with "at least". A completed
// location is never ready again, which ends the loop in `OnProfileLoaded` at the last location.
bool LocationsManager::IsCurrentLocationReadyToComplete() const {
    return !IsCurrentLocationCompleted() &&
           CurrentLocationRecord().CompletedLevels() >= CurrentLocationConfig().TotalRequiredLevelsAmount();
}

LocationState LocationsManager::GetLocationState(const LocationConfig& location) const {
    return LocationsRecord().Get(location.Id).State();
}

// Starts at the first level of the current location and adds the totals of all locations before
// the closed one. At level 12 with 4 levels won here, the start is 8; if this location takes 7
// levels and the next one 9, the one after that opens at 24.
int LocationsManager::OpeningLevel(const LocationConfig& closed) const {
    int level = _levels->CurrentLevel() - CurrentLocationRecord().CompletedLevels();
    const int end = _config->GetLocationIndex(closed);
    for (int index = _config->GetLocationIndex(CurrentLocationConfig()); index < end; ++index)
        level += _config->Locations[index].TotalRequiredLevelsAmount();
    return level;
}

// Counts only levels whose construction has been shown. With 9 won, 3 of them unprocessed, the
// result is 6. The upper limit matters when the surplus is large: with 12 won, 3 unprocessed and a
// total of 7, the result is 7 and not 9.
int LocationsManager::CurrentLocationCompletedLevelsAmount() const {
    return std::clamp(CurrentLocationRecord().CompletedLevels() - _unprocessedLevels, 0,
                      CurrentLocationConfig().TotalRequiredLevelsAmount());
}

int LocationsManager::CurrentLocationStepIndex() const {
    return CurrentLocationConfig().GetStepIndexByRelativeLevel(CurrentLocationCompletedLevelsAmount());
}

LocationsManager::StepInfo LocationsManager::GetCurrentStepInfo() const {
    const LocationUpgradeInfo info = GetLocationUpgradeInfo();
    return {info.BlocksPerStep[info.GetStepIndex(0)], info.GetStepSpentBlocks()};
}

/// The levels of a location are those won while it was the current one. Its first level therefore follows from the
/// current level.
LocationUpgradeInfo LocationsManager::GetLocationUpgradeInfo() const {
    const LocationConfig& location = CurrentLocationConfig();
    // Levels count from 1. The won levels can exceed the current level, as `AddProgress` raises
    // them without changing the level, so the difference may fall below 1.
    const int first = std::max(_levels->CurrentLevel() - CurrentLocationRecord().CompletedLevels(), 1);
    std::vector<int> blocks;
    for (int level = first; level < first + location.TotalRequiredLevelsAmount(); ++level)
        blocks.push_back(BlocksOf(level));
    return {location, std::move(blocks), CurrentLocationCompletedLevelsAmount(), _unprocessedLevels};
}

/// Returns the number of blocks in a level. Without the cache, the boards of all levels of a location would be loaded
/// whenever the player comes home.
int LocationsManager::BlocksOf(int level) const {
    // A count found here is returned without asking `_levels` again, so it has to stay the same
    // while this object lives.
    auto entry = _blocksOfLevels.find(level);
    if (entry == _blocksOfLevels.end())
        entry = _blocksOfLevels.emplace(level, _levels->GetLevelConfig(level).BlocksCount()).first;
    return entry->second;
}

// ---- Building ------------------------------------------------------------------------------------------------------

/// Counts won levels as built. Supplies from earlier levels have been used for building and are removed, so that the
/// balance only shows those of the latest level.
void LocationsManager::AddProgress(int levelsAmount) {
    if (!HasLocationForUpgrade() || levelsAmount <= 0) return;
    const LocationConfig& location = CurrentLocationConfig();
    LocationRecord& record = CurrentLocationRecord();
    // Has to be read before the record changes, as the trackers receive both the old and the new
    // step. They are called even if both are equal.
    const int before = location.GetStepIndexByRelativeLevel(record.CompletedLevels());
    // Not limited to the total of the location. `CompleteLocation` needs the surplus for the next
    // one.
    record.SetCompletedLevels(record.CompletedLevels() + levelsAmount);
    _unprocessedLevels += levelsAmount;
    for (ILocationTracker* tracker : _trackers)
        tracker->TrackStatesChange(location, before, location.GetStepIndexByRelativeLevel(record.CompletedLevels()));
    if (const int64_t supplies = _items->Amount(_itemConfig->Soft); supplies > 0)
        _items->Apply({{ConsumablePack(_itemConfig->Soft, -supplies)}, "location_upgrade"});
    // Sent last, so that listeners find the levels and the balance already updated.
    _dispatcher->Dispatch(LocationEvent(LocationEvent::LOCATION_PROGRESS_CHANGED));
}

void LocationsManager::ClearNotProcessedLevels() {
    // Levels beyond the total belong to the next location and still have to be shown there. With a
    // total of 7, 9 won and 4 unprocessed, 2 remain; with 5 won, the surplus is negative and none
    // remain.
    const int surplus = CurrentLocationRecord().CompletedLevels() - CurrentLocationConfig().TotalRequiredLevelsAmount();
    _unprocessedLevels = std::clamp(surplus, 0, _unprocessedLevels);
}

/// The state and source of rewards for finished locations. They are saved together with the location, so that neither
/// is saved without the other. There is no game state of this name, so only `ShowRewards` gives them.
static constexpr const char* RewardSource = "location_complete";

void LocationsManager::CompleteLocation(bool withReward) {
    const LocationConfig& location = CurrentLocationConfig();
    LocationRecord& record = CurrentLocationRecord();
    // A second call must not store the reward again or replace the record of the next location.
    if (record.State() == LocationState::Completed) return;
    const int total = location.TotalRequiredLevelsAmount();
    const int surplus = std::max(record.CompletedLevels() - total, 0);
    record.SetState(LocationState::Completed);
    for (ILocationTracker* tracker : _trackers) tracker->TrackLocationComplete(location);
    // After the last location there is nowhere to move on to. It stays the current one, completed,
    // and keeps its surplus in its own record.
    if (const LocationConfig* next = _config->TryGetNextLocation(location.Id)) {
        record.SetCompletedLevels(std::min(record.CompletedLevels(), total));
        // With 9 levels won of 7, the finished location keeps 7 and the next one starts with 2.
        // `record` stays valid because another id is replaced.
        LocationsRecord().AddOrReplace(next->Id, surplus, LocationState::InProgress);
        LocationsRecord().SetCurrentLocationId(next->Id);
        for (ILocationTracker* tracker : _trackers) tracker->TrackLocationUnlock(*next);
    }
    // Of the unprocessed levels, only those that went to the next location still wait for their
    // construction.
    _unprocessedLevels = std::min(_unprocessedLevels, surplus);
    if (withReward) {
        Reward reward(location.Reward);
        reward.State = RewardSource;
        _rewards->Store({std::string(RewardSource) + "." + location.Id, {reward}, RewardSource});
    }
    _dispatcher->Dispatch(LocationEvent(LocationEvent::LOCATION_COMPLETED));
}

bool LocationsManager::HasRewards() const {
    const auto& stored = _profile->Get<RewardProfile>().Records();
    return Contains(stored, RewardSource, &RewardRecord::Source);
}

Task<Packs> LocationsManager::ShowRewards() {
    Packs given;
    // A copy, so that the loop stays valid if the stored records change while the coroutine waits.
    const std::vector<RewardRecord> stored = _profile->Get<RewardProfile>().Records();
    for (const RewardRecord& record : stored) {
        if (record.Source != RewardSource) continue;
        const auto present = [this](RewardModel model) -> Task<> {
            return WhenComplete(
                _windows->ShowInstant(std::make_shared<LocationCompleteWindowModel>(model.Rewards))->HideInitiation());
        };
        // Each reward is awaited before the next, so the windows appear one after another. Its
        // packs join the result only once it has been collected.
        co_await _rewards->Collect({record.Payload, {record.Reward}, record.Source}, present);
        std::ranges::move(record.Reward.AllPacks(), std::back_inserter(given));
    }
    co_return given;
}

/// Selects the first unfinished location for new players, for those whose location no longer exists, and for those who
/// had finished the street before it was extended. Then finishes locations whose levels had all been won when the game
/// was closed.
void LocationsManager::OnProfileLoaded() {
    Game::LocationsRecord& record = LocationsRecord();
    // The unknown id is checked first, so that the second question is only asked about a location
    // that exists.
    if (!_config->Find(record.CurrentLocationId()) || IsCurrentLocationCompleted()) {
        const auto unfinished = std::ranges::find_if(_config->Locations, [&](const LocationConfig& location) {
            // `TryGet` keeps the search from creating records. A location without a record counts
            // as unfinished.
            const LocationRecord* saved = record.TryGet(location.Id);
            return !saved || saved->State() != LocationState::Completed;
        });
        // If the whole street is finished, the last location is chosen. It usually is the current
        // one already, and then nothing is changed or tracked.
        const auto& current = unfinished == _config->Locations.end() ? _config->Locations.back() : *unfinished;
        if (current.Id != record.CurrentLocationId()) {
            record.SetCurrentLocationId(current.Id);
            // Called for its side effect: it creates a closed record without levels if the
            // location has none yet.
            record.GetCurrentLocationRecord();
            for (ILocationTracker* tracker : _trackers) tracker->TrackLocationUnlock(current);
        }
    }
    while (IsCurrentLocationReadyToComplete()) CompleteLocation();
}

}  // namespace Game
