#pragma once

#include <string>
#include <vector>

#include "Core/Core.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// Lets the character beside the animator play one of several animations whenever its state is entered. A state that
/// does not loop can last as long as the animation: its "speed" is the parameter "SkeletonSpeed".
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
