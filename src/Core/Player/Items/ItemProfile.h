#pragma once

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Player/Items/Pack.h"
#include "Core/Player/Profile/ProfileRecord.h"

namespace Core {

/// What the player holds, by kind and item. Timed events keep profiles of their own for their tokens.
class ItemProfile final : public ProfileRecord {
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

private:
    /// By GUID: amounts, ends of unlimited time in Unix seconds, or statuses.
    using Holdings = OrderedDictionary<std::string, int64_t>;
    const Holdings& Of(PackKind kind) const;
    Holdings& Of(PackKind kind) { return const_cast<Holdings&>(std::as_const(*this).Of(kind)); }

    Holdings _consumables;
    Holdings _transient;
    Holdings _unlimited;
    Holdings _permanent;
};

}  // namespace Core
