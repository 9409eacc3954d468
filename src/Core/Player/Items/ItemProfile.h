#pragma once

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Player/Items/Pack.h"
#include "Core/Player/Profile/ProfileRecord.h"

namespace Core {

/// Unlimited time that was running when the clock jumped. If the clock comes back into it, it goes on.
struct CutTime {
    DESCRIBED_STRUCT(CutTime)
    std::string Item;
    int64_t From = 0;
    int64_t Until = 0;
    int64_t OtherEnd = 0;  ///< what has become of it by the other clock
};

/// What the player holds, by kind and item. Timed events keep profiles of their own for their tokens.
class ItemProfile final : public ProfileRecord, public IGoesByTheClock {
    DESCRIBED(ItemProfile)
public:
    /// The holding as a pack: unlimited time is what is left of it.
    Pack Get(PackKind kind, const ItemReference& item) const;

    /// Nothing that is counted goes below zero.
    bool Check(const Pack& pack, bool negate = false) const;

    /// Unlimited time begins now, or follows what is left. It does not check.
    void Apply(const Pack& pack);

    /// Overwrites what is owned for ever. For testers.
    void SetStatus(const ItemReference& item, int64_t status);

    /// Whether there is anything at all.
    bool IsEmpty() const;

    void OnLeap(int64_t from, int64_t to) override { OnJump(from, to, false); }
    void OnOtherClock(int64_t last, int64_t now) override { OnJump(last, now, true); }

private:
    /// By GUID: amounts, ends of unlimited time in Unix seconds, or statuses.
    using Holdings = OrderedDictionary<std::string, int64_t>;
    const Holdings& Of(PackKind kind) const;
    Holdings& Of(PackKind kind) { return const_cast<Holdings&>(std::as_const(*this).Of(kind)); }

    Holdings _consumables;
    Holdings _transient;
    Holdings _unlimited;
    Holdings _permanent;

    void OnJump(int64_t from, int64_t to, bool isOtherClock);
    std::vector<CutTime> _cuts;  // the newest last
};

}  // namespace Core
