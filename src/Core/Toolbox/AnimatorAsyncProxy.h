#pragma once

#include <functional>
#include <map>
#include <string>

#include "Core/Widgets/Animation/AnimationStateBehaviours.h"

namespace Core {

/// Controls an animator, and waits until one of its states raises an event. The state needs an
/// `AnimationEnterStateEventDispatcher` or an `AnimationExitStateEventDispatcher`. A new command for the same event
/// completes the previous one. If the animator is not active, commands have no effect and complete at once.
class AnimatorAsyncProxy final : public Component,
                                 public IAnimationEnterStateEventHandler,
                                 public IAnimationExitStateEventHandler {
    DESCRIBED(AnimatorAsyncProxy)
public:
    Engine::Animator* Animator() const { return _animator.Get(); }

    Task<> Play(const std::string& state, const std::string& eventName, int layer = 0, CancelToken token = {});
    Task<> SetTrigger(uint32_t hash, const std::string& eventName, CancelToken token = {});
    Task<> SetTrigger(const std::string& parameter, const std::string& eventName, CancelToken token = {});
    Task<> SetBool(const std::string& parameter, bool value, const std::string& eventName, CancelToken token = {});
    Task<> SetInteger(const std::string& parameter, int value, const std::string& eventName, CancelToken token = {});
    Task<> SetFloat(const std::string& parameter, float value, const std::string& eventName, CancelToken token = {});
    Task<> Run(const std::string& eventName, const std::function<void(Engine::Animator&)>& command,
               CancelToken token = {});

    /// Waits for an event without a command. Previous waits for the same event continue.
    Task<> WaitEvent(const std::string& eventName, CancelToken token = {});
    void TriggerEvent(const std::string& eventName);

    void OnAnimationEnterState(const std::string& eventName) override { TriggerEvent(eventName); }
    void OnAnimationExitState(const std::string& eventName) override { TriggerEvent(eventName); }
    void OnCreated() override;

private:
    Link<Engine::Animator> _animator;
    std::map<std::string, TaskSource<>> _completionSources;
};

}  // namespace Core
