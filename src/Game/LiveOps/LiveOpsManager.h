#pragma once

#include <string>
#include <vector>

#include "Core/Basics/Cheats/CheatList.h"
#include "Core/Flow/ActionQueue/QueueAction.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Player/Rewards/RewardManager.h"
#include "Engine/Assets/Assets.h"
#include "Game/Levels/LevelFeatures.h"

namespace Game {

/// What events and contests give. If the player doesn't take it at once, it waits for him at home.
RewardModel MakeEventReward(const Packs& packs, std::string source);

/// An event that the calendar begins.
class ILaunchable {
public:
    virtual ~ILaunchable() = default;
    virtual std::string EventType() const = 0;  ///< by which the calendar knows it
    virtual int64_t Duration() const = 0;       ///< in seconds

    /// Begins a run, as of this Unix second, which may be long ago. It is asked again after a false.
    virtual bool Launch(int64_t start) = 0;
};

/// One line of the calendar: at this time by the player's clock, so many days after he came.
struct LiveOpsEntryConfig {
    DESCRIBED_STRUCT(LiveOpsEntryConfig)
    std::string EventId;  ///< names this one run
    std::string EventType;
    int DaysFromStart = 0;
    int Hours = 8;
    int Minutes = 0;
    int64_t EndDateCutoff = 0;  ///< it isn't worth beginning in its last seconds

    int64_t GetStartTimestamp(std::chrono::local_days installDay) const;  ///< the Unix second
    bool IsEventActive(std::chrono::local_days installDay, int64_t duration) const;
};

class LiveOpsConfig final : public DataAsset {
    DESCRIBED(LiveOpsConfig)
public:
    std::vector<LiveOpsEntryConfig> Entries;
};

/// Which lines of the calendar have begun.
class LiveOpsRecord final : public ProfileRecord {
    DESCRIBED(LiveOpsRecord)
public:
    bool ContainsLiveOps(const LiveOpsEntryConfig& entry) const;
    void AddLiveOps(const LiveOpsEntryConfig& entry);
    void RemoveLiveOps(const LiveOpsEntryConfig& entry);

private:
    std::vector<std::string> _startedLiveOps;
};

/// The calendar. It is looked at whenever the player comes home.
class LiveOpsManager final : public Object, public ICheatProvider {
    DESCRIBED(LiveOpsManager)
public:
    /// The first one of a type counts. It has to live as long as the game.
    void Register(ILaunchable& launchable);
    void Launch(ILaunchable& launchable, const LiveOpsEntryConfig& entry);

    /// In so many last seconds, the run that it has launched last for this one isn't worth beginning.
    int64_t EndDateCutoff(const ILaunchable& launchable) const;

    std::vector<CheatList> Cheats() override;

private:
    void Check();
    void OnClockPutRight();
    LiveOpsRecord& Record() const { return _profile->Get<LiveOpsRecord>(); }

    std::vector<ILaunchable*> _launchables;
    LiveOpsConfig* _config = nullptr;
    ProfileManager* _profile = nullptr;
    IActionQueue* _queue = nullptr;
    IHomeScreen* _home = nullptr;
};

}  // namespace Game
