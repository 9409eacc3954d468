/*
 * Does the arithmetic on packs and turns them into texts and JSON. Integer sums and products are
 * formed in 128 bits and then clamped to the range of the kind, while `Group` throws where others
 * clamp. The list functions build new lists and leave their input alone; `MergePacks` follows the
 * rules of `Pack::Merge`, whereas `Group` keeps the kinds apart. One table of names serves
 * `NameOf` and both directions of the JSON form.
 */
#include "Core/Player/Items/Pack.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <limits>

#include "Core/Basics/TextExtensions.h"
#include "Core/Basics/Time/Time.h"

namespace Core {

namespace {

struct KindNames {
    PackKind Kind;
    const char* Type;
    const char* Value;
};
// Indexed by the numeric value of `PackKind`, so the rows must stay in the order of the enum.
constexpr KindNames Kinds[] = {{PackKind::Consumable, "ConsumablePack", "Amount"},
                               {PackKind::Transient, "TransientPack", "Amount"},
                               {PackKind::Unlimited, "UnlimitedPack", "Period"},
                               {PackKind::Permanent, "PermanentPack", "Status"}};

/// Clamps instead of overflowing.
int64_t Saturate(const Pack& pack, __int128 value) {
    // Counted amounts stay within 32 bits although `Value` has 64. The range is symmetric, so
    // negating a clamped value cannot overflow: a counted sum of 3000000000 becomes 2147483647.
    const __int128 max = pack.IsCounted() ? std::numeric_limits<int32_t>::max() : std::numeric_limits<int64_t>::max();
    return static_cast<int64_t>(std::clamp(value, -max, max));
}

}  // namespace

std::string_view NameOf(PackKind kind) { return Kinds[static_cast<size_t>(kind)].Type; }

// Each half of the result holds exactly one flag. Merging 5 (Unacquired, Unobtained) with 6
// (Acquired, Unobtained) gives 7 in `both` and 6 as the result.
int64_t CombineStatus(int64_t one, int64_t other) {
    const int64_t both = one | other;
    return (both & Acquired ? Acquired : Unacquired) | (both & Obtained ? Obtained : Unobtained);
}

std::optional<Pack> Pack::Merge(const Pack& other) const {
    // This is one-sided: a consumable pack takes in a transient one and stays consumable, but a
    // transient pack refuses a consumable one.
    const bool isAlike = Kind == other.Kind || (Kind == PackKind::Consumable && other.Kind == PackKind::Transient);
    if (!isAlike || Reference != other.Reference) return {};
    if (Kind == PackKind::Permanent) return PermanentPack(Reference, CombineStatus(Value, other.Value));
    return Pack{Kind, Reference, Saturate(*this, static_cast<__int128>(Value) + other.Value)};
}

Pack Pack::Negate() const { return Multiply(-1); }

Pack Pack::Multiply(int multiplier) const {
    // A status is a set of flags, which scaling would turn into a different set.
    return Kind == PackKind::Permanent
               ? *this
               : Pack{Kind, Reference, Saturate(*this, static_cast<__int128>(Value) * multiplier)};
}

/// Calculates in single precision, so that 10 times 1.1 is 11 and not 12.
Pack Pack::Multiply(float multiplier) const {
    if (Kind == PackKind::Permanent) return *this;
    // Rounds towards positive infinity, so a negative amount shrinks in size: -3 times 0.5 gives
    // -1.
    const float product = std::ceil(static_cast<float>(Value) * multiplier);
    // Lies just below the largest `int64_t`, so the cast is defined even for an infinite product.
    // NaN, as from 0 times infinity, would pass through the clamp and is replaced by 0.
    constexpr float Max = 9e18f;
    return {Kind, Reference,
            std::isnan(product) ? 0 : Saturate(*this, static_cast<int64_t>(std::clamp(product, -Max, Max)))};
}

std::string Pack::ToString() const {
    const std::string name = Reference.AssetName();
    if (Kind == PackKind::Unlimited) return name + ":" + PeriodTooltip(Value);
    if (Kind != PackKind::Permanent) return fmt::format("{}:{}", name, Value);
    return fmt::format("{}:{}, {}", name, Value & Acquired ? "Acquired" : "Unacquired",
                       Value & Obtained ? "Obtained" : "Unobtained");
}

Packs MergePacks(const Packs& packs) {
    Packs merged;
    for (const Pack& pack : packs) {
        // Asks the earlier pack, since merging is one-sided. Consumable 5 followed by transient 3
        // of the same item becomes consumable 8; in the reverse order both packs remain.
        const auto earlier =
            std::ranges::find_if(merged, [&](const Pack& other) { return other.Merge(pack).has_value(); });
        if (earlier == merged.end())
            merged.push_back(pack);
        else
            earlier->Value = earlier->Merge(pack)->Value;
    }
    return merged;
}

// Counted packs of zero or less vanish, while unlimited and permanent ones are copied whole. A
// pack of 3 yields three packs of 1, so the result grows with the amounts.
Packs Split(const Packs& packs) {
    Packs single;
    for (const Pack& pack : packs) {
        if (!pack.IsCounted())
            single.push_back(pack);
        else
            single.insert(single.end(), static_cast<size_t>(std::max<int64_t>(pack.Value, 0)),
                          {pack.Kind, pack.Reference, 1});
    }
    return single;
}

Packs Group(const Packs& packs) {
    Packs grouped;
    // One pass for each kind sorts the result; within a kind, items keep the order of their first
    // appearance. A kind missing from this list would be dropped.
    for (const PackKind kind : {PackKind::Consumable, PackKind::Transient, PackKind::Unlimited, PackKind::Permanent}) {
        for (const Pack& pack : packs) {
            if (pack.Kind != kind) continue;
            const auto total = std::ranges::find_if(grouped, [&](const Pack& other) {
                return kind != PackKind::Permanent && other.Kind == kind && other.Reference == pack.Reference;
            });
            if (total == grouped.end()) {
                grouped.push_back(pack);
                continue;
            }
            const __int128 sum = static_cast<__int128>(total->Value) + pack.Value;
            // Clamping changes only a sum that is out of range, which makes it the overflow test:
            // a consumable total of 2147483647 plus 1 throws.
            if (Saturate(pack, sum) != sum)
                throw std::overflow_error("The total amount of an item is too large after adding " + pack.ToString());
            total->Value = static_cast<int64_t>(sum);
        }
    }
    return grouped;
}

std::string PeriodTooltip(int64_t seconds) {
    auto value = static_cast<double>(seconds);
    const char* unit = " sec";
    // Each length is how many of the current unit make one of the next. 5400 seconds become 90
    // min, then 1.5 hours, and stop there because 1.5 is below 24. Negative durations stay in
    // seconds.
    for (const auto& [length, name] : {std::pair(60.0, " min"), std::pair(60.0, " hours"), std::pair(24.0, " days")}) {
        if (value < length) break;
        value /= length;
        unit = name;
    }
    std::string text = fmt::format("{:.2f}", value);
    if (text.ends_with(".00")) text.resize(text.size() - 3);
    return text + unit;
}

std::string FormatDigitGrouping(int64_t amount) { return ToNumberGroups(amount); }

std::string FormatShortLiteral(int64_t amount) {
    const int64_t size = std::abs(amount);
    if (size < 1000) return std::to_string(amount);
    const int64_t divisor = size >= 1000000 ? 1000000 : 1000;
    // Further digits are cut off, not rounded: 1290000 gives 2 here and "1.2M", and 2000 gives
    // "2k". Taking the digit from `size` leaves the sign to the quotient alone, as in "-1.5k".
    const int64_t tenth = size % divisor * 10 / divisor;
    return fmt::format("{}{}{}", amount / divisor, tenth > 0 ? fmt::format(".{}", tenth) : "",
                       divisor == 1000 ? "k" : "M");
}

std::string FormatPack(const std::optional<Pack>& pack, Format format) {
    // Requires all bits of `flags`. `PrefixPlus` includes the bit of `DigitGrouping`, which is
    // tested before `ShortLiteral`, so it also groups the digits.
    const auto has = [format](Format flags) {
        return (static_cast<int>(format) & static_cast<int>(flags)) == static_cast<int>(flags);
    };
    const bool isCounted = pack && pack->IsCounted();
    if (has(Format::ExcludeOne) && isCounted && pack->Value == 1) return "";
    std::string text;
    if (isCounted)
        text = has(Format::DigitGrouping)  ? FormatDigitGrouping(pack->Value)
               : has(Format::ShortLiteral) ? FormatShortLiteral(pack->Value)
                                           : std::to_string(pack->Value);
    else if (pack && pack->Kind == PackKind::Unlimited)
        text = Time::Format(pack->Value, TimeFormat::d_h_m_s_short, ":");
    return has(Format::PrefixPlus) ? "+" + text : text;
}

}  // namespace Core

namespace Engine {

JsonTree JsonForm<Core::Pack>::Write(const Core::Pack& pack, const JsonMode& mode) {
    const auto& names = Core::Kinds[static_cast<size_t>(pack.Kind)];
    return {{"__type", names.Type},
            {"Reference", JsonForm<Core::ItemReference>::Write(pack.Reference, mode)},
            {names.Value, pack.Value}};
}

void JsonForm<Core::Pack>::Read(const JsonTree& json, Core::Pack& pack, const JsonMode& mode) {
    const std::string type = json.is_object() ? json.value("__type", "") : "";
    // The type must be known before the members are read, because it decides which of them holds
    // the value. Anything but an object yields an empty type, which matches no row.
    const auto names = std::ranges::find_if(Core::Kinds, [&](const auto& names) { return type == names.Type; });
    if (names == std::end(Core::Kinds)) Detail::ThrowUnexpected("a pack with its \"__type\"", json);
    // Discards what the pack held before. If the mode tolerates missing members, they keep these
    // defaults.
    pack = {names->Kind, {}, 0};
    for (const auto& [key, member] : json.items()) {
        try {
            if (key == "Reference")
                JsonForm<Core::ItemReference>::Read(member, pack.Reference, mode);
            else if (key == names->Value)
                JsonForm<int64_t>::Read(member, pack.Value, mode);
            else if (mode.rejectsUnknownMembers && key != "__type")
                throw JsonException(fmt::format("{} has no member of this name", type));
        } catch (const JsonException& error) { throw error.Within(key); }
    }
    if (mode.rejectsUnknownMembers && !(json.contains("Reference") && json.contains(names->Value)))
        throw JsonException(fmt::format("{} needs \"Reference\" and \"{}\"", type, names->Value));
}

}  // namespace Engine
