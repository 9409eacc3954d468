#pragma once

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Game/Bank/BankConfig.h"
#include "Game/LiveOps/TimedEvent.h"
#include "Game/LiveOps/TokenRoad.h"
#include "Game/Store/Product.h"

namespace Game {

/// The two rows of treats in a pass: free treats for all players, and paid treats for players with the golden ticket.
enum class BattlePassLane { Free, Paid };

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::BattlePassLane> = Engine::Names<Game::BattlePassLane>({
    {Game::BattlePassLane::Free, "Free"},
    {Game::BattlePassLane::Paid, "Paid"},
});

namespace Game {

/// The treat of a level in one lane. Without a reward, the level has no treat there.
struct BattlePassTreatConfig {
    DESCRIBED_STRUCT(BattlePassTreatConfig)
    Packs Reward;
    std::string Icon = "gift-small";  ///< picture of a gift or chest, for a reward of several packs
    std::string View;                 ///< template that replaces the usual one of the lane; may be empty
    bool RewardScreenFlow = false;    ///< hides the window while the player collects the treat
    bool ExpeditionOnly = false;      ///< for paid treats: lost if not collected before the end

    bool Exists() const { return !Reward.empty(); }
};

struct BattlePassLevelConfig {
    DESCRIBED_STRUCT(BattlePassLevelConfig)
    int TokensToEarn = 1;  ///< in addition to those of the previous level
    BattlePassTreatConfig Free;
    BattlePassTreatConfig Paid;
    std::string View;                ///< template that replaces the usual one of the stop; may be empty
    bool TutorialMilestone = false;  ///< gives the stop an anchor, where tutorials find it

    const BattlePassTreatConfig& In(BattlePassLane lane) const { return lane == BattlePassLane::Free ? Free : Paid; }
};

/// The golden ticket as an item of the bank.
class BankItemBattlePass final : public BankItem {
    DESCRIBED(BankItemBattlePass)
public:
    std::string BattlePassID;
};

class BattlePassConfig final : public TimedEventConfig {
    DESCRIBED(BattlePassConfig)
public:
    std::vector<BattlePassLevelConfig> Levels;
    ItemReference TokenItem;
    ItemReference TicketItem;  ///< players who have it get the paid treats
    Game::Product Product;     ///< the product that contains the ticket
    std::string PurchaseItem;  ///< name of the ticket in the analytics of purchases
    Reward NoAdsReward;        ///< added to the product for players who do not have it yet
    std::shared_ptr<BankItemBattlePass> BankItem;
    int ReminderCooldown = 14400;  ///< seconds between two reminders of the ticket

    std::string Window;
    std::string PurchaseWindow;
    std::string InfoWindow;
    std::string Widget;
    std::string RootID = "liveOps";  ///< the widget's slot

    TokenRoad Road() const { return {Levels, &BattlePassLevelConfig::TokensToEarn}; }
};

class BattlePassesConfig final : public DataAsset {
    DESCRIBED(BattlePassesConfig)
public:
    std::vector<std::shared_ptr<BattlePassConfig>> BattlePasses;
};

// ---- Records --------------------------------------------------------------------------------------------------------

/// Which treats of a level have been collected.
struct BattlePassLevelRecord {
    DESCRIBED_STRUCT(BattlePassLevelRecord)
    bool FreeCollected = false;
    bool PaidCollected = false;
};

class BattlePassRecord final : public TimedEventRecord {
    DESCRIBED(BattlePassRecord)
public:
    void SetID(const std::string& id) { Set(_id, id); }
    bool IsCollected(int level, BattlePassLane lane) const;
    void Collect(int level, BattlePassLane lane);

    int AcquiredRewards() const { return _acquiredRewards; }  ///< number of tokens that the window has already shown
    void SetAcquiredRewards(int tokens) { Set(_acquiredRewards, tokens); }
    bool HasSeenMilestone(int level) const { return Contains(_seenMilestones, level); }
    void AddSeenMilestone(int level) {
        _seenMilestones.push_back(level);
        SetDirty();
    }
    bool CompletionShown() const { return _completionShown; }  ///< whether the player has seen the completed road
    void SetCompletionShown() { Set(_completionShown, true); }

    /// When these windows last opened by themselves, in Unix seconds.
    int64_t MainWindowReminderTimestamp() const { return _mainWindowReminderTimestamp; }
    void SetMainWindowReminderTimestamp(int64_t now) { Set(_mainWindowReminderTimestamp, now); }
    int64_t PurchaseWindowReminderTimestamp() const { return _purchaseWindowReminderTimestamp; }
    void SetPurchaseWindowReminderTimestamp(int64_t now) { Set(_purchaseWindowReminderTimestamp, now); }
    void Clear() override;

private:
    std::string _id;
    bool _paid = false;  // part of the file format, but not used: the ticket is an item
    OrderedDictionary<int, BattlePassLevelRecord> _collectedLevels;
    std::vector<int> _seenMilestones;  // levels that the player has seen the cook reach
    int _acquiredRewards = 0;
    bool _completionShown = false;
    int64_t _mainWindowReminderTimestamp = 0;
    int64_t _purchaseWindowReminderTimestamp = 0;
};

class BattlePassesRecord final : public ProfileRecord {
    DESCRIBED(BattlePassesRecord)
public:
    BattlePassRecord& Get(const std::string& id);
    void Remove(const std::string& id);

private:
    OrderedDictionary<std::string, std::shared_ptr<BattlePassRecord>> _records;
};

}  // namespace Game
