#include "Core/Screens/Flies/SwarmsConfig.h"

#include <fmt/format.h>

#include <algorithm>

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
    is.Stored<&SwarmStep::Effect>("Effect");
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
DESCRIBE(FlyItem) {
    is.Stored<&FlyItem::Items>("Items");
    is.Stored<&FlyItem::UIProjectile>("UIProjectile");
    is.Stored<&FlyItem::AnchorSwarm>("AnchorSwarm");
    is.Stored<&FlyItem::Limits>("Limits");
}
DESCRIBE(SwarmsConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/flies"});
    is.Stored<&SwarmsConfig::_fallback>("Fallback");
    is.Stored<&SwarmsConfig::_flyItems>("FlyItems");
}

int FlyItem::GetLimit(int64_t amount) const {
    for (const LimitRange& range : Limits) {
        if (range.Min <= amount && (amount <= range.Max || range.Max == 0)) return range.Amount;
    }
    Log::Error(fmt::format("[FlyItem] can't get limit {}", amount));
    return Limits.front().Amount;
}

void SwarmsConfig::OnLoaded() {
    if (_fallback.UIProjectile.empty() || !_fallback.AnchorSwarm || _fallback.Limits.empty())
        throw JsonException("\"Fallback\" must say everything");
    for (FlyItem& item : _flyItems) {
        if (item.UIProjectile.empty()) item.UIProjectile = _fallback.UIProjectile;
        if (!item.AnchorSwarm) item.AnchorSwarm = _fallback.AnchorSwarm;
        if (item.Limits.empty()) item.Limits = _fallback.Limits;
    }
}

const FlyItem& SwarmsConfig::GetItem(const ItemReference& item) const {
    const auto found =
        std::ranges::find_if(_flyItems, [&](const FlyItem& one) { return std::ranges::count(one.Items, item) > 0; });
    return found == _flyItems.end() ? _fallback : *found;
}

}  // namespace Core
