#pragma once

#include <string>
#include <string_view>

#include "Core/Core.h"

namespace Core {

/// Starts the whole game: its settings and services, the scene of the loading screen, and then the `Bootstrapper`.
/// Completes when the first real state is on the screen. If an error occurs before that, the player can restart or
/// leave the game, and the task fails.
Task<> Launch(std::string scene = "scenes/bootstrap");

/// Shows a single template with the game's services and the profile of a new player, without starting the game.
/// Components that need a running game are logged and removed.
void ShowTemplate(std::string_view address);

}  // namespace Core
