/*
 * Reads the flight settings and answers queries about them: which entry applies to an item, how
 * many objects fly for an amount, and which icon a pack gets. `OnLoaded` first checks the fallback
 * entry and then copies its values into the gaps of the others, so the queries need no fallback
 * handling for templates and limits.
 */
#include "Core/Screens/Flies/SwarmsConfig.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Json/KnownName.h"
#include "Core/Basics/Setup/ProjectInstaller.h"

namespace Core {

DESCRIBE(SwarmStep) {
    is.Stored<&SwarmStep::To>("To");
    is.Stored<&SwarmStep::X>("X");
    is.Stored<&SwarmStep::Y>("Y");
    is.Stored<&SwarmStep::Length>("Length");
    is.Stored<&SwarmStep::Angle>("Angle");
    is.Stored<&SwarmStep::Animation>("Animation");
    is.Stored<&SwarmStep::Delay>("Delay");
    is.Stored<&SwarmStep::FixedDelay>("FixedDelay");
    is.Stored<&SwarmStep::Effect, KnownAsset>("Effect");
}
DESCRIBE(SwarmConfig) {
    is.A<DataAsset>();
    is.Stored<&SwarmConfig::Limit>("Limit");
    is.Stored<&SwarmConfig::Animations>("Animations");
}
DESCRIBE(LimitRange) {
    is.Stored<&LimitRange::Min>("Min");
    is.Stored<&LimitRange::Max>("Max");
    is.Stored<&LimitRange::Amount>("Amount");
}
/// Reads a pack of which only the kind matters, so the other members may be missing.
struct KindForm : JsonForm<Pack> {
    // Passes a default mode on instead of the one it was given.
    static void Read(const JsonTree& json, Pack& pack, const JsonMode&) { JsonForm<Pack>::Read(json, pack, {}); }
};
DESCRIBE(IconIdByPackType) {
    is.Stored<&IconIdByPackType::PackType, KindForm>("PackType");
    is.Stored<&IconIdByPackType::IconId>("IconId");
}
DESCRIBE(FlyItem) {
    is.Stored<&FlyItem::Items>("Items");
    is.Stored<&FlyItem::UI>("UI");
    is.Stored<&FlyItem::UIProjectile, KnownAsset>("UIProjectile");
    is.Stored<&FlyItem::WorldProjectile, KnownAsset>("WorldProjectile");
    is.Stored<&FlyItem::AnchorSwarm>("AnchorSwarm");
    is.Stored<&FlyItem::PositionSwarm>("PositionSwarm");
    is.Stored<&FlyItem::LocationSwarm>("LocationSwarm");
    is.Stored<&FlyItem::CustomSwarms>("CustomSwarms");
    is.Stored<&FlyItem::Limits>("Limits");
    is.Stored<&FlyItem::OverrideIcon>("OverrideIcon");
    is.Stored<&FlyItem::IconIdByPackTypes>("IconIdByPackTypes");
}
DESCRIBE(FlyProjectile) {
    is.Stored<&FlyProjectile::Id>("Id");
    is.Stored<&FlyProjectile::Projectile, KnownAsset>("Projectile");
    is.Stored<&FlyProjectile::SwarmConfig>("SwarmConfig");
}
DESCRIBE(SwarmsConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/flies"});
    is.Stored<&SwarmsConfig::Fallback>("Fallback");
    is.Stored<&SwarmsConfig::_fallbackFlyItem>("FallbackFlyItem");
    is.Stored<&SwarmsConfig::_flyItems>("FlyItems");
    is.Stored<&SwarmsConfig::_flyProjectiles>("FlyProjectiles");
}

// The name must match exactly.
std::shared_ptr<const SwarmConfig> FlyItem::GetCustomSwarm(const std::string& name) const {
    const auto found = CustomSwarms.find(name);
    return found == CustomSwarms.end() ? nullptr : found->second;
}

int FlyItem::GetLimit(int64_t amount) const {
    for (const LimitRange& range : Limits) {
        // The first matching range counts, so order matters if ranges overlap. With the ranges 1
        // to 5 for 3 objects and 6 to 0 for 8 objects, an amount of 4 gives 3, and 20 fails the
        // first range but gives 8, as a `Max` of 0 is open-ended.
        if (range.Min <= amount && (amount <= range.Max || range.Max == 0)) return range.Amount;
    }
    Log::Error("[FlyItem] can't get limit {}", amount);
    // Reached if the amount lies below all ranges or in a gap between them. `Limits` must not be
    // empty here, which `OnLoaded` ensures for every entry.
    return Limits.front().Amount;
}

std::string FlyItem::GetIconIdByPackType(const Pack& pack) const {
    const auto found = std::ranges::find_if(
        IconIdByPackTypes, [&](const IconIdByPackType& icon) { return icon.PackType.Kind == pack.Kind; });
    // An empty ID stands for the item's default icon.
    return found == IconIdByPackTypes.end() ? "" : found->IconId;
}

void SwarmsConfig::OnLoaded() {
    const FlyItem& fallback = _fallbackFlyItem;
    // Has to come before the loop, which copies these values without checking them again.
    if (!Fallback || fallback.UIProjectile.empty() || fallback.WorldProjectile.empty() || fallback.Limits.empty())
        throw JsonException("\"Fallback\" is missing, or \"FallbackFlyItem\" lacks a projectile or its limits");
    // Swarms are not copied. An entry without them uses `Fallback` in `UIFlyManager`, even if the
    // fallback entry has swarms of its own.
    for (FlyItem& item : _flyItems) {
        if (item.UIProjectile.empty()) item.UIProjectile = fallback.UIProjectile;
        if (item.WorldProjectile.empty()) item.WorldProjectile = fallback.WorldProjectile;
        if (item.Limits.empty()) item.Limits = fallback.Limits;
        // Lists are taken over whole or not at all: an entry with a single icon of its own gets
        // none of the fallback's icons.
        if (item.IconIdByPackTypes.empty()) item.IconIdByPackTypes = fallback.IconIdByPackTypes;
    }
}

const FlyItem& SwarmsConfig::GetItem(const ItemReference& item) const {
    // Searches from the back, so a later entry overrides an earlier one for the same item.
    const auto found = std::find_if(_flyItems.rbegin(), _flyItems.rend(),
                                    [&](const FlyItem& other) { return Contains(other.Items, item); });
    return found == _flyItems.rend() ? _fallbackFlyItem : *found;
}

const FlyProjectile* SwarmsConfig::GetFlyProjectile(const std::string& id) const {
    // Here the first entry with the ID counts, unlike in `GetItem`.
    const auto found = std::ranges::find(_flyProjectiles, id, &FlyProjectile::Id);
    return found == _flyProjectiles.end() ? nullptr : &*found;
}

}  // namespace Core
