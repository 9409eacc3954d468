#pragma once

#include <string>
#include <vector>

#include "Core/Flow/ActionQueue/QueueAction.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Player/Rewards/RewardManager.h"
#include "Engine/Assets/Assets.h"
#include "Game/Levels/LevelFeatures.h"

namespace Game {

/// Returns the reward of an event or a contest. If the player does not collect it at once, it is shown again at home.
RewardModel MakeEventReward(const Packs& packs, std::string source);

/// An event that the calendar can launch.
class ILaunchable {
public:
    virtual ~ILaunchable() = default;
    virtual std::string EventType() const = 0;  ///< matches `LiveOpsEntryConfig::EventType`
    virtual int64_t Duration() const = 0;       ///< in seconds

    /// Launches a run that begins at this time, in Unix seconds, which may be long ago. If it returns false, it will be
    /// called again later.
    virtual bool Launch(int64_t start) = 0;
};

/// One entry of the calendar. The event starts a number of days after the installation, at a time of day by the
/// player's clock.
struct LiveOpsEntryConfig {
    DESCRIBED_STRUCT(LiveOpsEntryConfig)
    std::string EventId;  ///< identifies this run
    std::string EventType;
    int DaysFromStart = 0;
    int Hours = 8;
    int Minutes = 0;
    int64_t EndDateCutoff = 0;  ///< in seconds; the event is not launched this close to its end

    int64_t GetStartTimestamp(std::chrono::local_days installDay) const;  ///< in Unix seconds
    bool IsEventActive(std::chrono::local_days installDay, int64_t duration) const;
};

class LiveOpsConfig final : public DataAsset {
    DESCRIBED(LiveOpsConfig)
public:
    std::vector<LiveOpsEntryConfig> Entries;
};

/// The entries of the calendar that have been launched.
class LiveOpsRecord final : public ProfileRecord {
    DESCRIBED(LiveOpsRecord)
public:
    bool ContainsLiveOps(const LiveOpsEntryConfig& entry) const;
    void AddLiveOps(const LiveOpsEntryConfig& entry);
    void RemoveLiveOps(const LiveOpsEntryConfig& entry);

private:
    std::vector<std::string> _startedLiveOps;
};

/// Launches the events of the calendar. It checks them whenever the player comes home.
class LiveOpsManager final : public Object {
    DESCRIBED(LiveOpsManager)
public:
    /// Adds an event, which must live as long as the game. Of several events with the same type, only the first one is
    /// launched.
    void Register(ILaunchable& launchable);
    void Launch(ILaunchable& launchable, const LiveOpsEntryConfig& entry);

    /// Returns the `EndDateCutoff` of the last entry that has launched this event, or 0 if there is none.
    int64_t EndDateCutoff(const ILaunchable& launchable) const;

private:
    void Check();
    void OnClockCorrected();
    LiveOpsRecord& Record() const { return _profile->Get<LiveOpsRecord>(); }

    std::vector<ILaunchable*> _launchables;
    LiveOpsConfig* _config = nullptr;
    ProfileManager* _profile = nullptr;
    IActionQueue* _queue = nullptr;
    IHomeScreen* _home = nullptr;
};

}  // namespace Game
