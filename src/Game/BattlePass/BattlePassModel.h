#pragma once

#include "Game/BattlePass/BattlePassConfig.h"
#include "Game/Items/GameItems.h"
#include "Game/Store/PurchaseManager.h"

namespace Game {

struct BattlePassEvent {
    static constexpr std::string_view STARTED = "BattlePassEvent.STARTED";
    static constexpr std::string_view STOPPED = "BattlePassEvent.STOPPED";
    static constexpr std::string_view REWARD_COLLECTED = "BattlePassEvent.REWARD_COLLECTED";
};

/// A battle pass. Each won level of the game earns a token, tokens lead from level to level of the pass, and each of
/// these has treats.
class BattlePassModel final : public TimedEvent, public IInventoryHandler {
    DESCRIBED(BattlePassModel)
public:
    explicit BattlePassModel(std::shared_ptr<const BattlePassConfig> config)
        : TimedEvent(config), _config(std::move(config)) {}

    const BattlePassConfig& Config() const { return *_config; }
    BattlePassRecord& Record() const { return _profile->Get<BattlePassesRecord>().Get(_config->ID); }
    int LastLevel() const { return static_cast<int>(_config->Levels.size()) - 1; }

    // ---- The road. Its levels are counted from 0; -1 is before the first one. ----

    int PointsAmount() const { return Record().Amount(_config->TokenItem); }
    int CalculateLevelByPointsCount(int points) const { return _config->Road().Reached(points); }
    int CalculatePointsToEarnLevel(int level) const { return _config->Road().TokensTo(level); }
    std::pair<int, int> PointsToNextLevel(int points) const { return _config->Road().ToNext(points); }
    void ApplyUnseenMilestones();  ///< marks all completed levels as seen by the player
    int LastCompletedLevelIndex() const { return CalculateLevelByPointsCount(PointsAmount()); }
    bool Completed() const { return LastCompletedLevelIndex() == LastLevel(); }  ///< the road, not the event

    // ---- The golden ticket ----

    bool IsPaid() const { return (TicketStatus() & (Acquired | Obtained)) != 0; }
    bool IsPaidVisual() const { return (TicketStatus() & Obtained) != 0; }  ///< the window has unlocked the treats
    void ApplyPurchaseRewards();                                            ///< sets `IsPaidVisual`

    /// Returns the product with the ticket and everything that this player gets with it.
    Game::Product Ticket() const;
    bool HasNoAds() const;
    Task<bool> Purchase(std::string source);

    // ---- Treats ----

    int AvailableRewardsCount() const;  ///< treats that can be collected now
    int UncollectedRewards() const;     ///< treats left on the whole road, including paid ones even without the ticket

    bool CanCollect(int level, BattlePassLane lane) const;
    Task<> Collect(int level, BattlePassLane lane);  ///< completes when the player has taken the treat

    // ---- Windows. The first two do not open after the end of the event. ----

    /// Opens the road where the cook is, or at the first stop whose treats contain the selected item.
    void ShowBattlePassScreen(const std::string& source, const ItemReference& selectedItem = {});
    std::shared_ptr<WindowModel> ShowPurchaseScreen(const std::string& source);
    void ShowInfoScreen();

    using Parameters = OrderedDictionary<std::string, JsonTree>;
    void Track(const std::string& event, Parameters own = {}) const;

    std::string ID() const override { return _config->ID; }
    int Priority() const override { return 1; }
    bool Handle(const Game::Purchase& purchase) override;
    std::vector<ItemReference> Items() const override { return {_config->TokenItem, _config->TicketItem}; }

private:
    TimedEventRecord& Run() const override { return Record(); }
    bool StartsByItself() const override { return Record().State() != TimedEventState::Completed; }
    const char* CompleteAction() const override { return "BattlePassCompleteAction"; }
    const char* ShowAction() const override { return "ShowBattlePassWindowAction"; }
    std::string_view StartedEvent() const override { return BattlePassEvent::STARTED; }
    std::string_view StoppedEvent() const override { return BattlePassEvent::STOPPED; }
    void OnStarted() override;
    std::shared_ptr<WindowModel> MakeInvitation() override { return MakeWindow("start"); }
    void OnInvited() override;
    std::optional<RewardModel> TakeUncollected() override;
    void OnStopped() override;

    bool IsOpen() const { return IsActive() && Countdown() > 0; }
    std::optional<RewardModel> FindPaidTicket() const;

    using TreatVisit = std::function<void(int level, BattlePassLane lane, const BattlePassTreatConfig& treat)>;
    void ForEachUncollectedTreat(int lastLevel, const TreatVisit& visit) const;

    int64_t TicketStatus() const { return Record().Items().Get(PackKind::Permanent, _config->TicketItem).Value; }
    void OnHomeShown() override;
    void Remind();
    void PresentRoad(std::function<void()> onShown = {});
    std::shared_ptr<WindowModel> MakeWindow(const std::string& source, const ItemReference& selectedItem = {});
    std::shared_ptr<WindowModel> MakePurchaseWindow(const std::string& source);
    void OnTransactionCompleted(const TransactionEvent& event);
    Parameters AddCommonParameters(Parameters own, std::optional<int> level = {}) const;

    const std::shared_ptr<const BattlePassConfig> _config;
    PurchaseManager* _purchases = nullptr;
    InventoryManager* _inventory = nullptr;
    GameItemConfig* _gameItems = nullptr;
    bool _hasReminded = false;  // since the start of the game
};

// ---- Windows --------------------------------------------------------------------------------------------------------

class BattlePassWindowModel final : public WindowModel {
    DESCRIBED(BattlePassWindowModel)
public:
    BattlePassWindowModel(std::shared_ptr<BattlePassModel> pass, std::string source, ItemReference selectedItem = {})
        : WindowModel(pass->Config().Window),
          Pass(std::move(pass)),
          Source(std::move(source)),
          SelectedItem(std::move(selectedItem)) {}
    const std::shared_ptr<BattlePassModel> Pass;
    const std::string Source;  ///< what opened the window, for analytics
    const ItemReference SelectedItem;

    /// Returns the first level whose treats contain the selected item.
    std::optional<int> SelectedLevel() const;
};

class BattlePassPurchaseWindowModel final : public WindowModel {
    DESCRIBED(BattlePassPurchaseWindowModel)
public:
    BattlePassPurchaseWindowModel(std::shared_ptr<BattlePassModel> pass, std::string source)
        : WindowModel(pass->Config().PurchaseWindow), Pass(std::move(pass)), Source(std::move(source)) {}
    const std::shared_ptr<BattlePassModel> Pass;
    const std::string Source;
};

class BattlePassInfoWindowModel final : public WindowModel {
    DESCRIBED(BattlePassInfoWindowModel)
public:
    explicit BattlePassInfoWindowModel(const BattlePassModel& pass) : WindowModel(pass.Config().InfoWindow) {}
};

}  // namespace Game
