/*
 * Plays the flight of one object from start to landing. `Play` unpacks the request, `Fly` takes an
 * instance from the pool and places it at the source, and `Move` runs the steps in order, each
 * from where the object is by then. A flight that cannot go on throws `Canceled`, which leaves
 * `Play` before it dispatches `FlyEvent`, so the event is sent only after all steps have
 * completed.
 */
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
    // Takes the flight by value, because it fills in the container and replaces the target on its
    // own copy.
    Task<> Fly(AnimationData flight, CancelToken token);
    Task<> Move(Link<SceneObject> projectile, AnimationData flight, CancelToken token);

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
    // Refers into `request`, which the coroutine keeps as its parameter, so `flight` can still be
    // read after the await.
    const auto& flight = std::any_cast<const AnimationData&>(request);
    co_await Fly(flight, std::move(token));
    _dispatcher->Dispatch(FlyEvent(flight.ItemReference));
}

Task<> AnimationDataController::Fly(AnimationData flight, CancelToken token) {
    if (!flight.Container) flight.Container = _flySystem->FlightCanvas();
    if (!flight.Container) throw Canceled();
    const Link<SceneObject> projectile = co_await _pool.Spawn(flight.Projectile, flight.Container.Get(), token);
    if (!projectile) throw Canceled();
    // Returns the instance to the pool on every way out, also when a step throws.
    const Finally despawn([&] {
        if (projectile) InstancePool::Despawn(projectile);
    });
    projectile->SetAsLastSibling();
    projectile->GetTransform().SetPosition(flight.Source.Position());
    projectile->GetTransform().SetRotation(flight.Source.Rotation());
    projectile->GetTransform().SetLocalScale(1);

    const Link<IFlyItem> view = projectile->Get<IFlyItem>();
    // Kept during the flight, so that a swarm loads the item only once.
    const auto item = IsReferenceExist(flight.ItemReference) ? flight.ItemReference.Load() : nullptr;
    if (view) {
        view->SetIcon(item && flight.OverrideIcon ? item->GetSpriteData(flight.IconId).Sprite : nullptr);
        view->OnFlyStart();
        PlayAudio(view->FlySound());
        // `GetVisualCenter` is root minus visible part. With the root at (5, 0) and the part at
        // (5, 2) it is (0, -2), so for a target at (0, 10) the root goes to (0, 8) and the part to
        // (0, 10). The old target is captured by copy, as the new one must not refer to itself.
        flight.Target = Spot([target = flight.Target, view] {
            return target.Position() + (view ? view->GetVisualCenter() : Vector2{});
        });
    }
    co_await Move(projectile, flight, token);
    if (view) PlayAudio(view->LandSound());
}

namespace {

/// Returns a vector of this length in the direction from one point to another. It is 0 if both points are the same.
Vector2 Towards(Vector2 from, Vector2 to, float length) {
    // From (0, 0) to (3, 4) with length 10, the distance is 5 and the result (6, 8). The length is
    // not capped, so the result can lie beyond `to`.
    const float distance = (to - from).Length();
    return distance > 0.00001f ? (to - from) * (length / distance) : Vector2{};
}

// Goals other than `Target` are fixed points, with random values drawn once per call. With cells
// of 50, `Around` with X 2 and Y -1 leads from (100, 100) to (200, 50).
Spot GoalOf(const SwarmStep& step, Vector2 from, const AnimationData& flight) {
    const float cell = CellLength(flight.Container.Get());
    switch (step.To) {
        case SwarmStep::Goal::Target: break;
        case SwarmStep::Goal::Around: return from + Vector2{step.X.Random(), step.Y.Random()} * cell;
        case SwarmStep::Goal::Center:
            return from + Towards(from, flight.Container->GetTransform().Position(), step.Length.Random() * cell);
        case SwarmStep::Goal::Aside:
            return from + Matrix::Of({}, step.Angle.Random(), {1, 1}) *
                              Towards(from, flight.Target.Position(), step.Length.Random() * cell);
    }
    return flight.Target;
}

}  // namespace

/// The effect of a step fades out if the step completes, and is removed at once if it does not.
Task<> AnimationDataController::Move(Link<SceneObject> projectile, AnimationData flight, CancelToken token) {
    for (const SwarmStep& step : flight.SwarmConfig->Animations) {
        auto effect = step.Effect.empty() ? nullptr : _effects->Play(step.Effect, *projectile);
        const Finally kill([&] {
            if (effect) effect->Kill();
        });
        const Spot goal = GoalOf(step, projectile->GetTransform().Position(), flight);
        // With `Delay` 0.1, the object with index 3 waits 0.3 seconds, or 0.1 with `FixedDelay`.
        const float delay = step.Delay * static_cast<float>(step.FixedDelay ? 1 : flight.Index);
        co_await LerpTo(*projectile, goal, step.Animation, delay).Until(token);
        if (!projectile) throw Canceled();
        // Empties `effect` first, so that `kill`, which sees the same variable at the end of this
        // pass, does not cut off the fade-out.
        if (effect) std::exchange(effect, nullptr)->Complete().Forget();
    }
}

}  // namespace Core
