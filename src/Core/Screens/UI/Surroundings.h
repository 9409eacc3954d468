#pragma once

#include <string>

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Fills the rest of a window whose shape differs from that of a 1080 x 1920 screen. Shows one template while it is
/// wider, and another while it is taller. Each is created when it is first needed.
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
