#pragma once

#include <string>

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// What a window sees around the picture of a phone: one template while it is wider than that, another while it is
/// taller. They are made when they are needed first.
class Surroundings final : public Component {
    DESCRIBED(Surroundings)
public:
    std::string Wide;
    std::string Tall;

    void OnUpdate() override;

private:
    void Show(const std::string& address, Link<SceneObject>& part, bool isSeen);
    Link<SceneObject> _wide;
    Link<SceneObject> _tall;
};

}  // namespace Core
