#pragma once

#include "Game/LiveOps/TimedEvent.h"
#include "Game/LiveOps/TokenRoad.h"

namespace Game {

/// A stop on the road, where the player gets a gift.
struct WinStreakMilestoneConfig {
    DESCRIBED_STRUCT(WinStreakMilestoneConfig)
    int Tokens = 1;  ///< from the previous stop to this one
    Packs Rewards;
    std::string Icon;  ///< picture of the gift; a pale one has the suffix "-locked"
    std::string House;
};

class WinStreakConfig final : public TimedEventConfig {
    DESCRIBED(WinStreakConfig)
public:
    ItemReference Token;
    std::vector<WinStreakMilestoneConfig> Milestones;

    int Last() const { return static_cast<int>(Milestones.size()) - 1; }
    TokenRoad Road() const { return {Milestones, &WinStreakMilestoneConfig::Tokens}; }
};

class WinStreakRecord final : public TimedEventRecord {
    DESCRIBED(WinStreakRecord)
public:
    bool IsRegistered() const { return _isRegistered; }
    void Register() { Set(_isRegistered, true); }
    bool IsClaimed(int milestone) const;
    void Claim(int milestone);

    /// The level that the player has given up last. It earns no token any more.
    int LastLevelLoosed() const { return _lastLevelLoosed; }
    void SetLastLevelLoosed(int level) { Set(_lastLevelLoosed, level); }

    /// The last stop where the player has seen the truck arrive.
    int MilestoneUnlockShown() const { return _milestoneUnlockShown; }
    void SetMilestoneUnlockShown(int milestone) { Set(_milestoneUnlockShown, milestone); }

    void Clear() override;

private:
    bool _isRegistered = false;
    std::vector<int> _claimedMilestones;
    int _lastLevelLoosed = 0;
    int _milestoneUnlockShown = -1;
    int _seasonNumber = 0;  // part of the file format, but not used
};

class WinStreakEvent {
public:
    static constexpr std::string_view BEGAN = "WinStreakEvent.BEGAN";
    static constexpr std::string_view REGISTERED = "WinStreakEvent.REGISTERED";
    static constexpr std::string_view FINISHED = "WinStreakEvent.FINISHED";
    static constexpr std::string_view MILESTONE_CLAIMED = "WinStreakEvent.MILESTONE_CLAIMED";
};

/// An event in which a truck drives through the town. It moves on with each won level that the player has not given up
/// before, and each stop has a gift.
class WinStreak final : public TimedEvent {
    DESCRIBED(WinStreak)
public:
    enum class State {
        NotActive,
        ReadyToRegister,  ///< running, but the player has not joined yet
        Active,
        Completed  ///< the player has reached the last stop
    };

    explicit WinStreak(std::shared_ptr<const WinStreakConfig> config)
        : TimedEvent(config), _config(std::move(config)) {}

    const WinStreakConfig& Config() const { return *_config; }
    WinStreakRecord& Record() const { return _profile->Get<WinStreakRecord>(); }
    State CurrentState() const;
    int CurrentTokens() const { return Record().Amount(_config->Token); }
    int CurrentMilestone() const { return _config->Road().Reached(CurrentTokens()); }
    int NextMilestone() const { return std::min(CurrentMilestone() + 1, _config->Last()); }
    std::pair<int, int> TokensToNext() const { return _config->Road().ToNext(CurrentTokens()); }

    bool CanClaim(int milestone) const;
    bool HasGifts() const;
    void ClaimMilestone(int milestone);
    Task<> ClaimMilestone(int milestone, Task<> before);  ///< claims it when the task has ended or failed
    void RegisterInEvent();

    Packs GetRewardForLevel(int level) const;
    void GiveUpLevel(int level);

    bool Launch(int64_t start) override;
    void ShowWindow();
    void Track(const std::string& event, ZUV::Values own = {}) const;
    std::vector<ItemReference> Items() const override { return {_config->Token}; }

private:
    TimedEventRecord& Run() const override { return Record(); }
    bool StartsByItself() const override { return false; }
    const char* CompleteAction() const override { return "LiveOpsLaunchAction"; }
    void OnBegun() override;
    std::shared_ptr<WindowModel> MakeInvitation() override;
    std::optional<RewardModel> TakeUncollected() override;
    void OnStopped() override;
    void OnItemChange(const ItemEvent& event);
    ZUV::Values Report() const;

    const std::shared_ptr<const WinStreakConfig> _config;
    ZUV::Values _before;           // analytics values of the previous run
    bool _hasUncollected = false;  // gifts were uncollected when the run ended
};

}  // namespace Game
