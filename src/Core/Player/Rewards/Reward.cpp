/*
 * Implements rewards as values and the list of those not yet received. The methods of Reward
 * return changed copies and leave the original as it is, so callers can split or strip a reward
 * that is still stored. RewardProfile keeps one record per reward and sets the dirty flag when
 * records are added, removed or expire. Expired records move to a second list, from which a clock
 * correction brings them back.
 */
#include "Core/Player/Rewards/Reward.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Json/KnownName.h"
#include "Core/Basics/Json/UnlessEmpty.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Core/Flow/GameState/GameState.h"

namespace Core {

DESCRIBE(RewardItem) {
    is.Stored<&RewardItem::Pack>("Pack");
    is.Stored<&RewardItem::View>("View");
    is.Stored<&RewardItem::Hidden>("Hidden");
    is.Stored<&RewardItem::Special>("Special");
}
DESCRIBE(Reward) {
    is.Stored<&Reward::Items>("Items");
    is.Stored<&Reward::State, KnownName<&IsGameState>>("State");
    is.Stored<&Reward::Group>("Group");
}
DESCRIBE(RewardRecord) {
    is.Stored<&RewardRecord::Payload>("Payload");
    is.Stored<&RewardRecord::Reward>("Reward");
    is.Stored<&RewardRecord::Source>("Source");
    is.Stored<&RewardRecord::Timestamp>("Timestamp");
    is.Stored<&RewardRecord::IsPaid, UnlessEmpty>("Paid");
}
DESCRIBE(RewardProfile) {
    is.A<ProfileRecord>();
    is.A<IClockListener>();
    is.Marked(Polymorph{});
    is.Stored<&RewardProfile::_records>("Records");
    is.Stored<&RewardProfile::_dropped, UnlessEmpty>("Dropped");
}

Reward::Reward(const Packs& packs) {
    for (const Pack& pack : packs) Items.push_back({.Pack = pack});
}

Packs Reward::AllPacks() const {
    Packs packs;
    for (const RewardItem& item : Items) packs.push_back(item.Pack);
    return packs;
}

// Resets View, Hidden and Special of each item, but keeps State and Group. Two rewards that differ
// only in how their items look therefore have equal plain copies.
Reward Reward::Plain() const {
    Reward plain = *this;
    for (RewardItem& item : plain.Items) item = {.Pack = item.Pack};
    return plain;
}

Reward Reward::Add(RewardItem item) const {
    Reward extended = *this;
    extended.Items.push_back(std::move(item));
    return extended;
}

// Both parts start as full copies, so each keeps State and Group. With items A, B, C of which B
// fails, the result is {A, C} and {B}. The test runs twice per item and has to answer the same
// both times, or an item could end up in both parts or in neither.
std::pair<Reward, Reward> Reward::Split(const std::function<bool(const Pack&)>& passes) const {
    std::pair<Reward, Reward> parts(*this, *this);
    std::erase_if(parts.first.Items, [&](const RewardItem& item) { return !passes(item.Pack); });
    std::erase_if(parts.second.Items, [&](const RewardItem& item) { return passes(item.Pack); });
    return parts;
}

const Pack* Reward::Get(PackKind kind, const ItemReference& item) const {
    const auto found = std::ranges::find_if(
        Items, [&](const RewardItem& other) { return other.Pack.Kind == kind && other.Pack.Reference == item; });
    // The pointer refers into Items and becomes invalid when that list changes or the reward is
    // destroyed.
    return found == Items.end() ? nullptr : &found->Pack;
}

bool RewardProfile::Has(const std::string& payload) const {
    return Contains(_records, payload, &RewardRecord::Payload);
}

void RewardProfile::Add(RewardRecord record) {
    _records.push_back(std::move(record));
    SetDirty();
}

bool RewardProfile::Remove(const RewardRecord& record) {
    const auto found = std::ranges::find(_records, record);
    if (found == _records.end()) return false;
    // Erases one record only; further equal ones stay, so identical rewards are removed one call
    // at a time.
    _records.erase(found);
    SetDirty();
    return true;
}

void RewardProfile::Cleanup() {
    constexpr int64_t MaxAge = 30 * TimeMachine::DAY_IN_S;
    const int64_t now = TimeMachine::NowUnixSeconds();
    for (RewardRecord& record : _records) {
        // A record without a time starts its 30 days now instead of expiring at once.
        if (record.Timestamp <= 0) record.Timestamp = now;
    }
    // The last second still counts: a free record stored at 1,000,000 is kept up to 3,592,000 and
    // dropped from 3,592,001 on.
    const auto isKept = [=](const RewardRecord& record) { return record.IsPaid || now <= record.Timestamp + MaxAge; };
    // Kept records stay in their order at the front; the returned range is the expired tail.
    const auto dropped = std::ranges::stable_partition(_records, isKept);
    if (dropped.empty()) return;
    std::ranges::move(dropped, std::back_inserter(_dropped));
    _records.erase(dropped.begin(), dropped.end());
    SetDirty();
}

void RewardProfile::CorrectTimes(const WrongClock& clock) {
    // Restoring comes first, so that the loop below also limits the times of restored records. The
    // exchange empties the list, so a second correction cannot restore them twice.
    std::ranges::move(std::exchange(_dropped, {}), std::back_inserter(_records));
    for (RewardRecord& record : _records) record.Timestamp = std::min(record.Timestamp, clock.Now);
}

}  // namespace Core

namespace Engine {

JsonTree JsonForm<Core::RewardItem>::Write(const Core::RewardItem& item, const JsonMode& mode) {
    if (!item.IsExtended()) return {{"__type", "RewardItem"}, {"Pack", JsonForm<Core::Pack>::Write(item.Pack, mode)}};
    return Detail::WriteDescribed(Core::RewardItem::Class(), &item, mode, {{"__type", "RewardItemExtended"}});
}

void JsonForm<Core::RewardItem>::Read(const JsonTree& json, Core::RewardItem& item, const JsonMode& mode) {
    // Fields missing in the JSON, such as the display settings of the short form, must end up with
    // their defaults and not with old values.
    item = {};
    Detail::ReadDescribed(Core::RewardItem::Class(), &item, json, mode);
    if (!json.contains("Pack") || json["Pack"].is_null())
        Detail::ThrowUnexpected("an item of a reward with its \"Pack\"", json);
}

}  // namespace Engine
