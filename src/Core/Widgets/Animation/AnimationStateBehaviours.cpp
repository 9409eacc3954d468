/*
 * Reports the entering and leaving of animator states. The dispatchers pass their stored event
 * name to a handler on the animator's object, and `DebugStateBehaviour` writes a log line.
 */
#include "Core/Widgets/Animation/AnimationStateBehaviours.h"

#include <fmt/format.h>

#include "Engine/Basics/Log.h"

namespace Core {

DESCRIBE(AnimationEventStateBehaviour) {
    is.A<StateBehaviour>();
    is.Stored<&AnimationEventStateBehaviour::_eventName>("EventName");
}
DESCRIBE(AnimationEnterStateEventDispatcher) { is.A<AnimationEventStateBehaviour>(); }
DESCRIBE(AnimationExitStateEventDispatcher) { is.A<AnimationEventStateBehaviour>(); }
DESCRIBE(DebugStateBehaviour) {
    is.A<StateBehaviour>();
    is.Stored<&DebugStateBehaviour::_marker>("Marker");
}

void AnimationEnterStateEventDispatcher::OnEnter(Animator& animator, const AnimatorState&) const {
    // The handler is found by its interface, so the component's own class doesn't matter. Without
    // one, the event is dropped.
    if (auto* handler = animator.Owner().Get<IAnimationEnterStateEventHandler>())
        handler->OnAnimationEnterState(EventName());
}

void AnimationExitStateEventDispatcher::OnExit(Animator& animator, const AnimatorState&) const {
    if (auto* handler = animator.Owner().Get<IAnimationExitStateEventHandler>())
        handler->OnAnimationExitState(EventName());
}

void DebugStateBehaviour::Write(std::string_view what, const Animator& animator, const AnimatorState& state) const {
    const auto* provider = animator.Owner().Get<IAnimatorDebugInfoProvider>();
    // The provider is optional: if it returns "idle 3", the line ends with "(idle 3)", and without
    // a provider nothing follows the marker.
    const std::string info = provider ? fmt::format("({})", provider->DebugInfo()) : "";
    Log::Info("[{}]: {} state {} ({}) {}", ClassName(), what, state.name, _marker, info);
}

}  // namespace Core
