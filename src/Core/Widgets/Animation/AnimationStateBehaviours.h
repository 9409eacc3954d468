#pragma once

#include <string>

#include "Core/Core.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// Components with these interfaces are notified when the animator of their object enters or leaves a state. The
/// state's dispatcher (see below) defines the name of the event.
class IAnimationEnterStateEventHandler {
public:
    virtual ~IAnimationEnterStateEventHandler() = default;
    virtual void OnAnimationEnterState(const std::string& eventName) = 0;
};
class IAnimationExitStateEventHandler {
public:
    virtual ~IAnimationExitStateEventHandler() = default;
    virtual void OnAnimationExitState(const std::string& eventName) = 0;
};

/// Adds information to the log lines of a `DebugStateBehaviour`.
class IAnimatorDebugInfoProvider {
public:
    virtual ~IAnimatorDebugInfoProvider() = default;
    virtual std::string DebugInfo() const = 0;
};

class AnimationEventStateBehaviour : public StateBehaviour {
    DESCRIBED(AnimationEventStateBehaviour)
public:
    const std::string& EventName() const { return _eventName; }

private:
    std::string _eventName;
};

class AnimationEnterStateEventDispatcher final : public AnimationEventStateBehaviour {
    DESCRIBED(AnimationEnterStateEventDispatcher)
public:
    void OnEnter(Animator& animator, const AnimatorState& state) const override;
};

class AnimationExitStateEventDispatcher final : public AnimationEventStateBehaviour {
    DESCRIBED(AnimationExitStateEventDispatcher)
public:
    void OnExit(Animator& animator, const AnimatorState& state) const override;
};

/// Writes to the log when its state is entered and left.
class DebugStateBehaviour final : public StateBehaviour {
    DESCRIBED(DebugStateBehaviour)
public:
    void OnEnter(Animator& animator, const AnimatorState& state) const override { Write("Enter", animator, state); }
    void OnExit(Animator& animator, const AnimatorState& state) const override { Write("Exit", animator, state); }

private:
    void Write(std::string_view what, const Animator& animator, const AnimatorState& state) const;
    std::string _marker;
};

}  // namespace Core
