#include "Core/Basics/Extensions/SceneExtensions.h"
#include "Core/Screens/Flies/FlyItemsSystem.h"
#include "Core/Screens/Flies/ItemAnchor.h"

namespace Core {

/// Lets each pack fly to the `ItemAnchor` of its item. Without such an anchor on the screen, nothing flies.
class UIFlyManager final : public Object, public IFlyItemSystem {
    DESCRIBED(UIFlyManager)
public:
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

/// Returns the position in `world` that is at the same place of the screen as `thing`. It follows a moving `thing`.
Spot SeenFrom(const SceneObject& thing, const SceneObject& world) {
    const Link own = &GetCamera(thing), other = &GetCamera(world);
    if (own == other) return thing;
    return Spot([place = Spot(thing), own, other] {
        return own && other ? other->ViewportToWorld(own->WorldToViewport(place.Position())) : place.Position();
    });
}

/// Returns the starting point of a pack in the coordinates of `world`, or nothing if its anchor does not exist.
std::optional<Vector2> StartOf(const Pack& pack, const Transaction& transaction, const SceneObject& world,
                               const SceneObject& canvas) {
    const TransactionContext* context = transaction.Context.get();
    if (transaction.Source == TransactionSource::ADMIN || dynamic_cast<const BasicTransactionContext*>(context))
        return GetCamera(world).ViewportToWorld({0.5f, 0.5f});
    if (const auto* place = dynamic_cast<const LocationTransactionContext*>(context)) return place->WorldPosition;
    if (const auto* place = dynamic_cast<const PositionTransactionContext*>(context))
        return ConvertWorldPosition(place->Position, canvas, world);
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
    const bool isInterface = item.UI && !isFromWorld;
    const BaseSceneAnchor* ground = isInterface ? nullptr : Find("fly.world");
    if (!isInterface && !ground) return {};
    SceneObject& world = isInterface ? *canvas : ground->Owner();
    const auto start = StartOf(pack, transaction, world, *canvas);
    if (!start) return {};

    const bool isFromPlace = dynamic_cast<const PositionTransactionContext*>(transaction.Context.get()) != nullptr;
    const auto own = isFromWorld ? item.LocationSwarm : isFromPlace ? item.PositionSwarm : nullptr;
    return AnimationData{.Projectile = isInterface ? item.UIProjectile : item.WorldProjectile,
                         .SwarmConfig = item.AnchorSwarm ? item.AnchorSwarm
                                        : own            ? own
                                                         : _config->Fallback,
                         .Source = *start,
                         .Target = SeenFrom(counter->Owner(), world),
                         .ItemReference = pack.Reference,
                         .OverrideIcon = item.OverrideIcon,
                         .IconId = item.GetIconIdByPackType(pack),
                         .Container = &world};
}

std::optional<Task<>> UIFlyManager::Process(const Pack& pack, const Transaction& transaction) {
    const bool isUnlimited = pack.Kind == PackKind::Unlimited;
    if ((!pack.IsCounted() && !isUnlimited) || pack.Value <= 0) return {};
    auto fly = GetAnimationData(pack, transaction);
    if (!fly) return {};
    std::vector<Task<>> flies;
    const auto* places = dynamic_cast<const ItemAnchor*>(Find(pack.Reference.Guid()));
    const int count = _config->GetItem(pack.Reference).GetLimit(isUnlimited ? 1 : pack.Value);
    for (; fly->Index < count; ++fly->Index) {
        if (places) fly->Target = SeenFrom(places->SlotOf(fly->Index), *fly->Container);
        flies.push_back(_flySystem->Play(*fly));
    }
    return WhenAll(std::move(flies));
}

}  // namespace Core
