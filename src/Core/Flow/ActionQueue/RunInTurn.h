#pragma once

#include <functional>
#include <string>

#include "Core/Flow/ActionQueue/QueueAction.h"

namespace Core {

/// Runs something as an action of its own. Its task ends as the function's does.
Task<> RunInTurn(IActionQueue& queue, const std::string& priority, std::function<Task<>()> function);

}  // namespace Core
