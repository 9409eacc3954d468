#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Core/Basics/Pool/InstancePool.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Widgets/Effects/Spot.h"

namespace Core {

/// Defines how long an effect, such as a trail or sparks, lasts and how it follows its target. Belongs on the root of
/// the effect's template.
class EffectView final : public Component {
    DESCRIBED(EffectView)
public:
    std::optional<float> Duration;  ///< in seconds; by default, until code ends the effect
    float CompleteDuration = 0;     ///< seconds for which it stays visible after `Effect::Complete`
    bool IsBehind = false;          ///< drawn beneath the target instead of above it

    bool FollowsPosition = true;
    bool FollowsRotation = true;
    bool FollowsScale = true;
    bool OnlyOnce = false;  ///< moves to the target at the start, but does not follow it

    void SetTarget(const Spot& target);
    void StopAtTarget();  ///< stops following the target and emitting particles

    void OnLateUpdate() override;
    void OnDisabled() override;

private:
    void Follow();
    Spot _target;
};

/// A running effect.
class Effect final : public Object {
    DESCRIBED(Effect)
public:
    Effect(std::string key, const Spot& target) : Key(std::move(key)), Target(target) {}
    const std::string Key;  ///< address of its template
    const Spot Target;      ///< the initial target

    bool IsCompleted() const { return _completion.HasEnded(); }
    Task<> Completion() const { return _completion.GetTask(); }

    void SetTarget(const Spot& target);
    Task<> Complete();  ///< stops following the target, fades out and ends
    void Kill();        ///< removes it at once

private:
    friend class EffectsManager;
    Task<> Play(InstancePool* pool, CancelToken token);

    Link<EffectView> _view;
    const CancelSource _life;
    const TaskSource<> _completion;
};

/// Raised when an effect has been removed, for whatever reason.
class EffectEvent final : public Event {
public:
    static constexpr std::string_view KILLED = "EffectEvent.KILLED";
    explicit EffectEvent(std::shared_ptr<const Core::Effect> effect) : Event(KILLED), Effect(std::move(effect)) {}
    const std::shared_ptr<const Core::Effect> Effect;
};

/// Plays effects, which are templates with an `EffectView`. They are removed when the game state ends.
///
///     _effects->Play("home/step-done", *_stepPanel);
class EffectsManager final : public Object, public IGameStateContainer {
    DESCRIBED(EffectsManager)
public:
    /// Plays an effect. If the target is an object, the effect becomes its sibling. An effect that cannot be played is
    /// logged and completes at once.
    std::shared_ptr<Effect> Play(std::string key, const Spot& target, CancelToken token = {});

    void Kill(std::string_view key, const Spot& target);
    void KillAll();
    void Clear() override;

private:
    Task<> Observe(std::shared_ptr<Effect> effect);

    EventDispatcher* _dispatcher = nullptr;
    InstancePool _pool;
    InstancePool _worldPool;  // separate, since objects that were in the interface keep its units
    std::vector<std::shared_ptr<Effect>> _playing;
};

}  // namespace Core
