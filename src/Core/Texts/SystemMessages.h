#pragma once

#include <string>

#include "Core/Core.h"

namespace Core {

// Messages for situations in which the game's own windows may not work. They appear in a window of the system and need
// no services.

/// Tells the player what has gone wrong. `key` is the key of the text.
Task<> ShowErrorMessage(std::string key);

/// Tells the player that something has gone wrong, and returns whether to try again.
Task<bool> AskToTryAgain();

}  // namespace Core
