/*
 * Refills items as time passes, based on a saved timestamp that marks when the current unit began
 * to recharge. The manager creates a `Rechargeable` for each configured item and lets it share its
 * record with the profile. Ticks turn elapsed intervals into transactions, and item changes
 * restart the timer when an item drops below its maximum. Temporary modifications are summed
 * whenever the maximum or the interval is read, so their expiry takes effect without a separate
 * timer.
 */
#include "Core/Player/Items/Rechargeable.h"

#include <algorithm>

#include "Core/Basics/Json/MappedList.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Basics/Time/TimeMachine.h"

namespace Core {

DESCRIBE(RechargeModification) {
    is.Stored<&RechargeModification::Amount>("Amount");
    is.Stored<&RechargeModification::Expire, UntilForm>("Expire");
}
DESCRIBE(RechargeableRecord) {
    is.A<ProfileRecord>();
    is.Stored<&RechargeableRecord::_reference>("Reference");
    is.Stored<&RechargeableRecord::_timestamp, SinceForm>("Timestamp");
    is.Stored<&RechargeableRecord::_capacity>("Capacity");
    is.Stored<&RechargeableRecord::_interval>("Interval");
}
DESCRIBE(RechargeableProfile) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&RechargeableProfile::_rechargeables, MappedList>("Rechargeables");
}
DESCRIBE(RechargeManager) {
    is.A<ITickable>();
    is.Marked(Service{});
    is.Injected<&RechargeManager::_dispatcher, &RechargeManager::_profile, &RechargeManager::_items>();
    // May stay null, in which case `Initialize` registers nothing.
    is.Injected<&RechargeManager::_config>(Optional);
    is.On<&RechargeManager::Initialize>(ProfileEventSignal::LOADED);
    is.On<&RechargeManager::Initialize>(ApplicationEventSignal::RESTART);
    is.On<&RechargeManager::OnItemChange>(ItemEvent::CHANGE);
}

// ---- Saved state ---------------------------------------------------------------------------------------------------

RechargeableRecord::RechargeableRecord(ItemReference item)
    : _reference(std::move(item)), _timestamp(TimeMachine::NowUnixSeconds()) {}

// Reading the sum also drops expired entries, so even a query such as `Maximum()` can change the
// record. An entry still counts in the second of its expiry: at 1000, one that expires at 1000
// stays and one at 999 goes.
int RechargeableRecord::Sum(std::vector<RechargeModification>& list) {
    const int64_t now = TimeMachine::NowUnixSeconds();
    const auto isExpired = [now](const RechargeModification& modification) {
        return modification.Expire >= 0 && modification.Expire < now;
    };
    if (std::erase_if(list, isExpired) > 0) SetDirty();
    int sum = 0;
    for (const RechargeModification& modification : list) sum += modification.Amount;
    return sum;
}

// Entries are not merged, so several modifications add up and each runs out at its own time.
void RechargeableRecord::Add(std::vector<RechargeModification>& list, int amount, int64_t expiry) {
    list.push_back({amount, expiry});
    SetDirty();
}

std::shared_ptr<RechargeableRecord> RechargeableProfile::Get(const ItemReference& item) {
    // A reference to the slot itself, so that a new record assigned below is kept in the profile.
    // A new record starts its timer at the current time.
    std::shared_ptr<RechargeableRecord>& record = _rechargeables[item.Guid()];
    if (!record) record = std::make_shared<RechargeableRecord>(item);
    return record;
}

// ---- One item ------------------------------------------------------------------------------------------------------

void Rechargeable::Tick() {
    const int missing = Maximum() - Current();
    if (missing <= 0) return;
    const int64_t now = TimeMachine::NowUnixSeconds();
    // Counts whole intervals, but no more than are missing. `Interval()` is at least 1, so the
    // division is valid. If the clock was set back, the result is below 1 and nothing happens.
    const int64_t units = std::min<int64_t>((now - _record->Timestamp()) / Interval(), missing);
    if (units < 1) return;
    // Advances by the intervals used instead of to `now`, so that a started unit keeps its
    // progress. With an interval of 60, a timestamp of 1000 and a time of 1150, two units arrive
    // and the timestamp becomes 1120, leaving 30 seconds counted.
    _record->SetTimestamp(_record->Timestamp() + units * Interval());
    _items.Apply({{ConsumablePack(Item(), units)}, TransactionSource::RECHARGE});
}

int64_t Rechargeable::GetRechargeTime(bool full) const {
    const int missing = Maximum() - Current();
    if (missing <= 0) return -1;
    // With a timestamp of 1000, a time of 1020, an interval of 60 and 3 units missing, the next
    // unit takes 40 seconds and all of them 160. The result can be zero or negative while a due
    // unit waits for the next tick.
    return _record->Timestamp() - TimeMachine::NowUnixSeconds() + int64_t{Interval()} * (full ? missing : 1);
}

/// Starts the recharge timer when the item drops below its maximum. A timer that is already running continues.
void Rechargeable::OnItemChange(const ItemEvent& event) {
    if (event.Item() != Item() || event.Result.Kind != PackKind::Consumable) return;
    // The timestamp is not advanced while the item is full, so without this reset the next tick
    // would grant units for that whole time. With a maximum of 5, going from 5 to 4 restarts the
    // timer, but 4 to 3 does not.
    if (event.Origin.Value >= Maximum() && event.Result.Value < Maximum())
        _record->SetTimestamp(TimeMachine::NowUnixSeconds());
}

// ---- All items -----------------------------------------------------------------------------------------------------

void RechargeManager::Initialize() {
    if (!_config) return;
    // Runs again on each load or restart. Old entries must go first, or registering would be
    // refused as a duplicate and they would keep the records of the earlier profile.
    Unregister(_config->Rechargeables);
    Register(_config->Rechargeables, _profile->Get<RechargeableProfile>());
}

void RechargeManager::Register(const std::vector<RechargeableConfig>& rechargeables, RechargeableProfile& profile) {
    for (const RechargeableConfig& config : rechargeables) Register(config, profile.Get(config.Item));
}

void RechargeManager::Register(const RechargeableConfig& config, std::shared_ptr<RechargeableRecord> record) {
    if (Get(config.Item))
        Log::Error("[RechargeManager] Rechargeable for {} already exists!", config.Item.ToString());
    else
        _rechargeables.push_back(std::make_unique<Rechargeable>(*_items, config, std::move(record)));
}

void RechargeManager::Unregister(const std::vector<RechargeableConfig>& rechargeables) {
    for (const RechargeableConfig& config : rechargeables) Unregister(config);
}

// Matches by item alone. The record stays in the profile, so registering the item again resumes
// with its timestamp and modifications.
void RechargeManager::Unregister(const RechargeableConfig& config) {
    std::erase_if(_rechargeables, [&](const auto& rechargeable) { return rechargeable->Item() == config.Item; });
}

// The pointer stays valid while other items are registered, because the vector holds owning
// pointers, but it dangles once its own item is unregistered.
Rechargeable* RechargeManager::Get(const ItemReference& item) const {
    const auto found =
        std::ranges::find_if(_rechargeables, [&](const auto& rechargeable) { return rechargeable->Item() == item; });
    return found == _rechargeables.end() ? nullptr : found->get();
}

void RechargeManager::OnItemChange(const ItemEvent& event) {
    if (Rechargeable* rechargeable = Get(event.Item())) rechargeable->OnItemChange(event);
}

void RechargeManager::Tick() {
    // Registering or unregistering items during a tick would invalidate this loop.
    for (const auto& rechargeable : _rechargeables) rechargeable->Tick();
}

template<class Function> void RechargeManager::Modify(const ItemReference& item, const Function& function) {
    Rechargeable* rechargeable = Get(item);
    if (!rechargeable) return;
    function(*rechargeable);
    // Sent after the change, so listeners read the new values. The event only refers to the
    // rechargeable and must not outlive it.
    _dispatcher->Dispatch(RechargeableEvent(*rechargeable));
}

void RechargeManager::IncreaseCapacity(const ItemReference& item, int amount, int64_t expiry) {
    Modify(item, [=](Rechargeable& rechargeable) { rechargeable.Record().IncreaseCapacity(amount, expiry); });
}
void RechargeManager::DecreaseInterval(const ItemReference& item, int amount, int64_t expiry) {
    Modify(item, [=](Rechargeable& rechargeable) { rechargeable.Record().DecreaseInterval(amount, expiry); });
}
// Only moves the timestamp; units that become due this way arrive with the next tick.
void RechargeManager::Recalculate(const ItemReference& item, int64_t seconds) {
    Modify(item, [=](Rechargeable& rechargeable) { rechargeable.Recalculate(seconds); });
}

void RechargeManager::RefillAll() {
    Packs packs;
    for (const auto& rechargeable : _rechargeables) {
        // Negative if the player holds more than the maximum; such items are left out and lose
        // nothing.
        const int missing = rechargeable->Maximum() - rechargeable->Current();
        if (missing > 0) packs.push_back(ConsumablePack(rechargeable->Item(), missing));
    }
    // Everything goes into one transaction, applied after the loop has ended.
    if (!packs.empty()) _items->Apply({packs, TransactionSource::REFILL});
}

}  // namespace Core
