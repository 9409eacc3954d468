#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Player/Items/Item.h"

namespace Core {

enum class PackKind {
    Consumable,  ///< an amount
    Transient,   ///< an amount of an item that exists only during an event
    Unlimited,   ///< seconds of unlimited use
    Permanent    ///< owned for ever, with a `PermanentStatus`
};

/// Returns the kind's name in files, such as "ConsumablePack". Views with a look for each kind use it as a state.
std::string_view NameOf(PackKind kind);

/// Flags. A status combines one of the first two with one of the last two. An item is `Acquired` when the player
/// receives it. Battle passes also mark their ticket as `Obtained` once their window has unlocked the treats.
enum PermanentStatus : int64_t { Unacquired = 1, Acquired = 2, Unobtained = 4, Obtained = 8 };
inline constexpr int64_t NeutralStatus = Unacquired | Unobtained;

/// Merges two statuses. The result is acquired or obtained if either of them is.
int64_t CombineStatus(int64_t one, int64_t other);

/// An amount of one item, as in a price, a reward or a transaction. Negative amounts are taken from the player.
struct Pack {
    PackKind Kind = PackKind::Consumable;
    ItemReference Reference;
    int64_t Value = 0;  ///< an amount, seconds, or a status

    bool IsCounted() const { return Kind == PackKind::Consumable || Kind == PackKind::Transient; }

    /// Whether applying the pack changes nothing.
    bool Empty() const { return Value == (Kind == PackKind::Permanent ? NeutralStatus : 0); }

    /// Returns the sum of both packs, or nothing if items or kinds differ. Consumable packs also accept transient ones.
    std::optional<Pack> Merge(const Pack& other) const;

    Pack Negate() const;  ///< leaves permanent packs unchanged
    Pack Multiply(int multiplier) const;
    Pack Multiply(float multiplier) const;  ///< rounds up

    std::string ToString() const;
    bool operator==(const Pack&) const = default;
};

inline Pack ConsumablePack(ItemReference item, int64_t amount = 0) {
    return {PackKind::Consumable, std::move(item), amount};
}
inline Pack TransientPack(ItemReference item, int64_t amount = 0) {
    return {PackKind::Transient, std::move(item), amount};
}
inline Pack UnlimitedPack(ItemReference item, int64_t seconds = 0) {
    return {PackKind::Unlimited, std::move(item), seconds};
}
inline Pack PermanentPack(ItemReference item, int64_t status = NeutralStatus) {
    return {PackKind::Permanent, std::move(item), status};
}

inline Task<std::shared_ptr<const Sprite>> LoadItemIcon(const Pack& pack, CancelToken token = {}) {
    return LoadItemIcon(pack.Reference, {}, std::move(token));
}

using Packs = std::vector<Pack>;

/// Adds each pack to the first earlier one that it can be merged with; see `Pack::Merge`. The order stays the same.
Packs MergePacks(const Packs& packs);

/// Splits counted packs into packs of a single unit.
Packs Split(const Packs& packs);

/// Sums the packs of each item and kind, and sorts them by kind. Permanent packs come last and are not merged. Throws
/// if a sum is too large.
Packs Group(const Packs& packs);

/// Formats a duration, for example as "1.50 hours".
std::string PeriodTooltip(int64_t seconds);

// ---- Amounts as texts ----

/// How an amount is written. `ExcludeOne` can be combined with the others.
enum class Format {
    None = 0,
    DigitGrouping = 1,  ///< 1 234 567
    ShortLiteral = 2,   ///< 1.2M
    PrefixPlus = 3,     ///< +1 234 567
    ExcludeOne = 4      ///< an empty text for a single item
};

std::string FormatPack(const std::optional<Pack>& pack, Format format = Format::None);
std::string FormatDigitGrouping(int64_t amount);
std::string FormatShortLiteral(int64_t amount);

}  // namespace Core

/// Written as {"__type": "ConsumablePack", "Reference": "items/coin", "Amount": 5} in settings, where all members are
/// required. Saves contain the item's GUID instead of its address. An "UnlimitedPack" has a "Period" instead of the
/// "Amount", and a "PermanentPack" a "Status".
template<> struct Engine::JsonForm<Core::Pack> {
    static JsonTree Write(const Core::Pack& pack, const JsonMode& mode);
    static void Read(const JsonTree& json, Core::Pack& pack, const JsonMode& mode);
};
