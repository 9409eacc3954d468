#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Core/Basics/Pool/InstancePool.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Widgets/Effects/Spot.h"

namespace Core {

/// Stands on the root of an effect's template: a trail, a glow, sparks. It says how long the effect lasts and how it
/// keeps to its target.
class EffectView final : public Component {
    DESCRIBED(EffectView)
public:
    std::optional<float> Duration;  ///< in seconds; by default it lasts until somebody ends it
    float CompleteDuration = 0;     ///< then it stays for so long, and fades
    bool IsBehind = false;          ///< lies beneath its target, and not above

    bool FollowsPosition = true;
    bool FollowsRotation = true;
    bool FollowsScale = true;
    bool OnlyOnce = false;  ///< it takes its place, and doesn't move on with the target

    void SetTarget(const Spot& target);
    void StopAtTarget();  ///< no new particles

    void OnLateUpdate() override;
    void OnDisabled() override;

private:
    void Follow();
    Spot _target;
};

/// An effect that plays.
class Effect final : public Object {
    DESCRIBED(Effect)
public:
    Effect(std::string key, const Spot& target) : Key(std::move(key)), Target(target) {}
    const std::string Key;  ///< the address of its template
    const Spot Target;      ///< where it began

    bool IsCompleted() const { return _completion.HasEnded(); }
    Task<> Completion() const { return _completion.GetTask(); }

    void SetTarget(const Spot& target);
    Task<> Complete();  ///< it stays where it is, fades and ends
    void Kill();        ///< it is gone

private:
    friend class EffectsManager;
    Task<> Play(InstancePool* pool, CancelToken token);

    Link<EffectView> _view;
    const CancelSource _life;
    const TaskSource<> _completion;
};

/// An effect is gone, whoever ended it.
class EffectEvent final : public Event {
public:
    static constexpr std::string_view KILLED = "EffectEvent.KILLED";
    explicit EffectEvent(std::shared_ptr<const Core::Effect> effect) : Event(KILLED), Effect(std::move(effect)) {}
    const std::shared_ptr<const Core::Effect> Effect;
};

/// Plays effects: templates with an `EffectView`. All end with the game state.
///
///     _effects->Play("effects/sparkles", button.Owner());
class EffectsManager final : public Object, public IGameStateContainer {
    DESCRIBED(EffectsManager)
public:
    /// Beside the target, when that is a thing. An effect that can't be played is over at once, which the log tells.
    std::shared_ptr<Effect> Play(std::string key, const Spot& target, CancelToken token = {});

    void Kill(std::string_view key, const Spot& target);
    void KillAll();
    void Clear() override;

private:
    Task<> Observe(std::shared_ptr<Effect> effect);

    EventDispatcher* _dispatcher = nullptr;
    InstancePool _pool;
    InstancePool _worldPool;  // what has been in the interface measures in its pixels for ever
    std::vector<std::shared_ptr<Effect>> _playing;
};

}  // namespace Core
