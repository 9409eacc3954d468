#pragma once

#include <string>
#include <string_view>

#include "Core/Core.h"

namespace Core {

/// Starts the whole game: its settings and services, the scene of the loading screen, and what the `Bootstrapper` does.
/// Ends when the first real state is on the screen. When something fails before that, it tells the player, who begins
/// again or leaves.
Task<> Launch(std::string scene = "scenes/bootstrap");

/// Shows one template with the services of the game, as a new player would see it, and starts nothing. Components that
/// only live in a running game are told and left out.
void ShowTemplate(std::string_view address);

}  // namespace Core
