#pragma once

#include <string>
#include <vector>

#include "Core/Core.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// Whenever the state is entered, plays an animation of the character on the animator's object, chosen at random from a
/// list. To make a state that does not loop last as long as the animation, use the parameter "SkeletonSpeed" as its
/// "speed".
class SkeletonAnimatorBehaviour final : public StateBehaviour {
    DESCRIBED(SkeletonAnimatorBehaviour)
public:
    void OnEnter(Animator& animator, const AnimatorState& state) const override;

private:
    std::vector<std::string> _animations;
    bool _randomizeStartFrame = false;
    bool _randomizeSpeed = false;
    float _minSpeed = 1;
    float _maxSpeed = 1;
};

}  // namespace Core
