/*
 * Plays effects from pooled templates at a target and removes them again. For each effect the
 * manager starts two tasks: one keeps it listed until its completion and then dispatches the
 * event, the other spawns the view and waits out its duration. Both ways of ending an effect lead
 * to Effect::Kill, which cancels the waits, returns the instance to its pool and completes the
 * effect.
 */
#include "Core/Widgets/Effects/Effects.h"

#include <limits>

#include "Engine/Assets/Assets.h"
#include "Engine/Graphics/ParticleSystem.h"

namespace Core {

DESCRIBE(EffectView) {
    is.A<Component>();
    is.Stored<&EffectView::Duration>("Duration");
    is.Stored<&EffectView::CompleteDuration>("CompleteDuration");
    is.Stored<&EffectView::IsBehind>("IsBehind");
    is.Stored<&EffectView::FollowsPosition>("FollowsPosition");
    is.Stored<&EffectView::FollowsRotation>("FollowsRotation");
    is.Stored<&EffectView::FollowsScale>("FollowsScale");
    is.Stored<&EffectView::OnlyOnce>("OnlyOnce");
}
DESCRIBE(Effect) {}
DESCRIBE(EffectsManager) {
    is.A<IGameStateContainer>();
    is.Marked(Service{});
    is.Injected<&EffectsManager::_dispatcher>();
}

// ---- The view ------------------------------------------------------------------------------------------------------

void EffectView::SetTarget(const Spot& target) {
    _target = target;
    Follow();
}

void EffectView::StopAtTarget() {
    OnLateUpdate();  // the target may have moved in this frame
    // With no object as target, OnLateUpdate stops following, and the view stays here while its
    // last particles fade.
    _target = {};
    for (auto* particles : Owner().GetAllInChildren<ParticleSystem>()) particles->Stop();
}

void EffectView::OnLateUpdate() {
    if (!OnlyOnce && _target.GetObject()) Follow();
}

/// Removes all particles, which would otherwise reappear when the view is reused.
void EffectView::OnDisabled() {
    for (auto* particles : Owner().GetAllInChildren<ParticleSystem>(IncludeInactive)) particles->Clear();
}

void EffectView::Follow() {
    Transform& transform = GetTransform();
    if (FollowsPosition) transform.SetPosition(_target.Position());
    if (FollowsRotation) transform.SetRotation(_target.Rotation());
    const SceneObject* parent = _target.GetObject() ? Owner().Parent() : nullptr;  // at a fixed point, the scale is 1
    // Divides out the parent's scale: a target of scale 2 under a parent of scale 0.5 needs the
    // local scale 4.
    if (FollowsScale)
        transform.SetLocalScale(_target.Scale() / (parent ? parent->GetTransform().Scale() : Vector2{1, 1}));
}

// ---- One effect ----------------------------------------------------------------------------------------------------

Task<> Effect::Play(InstancePool* pool, CancelToken token) {
    // Runs on every way out, even if nothing was spawned, so whoever awaits Completion goes on.
    const Finally kill([this] { Kill(); });
    const CancelSource life{_life.Token(), token};
    SceneObject* parent = Target.GetObject() ? Target.GetObject()->Parent() : nullptr;
    const Link<SceneObject> instance = co_await pool->Spawn(Key, parent, life.Token());
    if (!instance) co_return;
    _view = &instance->GetOrAdd<EffectView>();
    // The target may have changed its parent during the spawn, and an index only has meaning among
    // the same siblings. Over a target at 3 the effect goes to 4, behind it to 3.
    if (const SceneObject* object = Target.GetObject(); object && object->Parent() == instance->Parent())
        instance->SetSiblingIndex(object->SiblingIndex() + (_view->IsBehind ? 0 : 1));
    _view->SetTarget(Target);
    const CancelSource end{life.Token(), _view->LifeToken()};
    // Without a Duration only a token ends this wait.
    co_await Delay(_view->Duration.value_or(std::numeric_limits<float>::infinity()), end.Token());
}

void Effect::SetTarget(const Spot& target) {
    if (_view) _view->SetTarget(target);
}

Task<> Effect::Complete() {
    const Finally kill([this] { Kill(); });
    if (!_view) co_return;
    _view->StopAtTarget();
    // Kill cuts this short, and so does the Duration in Play, which keeps running meanwhile.
    co_await Delay(_view->CompleteDuration, _life.Token());
}

void Effect::Kill() {
    _life.Cancel();
    // Kill can run again, as Play and Complete both end with it; the exchange lets only the first
    // call despawn the view.
    if (const auto view = std::exchange(_view, nullptr)) InstancePool::Despawn(&view->Owner());
    _completion.TrySet();
}

// ---- All effects ---------------------------------------------------------------------------------------------------

std::shared_ptr<Effect> EffectsManager::Play(std::string key, const Spot& target, CancelToken token) {
    const auto effect = std::make_shared<Effect>(std::move(key), target);
    if (!Current<Assets>().Has(effect->Key)) {
        if (!effect->Key.empty()) Log::Error("There's no registered effect with key {}", effect->Key);
        // Completes the effect for its caller; as it was never observed, no event follows.
        effect->Kill();
        return effect;
    }
    // Comes before Play, so that the effect is already listed if it ends at once.
    Observe(effect).Forget();
    const bool isInterface = target.GetObject() && target.GetObject()->GetTransform().HasRect();
    effect->Play(isInterface ? &_pool : &_worldPool, std::move(token)).Forget();
    return effect;
}

Task<> EffectsManager::Observe(std::shared_ptr<Effect> effect) {
    _playing.push_back(effect);
    co_await effect->Completion();
    std::erase(_playing, effect);
    _dispatcher->Dispatch(EffectEvent(effect));
}

void EffectsManager::Kill(std::string_view key, const Spot& target) {
    // Works on a copy, since a killed effect is erased from _playing by Observe, possibly during
    // this loop.
    for (const auto& effect : std::vector(_playing)) {
        if (effect->Key == key && effect->Target == target) effect->Kill();
    }
}

void EffectsManager::KillAll() {
    for (const auto& effect : std::vector(_playing)) effect->Kill();
}

void EffectsManager::Clear() {
    // Running effects hand their instances back before the pools are emptied.
    KillAll();
    _pool.Clear();
    _worldPool.Clear();
}

}  // namespace Core
