#include "Core/Basics/Random/Random.h"
#include "Core/Screens/Flies/FlyItem.h"
#include "Core/Screens/Flies/FlySystem.h"
#include "Core/Widgets/Effects/Effects.h"

namespace Core {

/// Plays flights described by `AnimationData`: moves an object through the steps of its `SwarmConfig`.
class AnimationDataController final : public Object, public IAnimatorController {
    DESCRIBED(AnimationDataController)
public:
    const std::type_info& AnimatorType() const override { return typeid(AnimationData); }
    Task<> Play(std::any request, CancelToken token) override;

private:
    void Initialize(FlySystem* flySystem);
    Task<> Fly(AnimationData fly, CancelToken token);
    Task<> Move(Link<SceneObject> thing, AnimationData fly, CancelToken token);

    FlySystem* _flySystem = nullptr;
    EffectsManager* _effects = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    InstancePool _pool;
};
DESCRIBE(AnimationDataController) {
    is.A<IAnimatorController>();
    is.Marked(Service{});
    is.Injected<&AnimationDataController::_effects, &AnimationDataController::_dispatcher>();
    is.InjectedBy<&AnimationDataController::Initialize>();
}

void AnimationDataController::Initialize(FlySystem* flySystem) {
    _flySystem = flySystem;
    _flySystem->Install(*this);
}

Task<> AnimationDataController::Play(std::any request, CancelToken token) {
    const auto& fly = std::any_cast<const AnimationData&>(request);
    co_await Fly(fly, std::move(token));
    _dispatcher->Dispatch(FlyEvent(fly.ItemReference));
}

Task<> AnimationDataController::Fly(AnimationData fly, CancelToken token) {
    if (!fly.Container) fly.Container = _flySystem->FlightCanvas();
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

    const Link<IFlyItem> view = thing->Get<IFlyItem>();
    // Kept during the flight, so that a swarm loads the item only once.
    const auto item = IsReferenceExist(fly.ItemReference) ? fly.ItemReference.Load() : nullptr;
    if (view) {
        view->SetIcon(item && fly.OverrideIcon ? item->GetSpriteData(fly.IconId).Sprite : nullptr);
        view->OnFlyStart();
        PlayAudio(view->FlySound());
        fly.Target = Spot(
            [target = fly.Target, view] { return target.Position() + (view ? view->GetVisualCenter() : Vector2{}); });
    }
    co_await Move(thing, fly, token);
    if (view) PlayAudio(view->LandSound());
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

/// The effect of a step fades out if the step completes, and is removed at once if it does not.
Task<> AnimationDataController::Move(Link<SceneObject> thing, AnimationData fly, CancelToken token) {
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
