/*
 * Starts a random animation of the owner's character on entering an animator state, with a random
 * position and speed if the settings ask for them.
 */
#include "Core/Toolbox/SkeletonAnimatorBehaviour.h"

#include "Core/Basics/Random/Random.h"
#include "Engine/Motion/Character.h"

namespace Core {

DESCRIBE(SkeletonAnimatorBehaviour) {
    is.A<StateBehaviour>();
    is.Stored<&SkeletonAnimatorBehaviour::_animations>("Animations");
    is.Stored<&SkeletonAnimatorBehaviour::_randomizeStartFrame>("RandomizeStartFrame");
    is.Stored<&SkeletonAnimatorBehaviour::_randomizeSpeed>("RandomizeSpeed");
    is.Stored<&SkeletonAnimatorBehaviour::_minSpeed>("MinSpeed");
    is.Stored<&SkeletonAnimatorBehaviour::_maxSpeed>("MaxSpeed");
}

void SkeletonAnimatorBehaviour::OnEnter(Animator& animator, const AnimatorState& state) const {
    auto* character = animator.Owner().Get<Character>();
    if (_animations.empty() || !character) return;
    // This has to come first, because the lengths below are those of the animation now playing.
    character->Play(Random(_animations), state.clip.isLooping);
    if (_randomizeStartFrame) character->SetPosition(UnseededRandom().NextFloat(0, character->Length()));
    if (_randomizeSpeed) character->TimeScale = UnseededRandom().NextFloat(_minSpeed, _maxSpeed);
    // An animation of length 2 sets the parameter to 0.5. The check of the length prevents a
    // division by zero.
    if (!state.clip.isLooping && character->Length() > 0) animator.SetFloat("SkeletonSpeed", 1 / character->Length());
}

}  // namespace Core
