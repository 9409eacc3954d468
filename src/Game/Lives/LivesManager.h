#pragma once

#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Player/Items/Rechargeable.h"
#include "Game/Items/GameItems.h"
#include "Game/Levels/LevelTracker.h"

namespace Game {

class LivesConfig final : public DataAsset {
    DESCRIBED(LivesConfig)
public:
    /// Returns the price for refilling the missing lives.
    int GetLivesCost(int missing) const;

private:
    std::vector<int> _livesCosts;  // for one missing life, for two, for three ...
};

class LivesRecord final : public ProfileRecord {
    DESCRIBED(LivesRecord)
public:
    int64_t StartLevelTime() const { return _startLevelTime; }  ///< 0 outside a level
    void SetStartLevelTime(int64_t time) { Set(_startLevelTime, time); }

private:
    int64_t _startLevelTime = 0;
};

/// The player's lives, which recharge over time. Closing the game during a level costs a life, which is taken at the
/// next start. While lives are unlimited, none are taken.
class LivesManager final : public Object, public ISetupable {
    DESCRIBED(LivesManager)
public:
    int LivesAmount() const { return static_cast<int>(_items->Amount(_itemConfig->Lives)); }
    int MaxLivesAmount() const { return Lives()->Maximum(); }
    int MissedLivesAmount() const { return std::max(MaxLivesAmount() - LivesAmount(), 0); }
    bool LivesIsFull() const { return MissedLivesAmount() == 0; }
    bool HasLives() const { return LivesAmount() > 0; }
    bool HasUnlimitedLives() const { return UnlimitedLivesRemainingTime() > 0; }
    int64_t UnlimitedLivesRemainingTime() const {
        return _items->Get(PackKind::Unlimited, _itemConfig->Lives).Value;
    }  ///< in seconds

    /// Returns the seconds until the next life, or 0 if none is missing.
    int64_t RemainingRechargeTime() const { return std::max<int64_t>(Lives()->GetRechargeTime(false), 0); }

    void StartLevel();
    bool IsInLevel() const { return Record().StartLevelTime() > 0; }
    void EndLevel() { Record().SetStartLevelTime(0); }

    /// Whether this start has taken a life because the game was closed during a level.
    bool HasPaidForLeaving() const { return _hasPaidForLeaving; }

    /// Adds lives, but no more than are missing.
    void AddLives(int amount, std::string source, std::string payload = {});

    /// Adds a life that the player has earned, even if none is missing any more.
    void GiveLife(std::string source);

    /// Returns false if no lives were taken, for example because they are unlimited.
    bool RemoveLives(int amount, std::string source);
    void AddUnlimitedLives(int64_t seconds, std::string source);

    int LivesCost() const { return _config->GetLivesCost(MissedLivesAmount()); }
    bool CanBuyLives() const;

    /// Refills the lives for coins. Returns false if none are missing or the player cannot pay.
    bool TryBuyLives();

    /// Raised when the time of unlimited lives changes or runs out.
    Signal<> OnUnlimitedLivesChanged;

    Task<bool> Setup() override;

private:
    Rechargeable* Lives() const { return _recharge->Get(_itemConfig->Lives); }
    LivesRecord& Record() const { return _profile->Get<LivesRecord>(); }
    std::optional<std::string> GameId() const { return _tracker->GameId(); }
    void Give(int amount, std::string source, std::string payload = {});
    void OnItemChange(const ItemEvent& event);
    void OnClockCorrected();
    void Fill();
    void ResumeUnlimitedLives();
    Task<> WaitForTheEnd(int number);

    ItemManager* _items = nullptr;
    GameItemConfig* _itemConfig = nullptr;
    LivesConfig* _config = nullptr;
    RechargeManager* _recharge = nullptr;
    ProfileManager* _profile = nullptr;
    LevelTracker* _tracker = nullptr;
    int _timer = 0;  // number of the latest timer; older ones are ignored
    bool _hasPaidForLeaving = false;
};

}  // namespace Game
