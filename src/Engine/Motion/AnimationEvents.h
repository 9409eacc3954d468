#pragma once

#include <span>
#include <string>

namespace Engine {

class SceneObject;

/// Is notified of the events of all clips that an `Animator` or `Character` on the same object plays.
class IAnimationEventListener {
public:
    virtual ~IAnimationEventListener() = default;
    virtual void OnAnimationEvent(const std::string& name) = 0;
};

void RaiseAnimationEvents(const SceneObject& object, std::span<const std::string> names);

}  // namespace Engine
