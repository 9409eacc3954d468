#pragma once

#include <span>
#include <string>

namespace Engine {

class SceneObject;

/// Hears the events of the clips that an animator or a character on the same object plays.
class IAnimationEventListener {
public:
    virtual ~IAnimationEventListener() = default;
    virtual void OnAnimationEvent(const std::string& name) = 0;
};

void TellAnimationEvents(const SceneObject& object, std::span<const std::string> names);

}  // namespace Engine
