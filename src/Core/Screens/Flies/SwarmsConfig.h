#pragma once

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

/// How an item flies. What it doesn't say is as for all others.
struct FlyItem {
    DESCRIBED_STRUCT(FlyItem)
    std::vector<ItemReference> Items;
    std::string UIProjectile;  ///< the template of one fly
    std::shared_ptr<const SwarmConfig> AnchorSwarm;
    std::vector<LimitRange> Limits;

    int GetLimit(int64_t amount) const;
};

/// How everything flies.
class SwarmsConfig final : public DataAsset {
    DESCRIBED(SwarmsConfig)
public:
    const FlyItem& GetItem(const ItemReference& item) const;
    void OnLoaded() override;

private:
    FlyItem _fallback;
    std::vector<FlyItem> _flyItems;
};

}  // namespace Core

template<>
inline constexpr auto Engine::NamesOf<Core::SwarmStep::Goal> = Engine::Names<Core::SwarmStep::Goal>({
    {Core::SwarmStep::Goal::Target, "Target"},
    {Core::SwarmStep::Goal::Around, "Around"},
    {Core::SwarmStep::Goal::Center, "Center"},
    {Core::SwarmStep::Goal::Aside, "Aside"},
});
