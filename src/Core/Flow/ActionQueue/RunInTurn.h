#pragma once

#include <functional>
#include <string>

#include "Core/Flow/ActionQueue/QueueAction.h"

namespace Core {

/// Runs something as an action of its own. Its task ends as the function's does.
/// Whoever waits in it should give up with the token: that the turn has ended doesn't stop him.
Task<> RunInTurn(IActionQueue& queue, const std::string& priority, std::function<Task<>(CancelToken)> function);

}  // namespace Core
