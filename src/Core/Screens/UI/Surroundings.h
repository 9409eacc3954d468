#pragma once

#include <string>

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Shows more of the world around a 1080 x 1920 screen: one template while the window is wider, another while it is
/// taller. They are created when they are first needed.
class Surroundings final : public Component {
    DESCRIBED(Surroundings)
public:
    std::string Wide;
    std::string Tall;

    void OnUpdate() override;

private:
    void Show(const std::string& address, Link<SceneObject>& instance, bool isVisible);
    Link<SceneObject> _wide;
    Link<SceneObject> _tall;
};

}  // namespace Core
