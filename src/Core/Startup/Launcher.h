#pragma once

#include <string>

#include "Core/Core.h"

namespace Core {

/// Starts the whole game: its settings and services, the scene of the loading screen, and what the `Bootstrapper` does.
/// Ends when the first real state is on the screen.
Task<> Launch(std::string scene = "scenes/bootstrap");

}  // namespace Core
