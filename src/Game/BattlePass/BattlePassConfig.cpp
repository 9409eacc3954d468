/*
 * Binds the settings and the saved progress of battle passes to the names under which they are
 * stored, and implements the records of that progress. `BattlePassesRecord` keeps one record for
 * each pass ID and creates it on first access. Within a record, `Collect` marks a lane of a level
 * as collected and `IsCollected` reads this mark. Collecting a level and removing a record both
 * call `SetDirty` to report the change.
 */
#include "Game/BattlePass/BattlePassConfig.h"

#include "Core/Basics/Json/KnownName.h"
#include "Core/Basics/Setup/ProjectInstaller.h"

namespace Game {

// Recognises a chest by its locked icon: the name "gold" is accepted if the asset
// "art/icons/gold-locked" exists.
static bool IsChest(const std::string& name) { return IsAsset("art/icons/" + name + "-locked"); }
DESCRIBE(BattlePassTreatConfig) {
    is.Stored<&BattlePassTreatConfig::Reward>("Reward");
    // The value is only a part of an asset's name, so it is checked with `IsChest` instead of
    // `KnownAsset`.
    is.Stored<&BattlePassTreatConfig::Icon, KnownName<&IsChest>>("Icon");
    is.Stored<&BattlePassTreatConfig::View, KnownAsset>("View");
    is.Stored<&BattlePassTreatConfig::RewardScreenFlow>("RewardScreenFlow");
    is.Stored<&BattlePassTreatConfig::ExpeditionOnly>("ExpeditionOnly");
}
DESCRIBE(BattlePassLevelConfig) {
    is.Stored<&BattlePassLevelConfig::TokensToEarn>("TokensToEarn");
    is.Stored<&BattlePassLevelConfig::Free>("Free");
    is.Stored<&BattlePassLevelConfig::Paid>("Paid");
    is.Stored<&BattlePassLevelConfig::View, KnownAsset>("View");
    is.Stored<&BattlePassLevelConfig::TutorialMilestone>("TutorialMilestone");
}
DESCRIBE(BankItemBattlePass) {
    is.A<BankItem>();
    is.Marked(Polymorph{});
    is.Stored<&BankItemBattlePass::BattlePassID>("BattlePassID");
}
DESCRIBE(BattlePassConfig) {
    is.A<TimedEventConfig>();
    is.Stored<&BattlePassConfig::Levels>("Levels");
    is.Stored<&BattlePassConfig::TokenItem>("TokenItem");
    is.Stored<&BattlePassConfig::TicketItem>("TicketItem");
    is.Stored<&BattlePassConfig::Product>("Product");
    is.Stored<&BattlePassConfig::PurchaseItem>("PurchaseItem");
    is.Stored<&BattlePassConfig::NoAdsReward>("NoAdsReward");
    is.Stored<&BattlePassConfig::BankItem>("BankItem");
    is.Stored<&BattlePassConfig::ReminderCooldown>("ReminderCooldown");
    is.Stored<&BattlePassConfig::Window, KnownAsset>("Window");
    is.Stored<&BattlePassConfig::PurchaseWindow, KnownAsset>("PurchaseWindow");
    is.Stored<&BattlePassConfig::InfoWindow, KnownAsset>("InfoWindow");
    is.Stored<&BattlePassConfig::Widget, KnownAsset>("Widget");
    is.Stored<&BattlePassConfig::RootID>("RootID");
}
DESCRIBE(BattlePassesConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/battle-passes"});
    is.Stored<&BattlePassesConfig::BattlePasses>("BattlePasses");
}

// ---- Records --------------------------------------------------------------------------------------------------------

DESCRIBE(BattlePassLevelRecord) {
    is.Marked(IgnoreJsonErrors{});
    is.Stored<&BattlePassLevelRecord::FreeCollected>("FreeCollected");
    is.Stored<&BattlePassLevelRecord::PaidCollected>("PaidCollected");
}
DESCRIBE(BattlePassRecord) {
    is.A<TimedEventRecord>();
    is.Marked(Polymorph{});
    is.Marked(IgnoreJsonErrors{});
    is.Stored<&BattlePassRecord::_id>("ID");
    // Stored names can differ from the members, as here and for `_collectedLevels` below. Saved
    // profiles contain them, so after renaming one, its earlier value would no longer be found.
    is.Stored<&BattlePassRecord::_state>("BattlePassStateType");
    is.Stored<&BattlePassRecord::_paid>("Paid");
    is.Stored<&BattlePassRecord::_collectedLevels>("CollectedLevel");
    is.Stored<&BattlePassRecord::_seenMilestones>("SeenMilestones");
    is.Stored<&BattlePassRecord::_acquiredRewards>("AcquiredRewards");
    is.Stored<&BattlePassRecord::_completionShown>("CompletionShown");
    is.Stored<&BattlePassRecord::_mainWindowReminderTimestamp, SinceForm>("MainWindowReminderTimestamp");
    is.Stored<&BattlePassRecord::_purchaseWindowReminderTimestamp, SinceForm>("PurchaseWindowReminderTimestamp");
}
DESCRIBE(BattlePassesRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Marked(IgnoreJsonErrors{});
    is.Stored<&BattlePassesRecord::_records>("_records");
}

bool BattlePassRecord::IsCollected(int level, BattlePassLane lane) const {
    // A level without an entry counts as not collected, and looking it up does not create one. If
    // only the free reward of level 4 was collected, the result is true for `Free` and false for
    // any other lane.
    const BattlePassLevelRecord* record = _collectedLevels.Find(level);
    return record && (lane == BattlePassLane::Free ? record->FreeCollected : record->PaidCollected);
}

void BattlePassRecord::Collect(int level, BattlePassLane lane) {
    // Creates the entry at the first collected reward of a level. The other lane keeps its value,
    // and collecting the same reward twice changes nothing more.
    BattlePassLevelRecord& record = _collectedLevels[level];
    (lane == BattlePassLane::Free ? record.FreeCollected : record.PaidCollected) = true;
    SetDirty();
}

// Resets the base class first, then the progress kept here. With `_collectedLevels` empty,
// `IsCollected` returns false for every level and lane.
void BattlePassRecord::Clear() {
    TimedEventRecord::Clear();
    _collectedLevels.Clear();
    _seenMilestones.clear();
    _acquiredRewards = 0;
    _completionShown = false;
    _mainWindowReminderTimestamp = _purchaseWindowReminderTimestamp = 0;
}

// The returned reference points into an object owned by `_records`, so it should not be kept
// beyond a `Remove` of the same ID.
BattlePassRecord& BattlePassesRecord::Get(const std::string& id) {
    auto& record = _records[id];
    if (!record) record = std::make_shared<BattlePassRecord>();
    // Set at every access and not only on creation, so that a loaded record also carries the ID
    // under which it is filed.
    record->SetID(id);
    return *record;
}

void BattlePassesRecord::Remove(const std::string& id) {
    // The next `Get` with this ID creates a new, empty record, which lets a pass start from the
    // beginning.
    _records.Remove(id);
    SetDirty();
}

}  // namespace Game
