/*
 * Runs a single battle pass: it turns the token balance into reached levels, hands out their
 * treats, sells the golden ticket and decides which window to show at home. The reached level is
 * not stored but computed from the balance on each call, while the record keeps what has been
 * collected, seen and shown. Treats leave the road through Collect during the event or through
 * TakeUncollected, and both mark them in the record, so that neither gives a treat twice. Opening
 * the road and buying the ticket need an active pass with time left.
 */
#include "Game/BattlePass/BattlePassModel.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Engine/Basics/Strings.h"

namespace Game {

DESCRIBE(BattlePassModel) {
    is.A<TimedEvent>();
    is.MadeFrom<std::shared_ptr<const BattlePassConfig>>();
    is.Injected<&BattlePassModel::_purchases, &BattlePassModel::_inventory, &BattlePassModel::_gameItems>();
    // This receives every completed transaction, so the handler has to pick out the packs of this
    // pass itself.
    is.On<&BattlePassModel::OnTransactionCompleted>(TransactionEvent::COMPLETE);
}
DESCRIBE(BattlePassWindowModel) { is.A<WindowModel>(); }
DESCRIBE(BattlePassPurchaseWindowModel) { is.A<WindowModel>(); }
DESCRIBE(BattlePassInfoWindowModel) { is.A<WindowModel>(); }

// ---- Start and end --------------------------------------------------------------------------------------------------

void BattlePassModel::OnStarted() {
    // The start does not wait for the product to be fetched.
    _purchases->Fetch({_config->Product}).Forget();
    // Registers the pass for purchases that reach Handle. OnStopped must undo this.
    _inventory->AddHandler(*this);
}

void BattlePassModel::OnInvited() {
    // The invitation counts as today's opening of the road, so Remind does not open it again on
    // the same day.
    Record().SetMainWindowReminderTimestamp(TimeMachine::NowUnixSeconds());
    Track("bp_start");
    ShowInfoScreen();
}

void BattlePassModel::OnStopped() {
    _inventory->RemoveHandler(*this);
    Track("bp_finish");
}

// ---- The road ------------------------------------------------------------------------------------------------------

void BattlePassModel::ApplyUnseenMilestones() {
    // Before the first completed level the index is -1, and the loop does nothing.
    // AddSeenMilestone does not look for duplicates, so the check keeps repeated calls from adding
    // a level again.
    for (int level = 0; level <= LastCompletedLevelIndex(); ++level)
        if (!Record().HasSeenMilestone(level)) Record().AddSeenMilestone(level);
}

void BattlePassModel::OnTransactionCompleted(const TransactionEvent& event) {
    const Transaction& transaction = *event.Transaction;
    int tokens = 0;
    bool isTicket = false;
    for (const Pack& pack : transaction.Packs) {
        if (pack.Reference == _config->TokenItem) tokens += static_cast<int>(pack.Value);
        isTicket |= pack.Reference == _config->TicketItem;
    }
    if (tokens != 0) {
        const int level = LastCompletedLevelIndex();
        // The balance already contains the new tokens, so subtracting them gives the level before
        // the transaction. If levels need 1 and then 2 more tokens, going from 0 to 3 tokens leads
        // from level -1 to 1, and stages 0 and 1 are logged. Without a new level, the loop starts
        // above its end.
        for (int reached = CalculateLevelByPointsCount(PointsAmount() - tokens) + 1; reached <= level; ++reached)
            _statistics->LogEvent("bp_stage_new", AddCommonParameters({}, reached));
        Track("bp_token_get", {{"source", transaction.Source}, {"amount", tokens}, {"payload", transaction.Payload}});
    }
    // A payment completed late can bring the ticket when the run is already over. During the run,
    // the player collects the paid treats in the window instead.
    if (isTicket && Run().State() == TimedEventState::Completed) GiveLateRewards();
}

// ---- Treats --------------------------------------------------------------------------------------------------------

void BattlePassModel::ForEachUncollectedTreat(int lastLevel, const TreatVisit& visit) const {
    // Visits levels in ascending order, the free treat before the paid one. Paid treats are
    // visited even without the ticket, so callers filter them if needed. A last level of -1 visits
    // nothing; it must not exceed LastLevel(), because the index is not checked.
    const BattlePassRecord& record = Record();
    for (int level = 0; level <= lastLevel; ++level) {
        for (const auto lane : {BattlePassLane::Free, BattlePassLane::Paid}) {
            const auto& treat = _config->Levels[static_cast<size_t>(level)].In(lane);
            if (treat.Exists() && !record.IsCollected(level, lane)) visit(level, lane, treat);
        }
    }
}

/// Must be fast, since the widget calls it in every frame.
int BattlePassModel::AvailableRewardsCount() const {
    if (!IsActive()) return 0;
    int count = 0;
    // The ticket is looked up once in the capture rather than for each treat. With two completed
    // levels that have both treats uncollected, the count is 4 with the ticket and 2 without.
    ForEachUncollectedTreat(LastCompletedLevelIndex(), [&, isPaid = IsPaid()](int, BattlePassLane lane, const auto&) {
        count += isPaid || lane == BattlePassLane::Free;
    });
    return count;
}

int BattlePassModel::UncollectedRewards() const {
    int count = 0;
    ForEachUncollectedTreat(LastLevel(), [&](int, BattlePassLane, const auto&) { ++count; });
    return count;
}

bool BattlePassModel::CanCollect(int level, BattlePassLane lane) const {
    // The order matters: the level must be known to be in range before it is used as an index into
    // the levels.
    return IsActive() && level >= 0 && level <= LastCompletedLevelIndex() &&
           (lane == BattlePassLane::Free || IsPaid()) &&
           _config->Levels[static_cast<size_t>(level)].In(lane).Exists() && !Record().IsCollected(level, lane);
}

/// Gives a treat. It is marked as collected in the same step in which its reward is stored.
Task<> BattlePassModel::Collect(int level, BattlePassLane lane) {
    if (!CanCollect(level, lane)) co_return;
    RewardModel reward = MakeEventReward(_config->Levels[static_cast<size_t>(level)].In(lane).Reward, "bp_reward");
    reward.IsPaid = lane == BattlePassLane::Paid;
    reward.Context = std::make_shared<TransactionContext>();  // nothing flies: the window covers the item counters
    // Put together before the reward is stored, so that the logged token balance and pass type are
    // those from before the treat.
    const auto report = AddCommonParameters(
        {{"reward_type", ToLower(EnumToText(lane))}, {"reward_number", level}, {"payload", reward.Payload}});
    // Nothing is awaited between marking and storing. As the mark is set before the wait for the
    // player, a second call in the meantime is refused by CanCollect.
    Record().Collect(level, lane);
    Store(reward);
    co_await Present(reward);
    _statistics->LogEvent("bp_get_reward", report);
    // Both lanes of the last level count, so this can be logged twice for a pass.
    if (level == LastLevel()) _statistics->LogEvent("bp_last_reward", report);
    DispatchEvent(BattlePassEvent::REWARD_COLLECTED);
}

// Combines all reached but uncollected treats into one reward. They are marked as collected before
// it is returned, so the caller has to give it to the player, or it is lost.
std::optional<RewardModel> BattlePassModel::TakeUncollected() {
    Packs packs;
    std::vector<std::pair<int, BattlePassLane>> treats;
    ForEachUncollectedTreat(LastCompletedLevelIndex(), [&](int level, BattlePassLane lane, const auto& treat) {
        // Skipped treats are not marked as collected. A paid treat with ExpeditionOnly is left out
        // even if the player has the ticket.
        if (lane == BattlePassLane::Paid && (!IsPaid() || treat.ExpeditionOnly)) return;
        std::ranges::copy(treat.Reward, std::back_inserter(packs));
        treats.emplace_back(level, lane);
    });
    // Each visited treat has at least one pack, so without packs there is nothing to mark either.
    if (packs.empty()) return {};
    RewardModel reward = MakeEventReward(packs, "bp_reward");
    // One flag covers the whole reward: with the ticket it is set even if only free treats were
    // left.
    reward.IsPaid = IsPaid();
    for (const auto& [level, lane] : treats) {
        Record().Collect(level, lane);
        Track("bp_final_reward",
              {{"reward_type", ToLower(EnumToText(lane))}, {"reward_number", level}, {"payload", reward.Payload}});
    }
    return reward;
}

// ---- The golden ticket ---------------------------------------------------------------------------------------------

void BattlePassModel::ApplyPurchaseRewards() {
    // IsPaid is already true with Acquired alone. Obtained is what IsPaidVisual waits for, so the
    // ticket can be owned before the window shows the treats as unlocked.
    _items->Apply({{PermanentPack(_config->TicketItem, Obtained)}, "battlepass_rewarded"});
}

bool BattlePassModel::HasNoAds() const { return _items->Has(PermanentPack(_gameItems->NoAds, Acquired)); }

Game::Product BattlePassModel::Ticket() const {
    // Works on a copy, because the config is shared and must not grow with each call. A product of
    // two items becomes one of three if the player lacks NoAds and NoAdsReward has one item.
    Game::Product ticket = _config->Product;
    if (!HasNoAds()) std::ranges::copy(_config->NoAdsReward.Items, std::back_inserter(ticket.Reward.Items));
    return ticket;
}

/// Returns the golden ticket if the player has paid for it, but has not collected it from the stored rewards yet.
std::optional<RewardModel> BattlePassModel::FindPaidTicket() const {
    for (const RewardRecord& record : _profile->Get<RewardProfile>().Records()) {
        for (const RewardItem& item : record.Reward.Items) {
            // The whole stored reward is returned, including other items bought together with the
            // ticket.
            if (item.Pack.Reference == _config->TicketItem)
                return RewardModel{.Payload = record.Payload, .Rewards = {record.Reward}, .Source = record.Source};
        }
    }
    return {};
}

/// Buys the golden ticket, and returns whether the player has it. If the payment is only completed later, even after
/// the end of the event, the ticket is stored like other rewards. The player cannot buy it twice.
Task<bool> BattlePassModel::Purchase(std::string source) {
    if (!IsOpen()) co_return false;
    if (IsPaid()) co_return true;  // an earlier purchase has been completed meanwhile
    // The ticket is paid for but still lies in the stored rewards, where IsPaid does not see it.
    // Presenting it replaces a second payment.
    if (const auto ticket = FindPaidTicket()) {
        co_await Present(*ticket, "purchase.success.title");
        co_return true;
    }
    const PurchaseStatistic statistic{.Category = PurchaseCategory::BATTLE_PASS,
                                      .Type = "PremiumPass",
                                      .Item = _config->PurchaseItem,
                                      .Segment = "None"};
    // Ticket() is evaluated here, so the product matches whether the player has NoAds at the
    // moment of buying.
    const PurchaseResult result = co_await _purchases->Purchase(ID(), Ticket(), statistic);
    if (result.Status == PurchaseStatus::Failure) Log::Warning("[BattlePass] Purchase Failure: {}", ID());
    if (result.Status == PurchaseStatus::Timeout) Log::Info("[BattlePass] Purchase Timeout: {}", ID());
    // False only means that the player does not have the ticket yet. After a timeout the payment
    // may still be completed, and the next call then finds the ticket.
    if (result.Status != PurchaseStatus::Success) co_return false;
    Log::Info("[BattlePass] {} purchase success: {})", ID(), _config->Product.ID);
    // Presents the reward of the product as it was bought, which may include NoAdsReward, instead
    // of the one in the config.
    co_await Present({result.Purchase.Payload, {result.Purchase.Product.Reward}, source, {}}, "purchase.success.title");
    Track("bp_buy", {{"source", source}});
    co_return true;
}

bool BattlePassModel::Handle(const Game::Purchase& purchase) {
    // Products of others are turned down without being tracked. A matching one is logged as bp_buy
    // with the inventory as its source, whereas Purchase logs the source it was given.
    if (purchase.Product.ID != _config->Product.ID) return false;
    Track("bp_buy", {{"source", PurchaseCategory::INVENTORY}});
    return true;
}

// ---- Windows -------------------------------------------------------------------------------------------------------

std::shared_ptr<WindowModel> BattlePassModel::MakeWindow(const std::string& source, const ItemReference& selectedItem) {
    // The window shares ownership of the pass, so the model lives at least as long as the window.
    return std::make_shared<BattlePassWindowModel>(Shared(*this), source, selectedItem);
}

void BattlePassModel::ShowBattlePassScreen(const std::string& source, const ItemReference& selectedItem) {
    // The check is made when opening, as buttons and the bank may call this after the time has run
    // out.
    if (IsOpen()) Show(MakeWindow(source, selectedItem));
}

std::optional<int> BattlePassWindowModel::SelectedLevel() const {
    const auto& levels = Pass->Config().Levels;
    const auto hasItem = [&](const BattlePassTreatConfig& treat) {
        return Contains(treat.Reward, SelectedItem, &Pack::Reference);
    };
    // Searches from the start of the road, whether or not a level is reached or its treats are
    // collected. If no treat contains the item, the result is empty.
    for (size_t level = 0; level < levels.size(); ++level)
        if (hasItem(levels[level].Paid) || hasItem(levels[level].Free)) return static_cast<int>(level);
    return {};
}

std::shared_ptr<WindowModel> BattlePassModel::MakePurchaseWindow(const std::string& source) {
    return std::make_shared<BattlePassPurchaseWindowModel>(Shared(*this), source);
}

std::shared_ptr<WindowModel> BattlePassModel::ShowPurchaseScreen(const std::string& source) {
    // Callers must expect nullptr once the time has run out.
    if (!IsOpen()) return nullptr;
    const auto window = MakePurchaseWindow(source);
    Show(window);
    return window;
}

// Unlike the other two windows, this one opens even after the end, and it only takes its name from
// the config.
void BattlePassModel::ShowInfoScreen() { Show(std::make_shared<BattlePassInfoWindowModel>(*this)); }

/// Shows the player once that the road is completed. Otherwise reminds the player of the pass, but only once after each
/// start of the game.
void BattlePassModel::OnHomeShown() {
    if (!IsOpen()) return;
    // The first call with an open pass uses up the reminder, even if one of the cases below
    // returns or shows the completed road instead. Calls while the pass is closed do not use it
    // up.
    const bool mayRemind = !std::exchange(_hasReminded, true);
    if (Record().FirstShow()) return;
    // CompletionShown is only set once the window has been shown. Until then, each return to home
    // tries again.
    if (Completed() && !Record().CompletionShown())
        PresentRoad([this] { Record().SetCompletionShown(); });
    else if (mayRemind)
        Remind();
}

void BattlePassModel::PresentRoad(std::function<void()> onShown) {
    // The window is created when its turn in the queue comes. The timestamp is written on showing,
    // so a road opened for its completion also counts as the reminder of that day.
    ShowQueued([this] { return MakeWindow("auto"); },
               [this, onShown = std::move(onShown)] {
                   Record().SetMainWindowReminderTimestamp(TimeMachine::NowUnixSeconds());
                   if (onShown) onShown();
               });
}

/// Opens the road once a day while treats are left, or else offers the ticket every few hours. On the last day, the
/// ticket is only offered if the player gets treats for it at once.
void BattlePassModel::Remind() {
    const int64_t last = Record().PurchaseWindowReminderTimestamp();
    // UncollectedRewards includes levels not reached yet and paid treats without the ticket, so
    // the road keeps opening daily until nothing at all is left. As there is one reminder per
    // start, the first start of a day shows the road and a later one can offer the ticket.
    if (UncollectedRewards() > 0 &&
        TimeMachine::DayOf(Record().MainWindowReminderTimestamp()) != TimeMachine::Today()) {
        PresentRoad();
    } else if (!IsPaid() && (Countdown() > TimeMachine::DAY_IN_S || LastCompletedLevelIndex() >= 0) &&
               last + _config->ReminderCooldown < TimeMachine::NowUnixSeconds()) {
        ShowQueued([this] { return IsPaid() ? nullptr : MakePurchaseWindow("auto"); },  // it may be bought by then
                   [this] { Record().SetPurchaseWindowReminderTimestamp(TimeMachine::NowUnixSeconds()); });
    }
}

// ---- Statistics ----------------------------------------------------------------------------------------------------

BattlePassModel::Parameters BattlePassModel::AddCommonParameters(Parameters own, std::optional<int> level) const {
    // A stage event passes its own level, since one transaction can reach several; other events
    // report the current one, which is -1 before the first level. The remaining time is given in
    // minutes, so 7200 seconds become 120.
    return own.Merge({{"battle_pass_name", ID()},
                      {"battle_pass_type", IsPaid() ? "paid" : "free"},
                      {"token_balance", PointsAmount()},
                      {"token_stage", level.value_or(LastCompletedLevelIndex())},
                      {"time_remaining", std::to_string(Countdown() / 60)},
                      {"battle_pass_segment", "none"}});
}

void BattlePassModel::Track(const std::string& event, Parameters own) const {
    _statistics->LogEvent(event, AddCommonParameters(std::move(own)));
}

}  // namespace Game
