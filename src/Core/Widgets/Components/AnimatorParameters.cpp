/*
 * Writes a set of named values to an animator, and does so on each enabling after a restart.
 * Booleans arrive as 1 or 0.
 */
#include "Core/Widgets/Components/AnimatorParameters.h"

namespace Core {

DESCRIBE(AnimatorAutoStarter) {
    is.A<Component>();
    is.Stored<&AnimatorAutoStarter::_target>("Target");
    is.Stored<&AnimatorAutoStarter::_parameters>("Parameters");
}

void ApplyParameters(Animator& animator, const AnimatorParameters& parameters) {
    for (const auto& [name, parameter] : parameters) animator.SetFloat(name, parameter.Value);
}

void AnimatorAutoStarter::OnEnabled() {
    Animator* animator = _target ? _target.Get() : Owner().Get<Animator>();
    if (!animator) return;
    // Rebinding comes first, so that the restart cannot undo the parameters.
    animator->Rebind();
    ApplyParameters(*animator, _parameters);
}

}  // namespace Core
