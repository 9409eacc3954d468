#pragma once

#include <functional>
#include <string>

#include "Engine/Scene/SceneObject.h"
#include "Game/Game.h"

namespace Game {

/// Opens a window over the canvas and ends with the name of the button that the player chose. `dress` fills it first.
Task<std::string> Ask(std::string address, Link<SceneObject> canvas, std::function<void(SceneObject&)> dress = nullptr);

}  // namespace Game
