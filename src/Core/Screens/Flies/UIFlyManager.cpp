#include "Core/Screens/Flies/UIFlyManager.h"

#include "Core/Basics/Extensions/SceneExtensions.h"
#include "Core/Screens/Flies/ItemAnchor.h"

namespace Core {

DESCRIBE(UIFlyManager) {
    is.Marked(Service{});
    is.Injected<&UIFlyManager::_flySystem, &UIFlyManager::_config>();
    is.On<&UIFlyManager::OnTransaction>(TransactionEvent::COMPLETE, -1);  // before counters ask what flies to them
}

namespace {

/// Where a pack comes from, in the world of the interface.
std::optional<Vector2> StartOf(const Pack& pack, const TransactionContext& context, const SceneObject& sky) {
    if (const auto* place = dynamic_cast<const PositionTransactionContext*>(&context)) return place->Position;
    const auto* anchors = dynamic_cast<const AnchorContext*>(&context);
    const BaseSceneAnchor* anchor =
        anchors ? Current<AnchorManager>().GetAnchor(anchors->GetAnchor(pack.Reference.Guid())) : nullptr;
    if (!anchor) return {};
    return ConvertWorldPosition(anchor->GetTransform().Position(), anchor->Owner(), sky);
}

}  // namespace

Task<> UIFlyManager::Process(const Transaction& transaction) {
    std::vector<Task<>> flights;
    for (const Pack& pack : transaction.Packs) {
        const bool canFly = pack.IsCounted() || pack.Kind == PackKind::Unlimited;
        if (canFly && pack.Value > 0) flights.push_back(Fly(pack, transaction.Context));
    }
    return WhenAll(std::move(flights));
}

Task<> UIFlyManager::Fly(Pack pack, std::shared_ptr<TransactionContext> context) {
    const TaskSource<> landed;  // ends with this coroutine, whatever happens
    context->AddAnimationSource(pack.Reference, landed.GetTask());
    if (context->AnimationSource) co_await context->AnimationSource->GetTask();

    const SceneObject* sky = _flySystem->Sky();
    const BaseSceneAnchor* counter = Current<AnchorManager>().GetAnchor(pack.Reference.Guid());
    const auto start = sky ? StartOf(pack, *context, *sky) : std::nullopt;
    if (!counter || !start) co_return;
    const FlyItem& item = _config->GetItem(pack.Reference);
    const bool isUnlimited = pack.Kind == PackKind::Unlimited;
    AnimationData fly{.Projectile = item.UIProjectile,
                      .SwarmConfig = item.AnchorSwarm,
                      .Source = *start,
                      .Target = counter->Owner(),
                      .ItemReference = pack.Reference,
                      .IconId = isUnlimited ? "unlimited" : ""};
    std::vector<Task<>> flies;
    const auto* places = dynamic_cast<const ItemAnchor*>(counter);
    for (const int count = item.GetLimit(isUnlimited ? 1 : pack.Value); fly.Index < count; ++fly.Index) {
        if (places) fly.Target = places->PlaceOf(fly.Index);
        flies.push_back(_flySystem->Play(fly));
    }
    co_await WhenAll(std::move(flies));
}

}  // namespace Core
