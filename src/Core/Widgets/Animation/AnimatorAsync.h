#pragma once

#include <list>
#include <string>

#include "Core/Core.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// One who waits for an event of an animation.
struct AnimationEventHandler {
    const std::string ParameterName;  ///< whose command it followed
    const std::string EventName;
    float MaxDuration;  ///< game seconds that are left for it
    const TaskSource<> CompletionSource = {};
};

/// Commands to the animator of the same object that can be awaited. Each ends with an event of a clip, when its time is
/// over, or when its parameter is set anew; the caller can't tell which. With the component, it ends cancelled.
class AnimatorAsync final : public Component, public IAnimationEventListener {
    DESCRIBED(AnimatorAsync)
public:
    void SetTrigger(const std::string& parameter);
    void SetBool(const std::string& parameter, bool value);
    Task<> SetTriggerAsync(const std::string& parameter, const std::string& eventID, float duration);
    Task<> SetBoolAsync(const std::string& parameter, const std::string& eventID, bool value, float duration);
    void Play(const std::string& state);

    /// Waits without a command.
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

/// Enters a state, and ends when it has been played once. It needs no event in the clip.
Task<> PlayToEnd(Animator& animator, std::string_view state, CancelToken token = {});

}  // namespace Core
