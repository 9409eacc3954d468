#pragma once

#include <list>
#include <string>

#include "Core/Core.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// A pending wait for an animation event.
struct AnimationEventHandler {
    const std::string ParameterName;  ///< the parameter that was set for it
    const std::string EventName;
    float MaxDuration;  ///< remaining time in game seconds
    const TaskSource<> CompletionSource = {};
};

/// Sets parameters of an animator, and waits for an event of its clips. The wait also completes when its time is over
/// or when the parameter is set again; the caller cannot tell the difference. The wait is cancelled if the component is
/// destroyed. By default, it uses the animator of the same object.
class AnimatorAsync final : public Component, public IAnimationEventListener {
    DESCRIBED(AnimatorAsync)
public:
    void SetTrigger(const std::string& parameter);
    void SetBool(const std::string& parameter, bool value);
    Task<> SetTriggerAsync(const std::string& parameter, const std::string& eventID, float duration);
    Task<> SetBoolAsync(const std::string& parameter, const std::string& eventID, bool value, float duration);
    void Play(const std::string& state);

    /// Waits for an event without setting the parameter.
    Task<> HandleEvent(const std::string& parameter, const std::string& eventID, float duration);

    void OnAnimationEvent(const std::string& eventID) override;
    void OnCreated() override;
    void OnUpdate() override;

private:
    template<class Condition> void Complete(const Condition& condition);
    void Release(const std::string& parameter);

    Link<Animator> _animator;
    std::list<AnimationEventHandler> _handlers;
};

/// Enters a state, and completes when its clip has been played once. The clip needs no event. Completes at once if
/// there is no such state.
Task<> PlayToEnd(Animator& animator, std::string_view state, CancelToken token = {});

}  // namespace Core
