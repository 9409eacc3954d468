#pragma once

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Player/Items/Pack.h"
#include "Core/Player/Profile/ProfileRecord.h"

namespace Core {

/// Unlimited time that was running when the clock jumped. It is restored if the clock returns to a moment within it.
/// All times are in Unix seconds.
struct InterruptedTime {
    DESCRIBED_STRUCT(InterruptedTime)
    std::string Item;
    int64_t From = 0;      ///< when the clock jumped
    int64_t Until = 0;     ///< its end, before the jump changed it
    int64_t OtherEnd = 0;  ///< its end after the jump
};

/// What the player holds, by kind and item. Timed events store their tokens in separate profiles.
class ItemProfile final : public ProfileRecord, public IClockListener {
    DESCRIBED(ItemProfile)
public:
    /// Returns the holding as a pack. Unlimited time is returned as the seconds left.
    Pack Get(PackKind kind, const ItemReference& item) const;

    /// Whether the pack can be applied, or with `negate`, taken away. Counted items cannot go below zero.
    bool Check(const Pack& pack, bool negate = false) const;

    /// Applies the pack without checking it. Unlimited time starts now, or extends what is left.
    void Apply(const Pack& pack);

    /// Overwrites an item's `PermanentStatus`. For testers.
    void SetStatus(const ItemReference& item, int64_t status);

    /// Whether the player holds nothing. Expired unlimited time still counts as held.
    bool IsEmpty() const;

    void OnClockLeaptAhead(int64_t from, int64_t to) override { OnJump(from, to, false); }
    void OnClockFellBehindOrCaughtUp(int64_t before, int64_t now) override { OnJump(before, now, true); }

private:
    /// By GUID: amounts, ends of unlimited time in Unix seconds, or statuses.
    using Holdings = OrderedDictionary<std::string, int64_t>;
    const Holdings& HoldingsOf(PackKind kind) const;
    Holdings& HoldingsOf(PackKind kind) { return const_cast<Holdings&>(std::as_const(*this).HoldingsOf(kind)); }

    Holdings _consumables;
    Holdings _transient;
    Holdings _unlimited;
    Holdings _permanent;

    void OnJump(int64_t from, int64_t to, bool keepsTimeLeft);
    std::vector<InterruptedTime> _interrupted;  // newest last
};

}  // namespace Core
