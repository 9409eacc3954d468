#pragma once

#include <string>

#include "Core/Core.h"

namespace Core {

// For what must be said though the game's own windows may not be there: in a window of the system, and without any
// service.

/// Tells what went wrong: the key of a text.
Task<> TellPlayer(std::string key);

/// Tells that something went wrong. False when the player would rather leave it.
Task<bool> AskToTryAgain();

}  // namespace Core
