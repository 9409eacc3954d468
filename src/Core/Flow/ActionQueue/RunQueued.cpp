/*
 * Wraps a function in a queue action, so that it takes its turn among the pop-ups, and hands the
 * caller the task of that action.
 */
#include "Core/Flow/ActionQueue/RunQueued.h"

namespace Core {

namespace {

class FunctionAction final : public QueueAction {
    DESCRIBED(FunctionAction)
public:
    explicit FunctionAction(std::function<Task<>(CancelToken)> function) : _function(std::move(function)) {}

private:
    // The function gets the token too, because ending this wait leaves the function itself
    // running.
    Task<> Execute(CancelToken token) override { return _function(token).Until(token); }
    const std::function<Task<>(CancelToken)> _function;
};
DESCRIBE(FunctionAction) { is.A<QueueAction>(); }

}  // namespace

Task<> RunQueued(IActionQueue& queue, const std::string& priority, std::function<Task<>(CancelToken)> function) {
    const auto action = std::make_shared<FunctionAction>(std::move(function));
    queue.Enqueue(priority, action);
    return action->Completion();
}

}  // namespace Core
