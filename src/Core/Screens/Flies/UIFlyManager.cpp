/*
 * Turns a received pack into a swarm of flights to the counter of its item. `Process` rejects
 * packs that cannot be counted, `GetAnimationData` works out the start, target, template and
 * movements that the swarm shares, and `Process` then plays one copy per object. Start and target
 * are both converted to the coordinates of the parent in which the objects fly, either the flight
 * canvas or the object of the "fly.world" anchor.
 */
#include "Core/Basics/SceneExtensions.h"
#include "Core/Screens/Flies/FlyItemsSystem.h"
#include "Core/Screens/Flies/ItemAnchor.h"

namespace Core {

/// Lets each pack fly to the `ItemAnchor` of its item. Without such an anchor on the screen, nothing flies.
class UIFlyManager final : public Object, public IFlyItemSystem {
    DESCRIBED(UIFlyManager)
public:
    // A system that should get packs before this one needs a number below 1.
    int Priority() const override { return 1; }
    std::optional<Task<>> Process(const Pack& pack, const Transaction& transaction) override;

private:
    void InitializeSystem(FlyItemsSystem* system) { system->Register(*this); }
    std::optional<AnimationData> GetAnimationData(const Pack& pack, const Transaction& transaction) const;

    FlySystem* _flySystem = nullptr;
    SwarmsConfig* _config = nullptr;
};
DESCRIBE(UIFlyManager) {
    is.A<IFlyItemSystem>();
    is.Marked(Service{});
    is.Injected<&UIFlyManager::_flySystem, &UIFlyManager::_config>();
    is.InjectedBy<&UIFlyManager::InitializeSystem>();
}

namespace {

const BaseSceneAnchor* Find(const std::string& anchor) { return Current<AnchorManager>().GetAnchor(anchor); }

/// Returns the position in `world` that appears at the same point of the screen as `object`. It follows the object.
Spot SeenFrom(const SceneObject& object, const SceneObject& world) {
    // The two cameras may show the same place at different points. A counter that its camera shows
    // at (0.9, 0.95) of the viewport becomes the position that the world's camera shows at (0.9,
    // 0.95).
    const Link camera = &GetCamera(object), worldCamera = &GetCamera(world);
    if (camera == worldCamera) return object;
    return Spot([original = Spot(object), camera, worldCamera] {
        // If a camera disappears during the flight, the position is used unconverted, so the
        // flight still has a target.
        if (!camera || !worldCamera) return original.Position();
        return worldCamera->ViewportToWorld(camera->WorldToViewport(original.Position()));
    });
}

/// Returns the starting point of a pack in the coordinates of `world`, or nothing if its anchor does not exist.
std::optional<Vector2> StartOf(const Pack& pack, const Transaction& transaction, const SceneObject& world,
                               const SceneObject& canvas) {
    const TransactionContext* context = transaction.Context.get();
    // Without a place of origin, the pack starts in the middle of the view. This comes first, so
    // it also applies to an `ADMIN` transaction whose context has a position.
    if (transaction.Source == TransactionSource::ADMIN || dynamic_cast<const BasicTransactionContext*>(context))
        return GetCamera(world).ViewportToWorld({0.5f, 0.5f});
    if (const auto* location = dynamic_cast<const LocationTransactionContext*>(context)) return location->WorldPosition;
    if (const auto* position = dynamic_cast<const PositionTransactionContext*>(context))
        return ConvertWorldPosition(position->Position, canvas, world);
    // The cast gives null for a different context, and then there is no start and no flight.
    const auto* anchors = dynamic_cast<const AnchorContext*>(context);
    const BaseSceneAnchor* anchor = anchors ? Find(anchors->GetAnchor(pack.Reference.Guid())) : nullptr;
    if (!anchor) return {};
    return ConvertWorldPosition(anchor->GetTransform().Position(), anchor->Owner(), world);
}

}  // namespace

std::optional<AnimationData> UIFlyManager::GetAnimationData(const Pack& pack, const Transaction& transaction) const {
    const BaseSceneAnchor* counter = Find(pack.Reference.Guid());
    SceneObject* canvas = _flySystem->FlightCanvas();
    if (!counter || !canvas) return {};

    const FlyItem& item = _config->GetItem(pack.Reference);
    const bool isFromWorld = dynamic_cast<const LocationTransactionContext*>(transaction.Context.get()) != nullptr;
    // A pack that starts in the world also flies there, even if its item is set to fly in the
    // interface.
    const bool isInterface = item.UI && !isFromWorld;
    const BaseSceneAnchor* worldAnchor = isInterface ? nullptr : Find("fly.world");
    if (!isInterface && !worldAnchor) return {};
    SceneObject& world = isInterface ? *canvas : worldAnchor->Owner();
    const auto start = StartOf(pack, transaction, world, *canvas);
    if (!start) return {};

    const bool isFromScreen = dynamic_cast<const PositionTransactionContext*>(transaction.Context.get()) != nullptr;
    // The most general swarm has priority: `AnchorSwarm` hides the two that depend on the start,
    // and `Fallback` is used only if none applies.
    auto swarm = item.AnchorSwarm;
    if (!swarm && isFromWorld) swarm = item.LocationSwarm;
    if (!swarm && isFromScreen) swarm = item.PositionSwarm;
    if (!swarm) swarm = _config->Fallback;
    return AnimationData{.Projectile = isInterface ? item.UIProjectile : item.WorldProjectile,
                         .SwarmConfig = std::move(swarm),
                         .Source = *start,
                         .Target = SeenFrom(counter->Owner(), world),
                         .ItemReference = pack.Reference,
                         .OverrideIcon = item.OverrideIcon,
                         .IconId = item.GetIconIdByPackType(pack),
                         .Container = &world};
}

std::optional<Task<>> UIFlyManager::Process(const Pack& pack, const Transaction& transaction) {
    const bool isUnlimited = pack.Kind == PackKind::Unlimited;
    // Returning nothing, here and below, lets the next system try the pack.
    if ((!pack.IsCounted() && !isUnlimited) || pack.Value <= 0) return {};
    auto flight = GetAnimationData(pack, transaction);
    if (!flight) return {};
    std::vector<Task<>> flights;
    // Only an `ItemAnchor` has slots. With another kind of anchor, all objects keep the common
    // target.
    const auto* anchor = dynamic_cast<const ItemAnchor*>(Find(pack.Reference.Guid()));
    // The value of an unlimited pack is not used as an amount; it is looked up as 1.
    const int count = _config->GetItem(pack.Reference).GetLimit(isUnlimited ? 1 : pack.Value);
    // The index is both the loop counter and part of the data. Each request holds its own copy, so
    // for a count of 3 the objects keep the numbers 0, 1 and 2, which set their slots and delays.
    for (; flight->Index < count; ++flight->Index) {
        if (anchor) flight->Target = SeenFrom(anchor->SlotOf(flight->Index), *flight->Container);
        flights.push_back(_flySystem->Play(*flight));
    }
    // Even with a count of 0 this returns a task, so the pack counts as handled and no other
    // system is tried.
    return WhenAll(std::move(flights));
}

}  // namespace Core
