#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Core/Basics/Random/Range.h"
#include "Core/Player/Items/Pack.h"
#include "Core/Widgets/Effects/LerpAnimation.h"

namespace Core {

/// One movement of a fly on its way to its counter. Lengths are cells of the board, as large as there also in the
/// interface.
struct SwarmStep {
    DESCRIBED_STRUCT(SwarmStep)
    enum class Goal {
        Target,  ///< the counter
        Around,  ///< `X` and `Y` from where it is
        Center,  ///< so far towards the middle of the screen
        Aside    ///< so far, with an angle between it and the way to the counter: 180 is away from it
    };
    Goal To = Goal::Target;
    RangeFloat X;
    RangeFloat Y;
    RangeFloat Length;
    RangeFloat Angle;

    std::shared_ptr<const LerpAnimation> Animation;
    float Delay = 0;          ///< in seconds: the first of a swarm waits for none, the second once, the third twice
    bool FixedDelay = false;  ///< all of them wait once
    std::string Effect;       ///< plays meanwhile, by the address of its template
};

/// The way of a swarm: one movement after another.
class SwarmConfig final : public DataAsset {
    DESCRIBED(SwarmConfig)
public:
    int Limit = 10;  ///< for those who don't count by the item's own limits
    std::vector<SwarmStep> Animations;
};

/// So many fly for an amount between these two.
struct LimitRange {
    DESCRIBED_STRUCT(LimitRange)
    int Min = 0;
    int Max = 0;  ///< 0 is no limit
    int Amount = 0;
};

/// Packs of this kind show another of the item's pictures.
struct IconIdByPackType {
    DESCRIBED_STRUCT(IconIdByPackType)
    Pack PackType;  ///< only its kind matters
    std::string IconId;
};

/// How an item flies. What it doesn't say is as for all others.
struct FlyItem {
    DESCRIBED_STRUCT(FlyItem)
    std::vector<ItemReference> Items;
    bool UI = true;               ///< over the interface; otherwise in the world beneath it, as sprites of that
    std::string UIProjectile;     ///< the template of one fly
    std::string WorldProjectile;  ///< the same in the world

    // ---- Its way; without any, that of all items ----

    std::shared_ptr<const SwarmConfig> AnchorSwarm;    ///< wherever it comes from
    std::shared_ptr<const SwarmConfig> PositionSwarm;  ///< from a place on the screen
    std::shared_ptr<const SwarmConfig> LocationSwarm;  ///< from a place in the world
    std::map<std::string, std::shared_ptr<const SwarmConfig>> CustomSwarms;
    std::shared_ptr<const SwarmConfig> GetCustomSwarm(const std::string& name) const;  ///< or null

    std::vector<LimitRange> Limits;
    int GetLimit(int64_t amount) const;

    bool OverrideIcon = true;  ///< each shows the picture of the item, and not that of its template
    std::vector<IconIdByPackType> IconIdByPackTypes;
    std::string GetIconIdByPackType(const Pack& pack) const;
};

/// A fly that belongs to no item, and its way.
struct FlyProjectile {
    DESCRIBED_STRUCT(FlyProjectile)
    std::string Id;
    std::string Projectile;
    std::shared_ptr<const Core::SwarmConfig> SwarmConfig;
};

/// How everything flies.
class SwarmsConfig final : public DataAsset {
    DESCRIBED(SwarmsConfig)
public:
    std::shared_ptr<const SwarmConfig> Fallback;
    const FlyItem& GetItem(const ItemReference& item) const;             ///< the last one that names it counts
    const FlyProjectile* GetFlyProjectile(const std::string& id) const;  ///< or null
    void OnLoaded() override;

private:
    FlyItem _fallbackFlyItem;
    std::vector<FlyItem> _flyItems;
    std::vector<FlyProjectile> _flyProjectiles;
};

}  // namespace Core

template<>
inline constexpr auto Engine::NamesOf<Core::SwarmStep::Goal> = Engine::Names<Core::SwarmStep::Goal>({
    {Core::SwarmStep::Goal::Target, "Target"},
    {Core::SwarmStep::Goal::Around, "Around"},
    {Core::SwarmStep::Goal::Center, "Center"},
    {Core::SwarmStep::Goal::Aside, "Aside"},
});
