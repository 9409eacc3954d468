#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Core/Basics/Random/Range.h"
#include "Core/Player/Items/Pack.h"
#include "Core/Widgets/Effects/LerpAnimation.h"

namespace Core {

/// One movement of a flying object on its way to the target. Lengths are in board cells, which look equally large in
/// the interface.
struct SwarmStep {
    DESCRIBED_STRUCT(SwarmStep)
    enum class Goal {
        Target,  ///< the target of the flight, usually a counter
        Around,  ///< an offset of `X` and `Y` from the current position
        Center,  ///< `Length` towards the middle of the screen
        Aside    ///< `Length` at an `Angle` to the direction of the target: 180 is away from it
    };
    Goal To = Goal::Target;
    RangeFloat X;
    RangeFloat Y;
    RangeFloat Length;
    RangeFloat Angle;

    std::shared_ptr<const LerpAnimation> Animation;
    float Delay = 0;          ///< in seconds, multiplied by the object's number in its swarm, from 0
    bool FixedDelay = false;  ///< uses the same `Delay` for all objects of the swarm
    std::string Effect;       ///< address of an effect to play during the movement; may be empty
};

/// The movements of each object in a swarm, played one after another.
class SwarmConfig final : public DataAsset {
    DESCRIBED(SwarmConfig)
public:
    int Limit = 10;  ///< maximum number of objects for flights that are not described by a `FlyItem`
    std::vector<SwarmStep> Animations;
};

/// The number of flying objects for packs with an amount from `Min` to `Max`.
struct LimitRange {
    DESCRIBED_STRUCT(LimitRange)
    int Min = 0;
    int Max = 0;  ///< 0 for no limit
    int Amount = 0;
};

/// Selects another icon of the item for packs of one kind.
struct IconIdByPackType {
    DESCRIBED_STRUCT(IconIdByPackType)
    Pack PackType;  ///< only its kind matters
    std::string IconId;
};

/// How certain items fly. Missing templates, limits and icons are taken from "FallbackFlyItem".
struct FlyItem {
    DESCRIBED_STRUCT(FlyItem)
    std::vector<ItemReference> Items;
    bool UI = true;               ///< in the interface; otherwise in the world, as sprites
    std::string UIProjectile;     ///< template of one flying object in the interface
    std::string WorldProjectile;  ///< template of one flying object in the world

    // ---- Movements; by default, `SwarmsConfig::Fallback` ----

    std::shared_ptr<const SwarmConfig> AnchorSwarm;    ///< for all flights, whatever their start
    std::shared_ptr<const SwarmConfig> PositionSwarm;  ///< for flights that start at a position on the screen
    std::shared_ptr<const SwarmConfig> LocationSwarm;  ///< for flights that start at a position in the world
    std::map<std::string, std::shared_ptr<const SwarmConfig>> CustomSwarms;
    std::shared_ptr<const SwarmConfig> GetCustomSwarm(const std::string& name) const;  ///< null if there is none

    std::vector<LimitRange> Limits;
    int GetLimit(int64_t amount) const;

    bool OverrideIcon = true;  ///< shows the item's icon instead of the template's
    std::vector<IconIdByPackType> IconIdByPackTypes;
    std::string GetIconIdByPackType(const Pack& pack) const;
};

/// A flying object that code selects by an ID instead of an item.
struct FlyProjectile {
    DESCRIBED_STRUCT(FlyProjectile)
    std::string Id;
    std::string Projectile;
    std::shared_ptr<const Core::SwarmConfig> SwarmConfig;
};

/// The settings of all flights.
class SwarmsConfig final : public DataAsset {
    DESCRIBED(SwarmsConfig)
public:
    std::shared_ptr<const SwarmConfig> Fallback;
    const FlyItem& GetItem(const ItemReference& item) const;  ///< if several entries have the item, the last one counts
    const FlyProjectile* GetFlyProjectile(const std::string& id) const;  ///< null if there is none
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
