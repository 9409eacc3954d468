#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Player/Items/Item.h"

namespace Core {

enum class PackKind {
    Consumable,  ///< so many
    Transient,   ///< so many, of something that ends with its event
    Unlimited,   ///< seconds for which there is no end of it
    Permanent    ///< for ever, as a `PermanentStatus`
};

/// "ConsumablePack" and so on: what files call it, and the state of views that look different for each kind.
std::string_view NameOf(PackKind kind);

/// Bits. One of the first two goes with one of the last two.
enum PermanentStatus : int64_t { Unacquired = 1, Acquired = 2, Unobtained = 4, Obtained = 8 };
inline constexpr int64_t NeutralStatus = Unacquired | Unobtained;

/// What is owned already is never lost.
int64_t CombineStatus(int64_t one, int64_t other);

/// So much of one item: a price, a reward, a line of a transaction. What is negative is taken away.
struct Pack {
    PackKind Kind = PackKind::Consumable;
    ItemReference Reference;
    int64_t Value = 0;  ///< an amount, seconds, or a status

    bool IsCounted() const { return Kind == PackKind::Consumable || Kind == PackKind::Transient; }

    /// It changes nothing.
    bool Empty() const { return Value == (Kind == PackKind::Permanent ? NeutralStatus : 0); }

    /// The two as one, when they are of the same item and kind. A consumable pack takes in transient ones too.
    std::optional<Pack> Merge(const Pack& other) const;

    Pack Negate() const;  ///< what is permanent can't be taken away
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

/// One after another: each takes in all later ones that it can.
Packs MergePacks(const Packs& packs);

/// Every unit by itself.
Packs Split(const Packs& packs);

/// One pack for each item of a kind: the consumable ones first, permanent ones last and as they are.
Packs Group(const Packs& packs);

/// "1.50 hours"
std::string PeriodTooltip(int64_t seconds);

// ---- Amounts as texts ----

/// Bits, but for `PrefixPlus`, which is both of the first two.
enum class Format { None = 0, DigitGrouping = 1, ShortLiteral = 2, PrefixPlus = 3, ExcludeOne = 4 };

std::string FormatPack(const std::optional<Pack>& pack, Format format = Format::None);
std::string FormatDigitGrouping(int64_t amount);  ///< 1 234 567
std::string FormatShortLiteral(int64_t amount);   ///< 1.2M

}  // namespace Core

/// {"__type": "ConsumablePack", "Reference": GUID, "Amount": 5}; settings must say all of it.
template<> struct Engine::JsonForm<Core::Pack> {
    static JsonTree Write(const Core::Pack& pack, const JsonMode& mode);
    static void Read(const JsonTree& json, Core::Pack& pack, const JsonMode& mode);
};
