#pragma once

#include <functional>
#include <string>

#include "Core/Flow/ActionQueue/QueueAction.h"

namespace Core {

/// Runs a function as an action of the queue. The returned task succeeds, fails or is cancelled with the function.
/// Waits inside the function should use the token, because cancelling the action does not stop the function itself.
Task<> RunQueued(IActionQueue& queue, const std::string& priority, std::function<Task<>(CancelToken)> function);

}  // namespace Core
