#pragma once

#include <algorithm>

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Game/LiveOps/TimedEvent.h"
#include "Game/LiveOps/TokenRoad.h"
#include "Game/Shop/BankConfig.h"
#include "Game/Store/Product.h"

namespace Game {

/// Every level of a pass has a treat for everybody, and one for who has the golden ticket.
enum class BattlePassLane { Free, Paid };

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::BattlePassLane> = Engine::Names<Game::BattlePassLane>({
    {Game::BattlePassLane::Free, "Free"},
    {Game::BattlePassLane::Paid, "Paid"},
});

namespace Game {

/// A treat. There is none where it holds nothing.
struct BattlePassTreatConfig {
    DESCRIBED_STRUCT(BattlePassTreatConfig)
    Packs Reward;
    std::string Icon = "gift-small";  ///< or a chest, in which several things lie
    std::string View;                 ///< its template, unless it looks like the others of its lane
    bool RewardScreenFlow = false;    ///< the road steps aside while the player gets it
    bool ExpeditionOnly = false;      ///< a golden one that is lost to who doesn't take it in time

    bool Exists() const { return !Reward.empty(); }
};

struct BattlePassLevelConfig {
    DESCRIBED_STRUCT(BattlePassLevelConfig)
    int TokensToEarn = 1;  ///< more than for the level before
    BattlePassTreatConfig Free;
    BattlePassTreatConfig Paid;
    std::string View;                ///< the template of its stop, unless it looks like the others
    bool TutorialMilestone = false;  ///< tutorials find this stop by its anchor

    const BattlePassTreatConfig& In(BattlePassLane lane) const { return lane == BattlePassLane::Free ? Free : Paid; }
};

/// The ticket as a line of the market.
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
    ItemReference TicketItem;  ///< whoever has acquired it gets the golden treats
    Game::Product Product;     ///< sells the ticket
    std::string PurchaseItem;  ///< what statistics of the store call it
    Reward NoAdsReward;        ///< comes with it, for who doesn't have it yet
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

// ---- What is saved -------------------------------------------------------------------------------------------------

/// Which treats of a level are taken.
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

    int AcquiredRewards() const { return _acquiredRewards; }  ///< the tokens that the player has seen arrive
    void SetAcquiredRewards(int tokens) { Set(_acquiredRewards, tokens); }
    bool HasSeenMilestone(int level) const {
        return std::ranges::find(_seenMilestones, level) != _seenMilestones.end();
    }
    void AddSeenMilestone(int level) { _seenMilestones.push_back(level), SetDirty(); }
    bool CompletionShown() const { return _completionShown; }  ///< he has seen the road at its end
    void SetCompletionShown() { Set(_completionShown, true); }

    /// When the windows have come by themselves, in Unix seconds.
    int64_t MainWindowReminderTimestamp() const { return _mainWindowReminderTimestamp; }
    void SetMainWindowReminderTimestamp(int64_t now) { Set(_mainWindowReminderTimestamp, now); }
    int64_t PurchaseWindowReminderTimestamp() const { return _purchaseWindowReminderTimestamp; }
    void SetPurchaseWindowReminderTimestamp(int64_t now) { Set(_purchaseWindowReminderTimestamp, now); }
    void Clear() override;

private:
    std::string _id;
    bool _paid = false;  // belongs to the format; the ticket among the items tells it
    OrderedDictionary<int, BattlePassLevelRecord> _collectedLevels;
    std::vector<int> _seenMilestones;  // levels that he has seen himself reach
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
