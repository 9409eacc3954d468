#include "Core/Screens/Flies/FlySystem.h"

#include "Core/Basics/Random/Random.h"
#include "Engine/Scene/Scene.h"

namespace Core {

DESCRIBE(UIFlyItem) {
    is.A<Component>();
    is.Stored<&UIFlyItem::Icon>("Icon");
    is.Stored<&UIFlyItem::LandSound>("LandSound");
}
DESCRIBE(FlySystem) {
    is.A<IGameStateContainer>();
    is.Marked(Service{});
    is.Injected<&FlySystem::_uiManager, &FlySystem::_effects, &FlySystem::_dispatcher>();
}

SceneObject* FlySystem::Sky() {
    SceneObject* canvas = _uiManager->GetCanvas(UILayer::UI);
    if (_sky || !canvas) return _sky.Get();
    _sky = &Current<Scene>().Create("Flies", canvas);
    _sky->GetTransform().Stretch();
    auto& own = _sky->Add<Canvas>();
    own.SortingLayer = canvas->Get<Canvas>()->SortingLayer;
    own.SortingOrder = 100;  // windows have 0, and the counters that they leave bright 50
    return _sky.Get();
}

Task<> FlySystem::Play(AnimationData fly, CancelToken token) {
    const CancelSource end{_flying.Token(), token};
    try {
        co_await Fly(fly, end.Token());
        _dispatcher->Dispatch(FlyEvent(fly.ItemReference));
    } catch (const Canceled&) {
    } catch (...) { Log::Exception(std::current_exception()); }
}

Task<> FlySystem::Fly(AnimationData fly, CancelToken token) {
    if (!fly.Container) fly.Container = Sky();
    if (!fly.Container) throw Canceled();
    const Link<SceneObject> thing = co_await _pool.Spawn(fly.Projectile, fly.Container.Get(), token);
    if (!thing) throw Canceled();
    const Finally land([&] {
        if (thing) InstancePool::Despawn(thing);
    });
    thing->SetAsLastSibling();
    thing->GetTransform().SetPosition(fly.Source.Position());
    thing->GetTransform().SetRotation(fly.Source.Rotation());
    thing->GetTransform().SetLocalScale(1);
    if (auto* group = thing->Get<CanvasGroup>()) group->Alpha = 0;  // while it waits for its turn

    const Link<UIFlyItem> view = thing->Get<UIFlyItem>();
    const auto item = IsReferenceExist(fly.ItemReference) ? fly.ItemReference.Load() : nullptr;  // once for the swarm
    if (view && view->Icon && item) view->Icon->sprite = item->GetSpriteData(fly.IconId).sprite;
    co_await Move(thing, fly, token);
    if (view) PlayAudio(view->LandSound);
}

namespace {

Vector2 Towards(Vector2 from, Vector2 to, float length) {
    const float distance = (to - from).Length();
    return distance > 0.00001f ? (to - from) * (length / distance) : Vector2{};
}

Spot GoalOf(const SwarmStep& step, Vector2 from, const AnimationData& fly) {
    const float cell = CellLength(fly.Container.Get());
    switch (step.To) {
        case SwarmStep::Goal::Target: break;
        case SwarmStep::Goal::Around: return from + Vector2{step.X.Random(), step.Y.Random()} * cell;
        case SwarmStep::Goal::Center:
            return from + Towards(from, fly.Container->GetTransform().Position(), step.Length.Random() * cell);
        case SwarmStep::Goal::Aside:
            return from + Matrix::Of({}, step.Angle.Random(), {1, 1}) *
                              Towards(from, fly.Target.Position(), step.Length.Random() * cell);
    }
    return fly.Target;
}

}  // namespace

/// What follows it stays for a moment when it arrives, and goes at once when it doesn't.
Task<> FlySystem::Move(Link<SceneObject> thing, AnimationData fly, CancelToken token) {
    for (const SwarmStep& step : fly.SwarmConfig->Animations) {
        auto effect = step.Effect.empty() ? nullptr : _effects->Play(step.Effect, *thing);
        const Finally kill([&] {
            if (effect) effect->Kill();
        });
        const Spot goal = GoalOf(step, thing->GetTransform().Position(), fly);
        const float delay = step.Delay * static_cast<float>(step.FixedDelay ? 1 : fly.Index);
        co_await LerpTo(*thing, goal, step.Animation, delay).Until(token);
        if (!thing) throw Canceled();
        if (effect) std::exchange(effect, nullptr)->Complete().Forget();
    }
}

}  // namespace Core
