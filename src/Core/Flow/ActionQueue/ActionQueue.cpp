/*
 * Keeps waiting actions in groups and priority queues, and runs them one after another. `Enqueue`
 * sorts an action in by its config entry; `Drain` takes the next one from `Dequeue`, gives it an
 * `Executor` and waits until that has completed. An action passed to `Execute` joins the current
 * executor instead of waiting. `Terminate` blocks and pauses the queue, after which `Prepare` must
 * lift the block and `Execute` without arguments the pause.
 */
#include "Core/Flow/ActionQueue/ActionQueue.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Json/KnownName.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Container/ContainerContext.h"

namespace Core {

DESCRIBE(QueueAction) {}

static bool IsScope(const std::string& name) { return name == "GLOBAL" || IsGameState(name); }
DESCRIBE(ActionPriority) {
    is.Stored<&ActionPriority::Scope, KnownName<&IsScope>>("Scope");
    is.Stored<&ActionPriority::Group>("Group");
    is.Stored<&ActionPriority::Priority>("Priority");
    is.Stored<&ActionPriority::Action>("Action");
    is.Stored<&ActionPriority::IsCountable>("Countable");
    is.Stored<&ActionPriority::IgnoresHold>("IgnoresHold");
}
DESCRIBE(ActionPriorityGroup) {
    is.Stored<&ActionPriorityGroup::Id>("ID");
    is.Stored<&ActionPriorityGroup::IsLimitless>("Limitless");
}
DESCRIBE(ActionPriorityConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/action-priorities"});
    is.Stored<&ActionPriorityConfig::Groups>("Groups");
    is.Stored<&ActionPriorityConfig::Priorities>("Priorities");
    is.Stored<&ActionPriorityConfig::StartupLimit>("StartupLimit");
    is.Stored<&ActionPriorityConfig::RuntimeLimit>("RuntimeLimit");
}
DESCRIBE(ActionQueue) {
    is.A<IActionQueue>();
    is.A<IActionQueueExecutor>();
    is.A<ILateTickable>();
    is.A<IDisposable>();
    is.Marked(Service{});
    is.Injected<&ActionQueue::_holder, &ActionQueue::_config, &ActionQueue::_holds>();
}

// A wrong group name fails when the config is loaded, not when the first such action is enqueued.
void ActionPriorityConfig::OnLoaded() {
    for (const ActionPriority& priority : Priorities) {
        if (!Contains(Groups, priority.Group, &ActionPriorityGroup::Id))
            throw std::runtime_error(fmt::format("There is no group \"{}\" for {}", priority.Group, priority.Action));
    }
}

// ---- An action -----------------------------------------------------------------------------------------------------

Task<> QueueAction::Run(CancelToken token) {
    // Set before the work begins, so that `ActionQueue::Run` can tell an action that never started
    // from one that failed on the way.
    _initiation.TrySet();
    try {
        co_await Execute(token);
        _completion.TrySet();
    } catch (...) {
        // Whoever awaits the completion gets the exception, and so does the queue through the
        // rethrow. A cancellation that `Execute` throws takes this path too.
        _completion.TryFail(std::current_exception());
        throw;
    }
}

void QueueAction::Terminate() {
    Log::Warning("[ActionQueue] {} Terminate", ClassName());
    _initiation.TryCancel();
    _completion.TryCancel();
}

// ---- Adding actions ------------------------------------------------------------------------------------------------

void ActionQueue::Enqueue(const std::string& priority, std::shared_ptr<QueueAction> action) {
    if (_isBlocked) {
        Log::Warning("[ActionQueue] Enqueue: ActionQueue is blocked!");
        return action->Terminate();
    }
    const std::string_view scope = _holder->CurrState() ? _holder->CurrState()->name : std::string_view();
    // The first match in the config's order wins, so a GLOBAL entry hides an entry for the current
    // state that comes after it.
    const auto entry = std::ranges::find_if(_config->Priorities, [&](const ActionPriority& candidate) {
        return candidate.Action == priority && (candidate.Scope == "GLOBAL" || candidate.Scope == scope);
    });
    if (entry == _config->Priorities.end()) {
        Log::Error("[ActionQueue] Enqueue: Action Priority is not defined for {} on {}!", priority, scope);
        return action->Terminate();
    }
    const auto group = std::ranges::find(_config->Groups, entry->Group, &ActionPriorityGroup::Id);
    if (group == _config->Groups.end()) {
        Log::Error("[ActionQueue] Enqueue: Action Group \"{}\" is not defined for {}!", entry->Group, priority);
        return action->Terminate();
    }
    Group& waiting = _groups[static_cast<int>(group - _config->Groups.begin())];
    waiting.Id = group->Id;
    waiting.IsLimitless = group->IsLimitless;
    // These flags count only if the queue is created now. While a queue with this priority exists
    // in the group, `try_emplace` keeps the flags of the entry that created it.
    const Group::Queue empty{entry->IsCountable, entry->IgnoresHold, {}};
    Group::Queue& queue = waiting.Queues.try_emplace(entry->Priority, empty).first->second;
    std::vector<std::shared_ptr<QueueAction>> replaced;
    // A singleton replaces waiting actions of its own class, but only in this queue; those with
    // another group or priority remain. The partition is stable, so the others keep their order.
    if (action->IsSingleton()) {
        const auto isOther = [&](const auto& queued) { return &queued->GetClass() != &action->GetClass(); };
        const auto same = std::ranges::stable_partition(queue.Actions, isOther);
        replaced.assign(same.begin(), same.end());
        queue.Actions.erase(same.begin(), same.end());
    }
    queue.Actions.push_back(action);
    if (!replaced.empty())
        Log::Warning("[ActionQueue] {} replaced {} actions as Single Action", action->ClassName(), replaced.size());
    for (const auto& old : replaced) old->Terminate();  // code that awaits them may change the queue
}

void ActionQueue::Execute(const std::string& priority, std::shared_ptr<QueueAction> action) {
    // The action runs beside the current one, regardless of its priority and of any holds, and
    // does not count towards the limit. `Drain` goes on only when both have ended.
    if (!_isBlocked && !_isPaused && _executor)
        Run(_executor, std::move(action)).Forget();
    else
        Enqueue(priority, std::move(action));
}

// ---- Running -------------------------------------------------------------------------------------------------------

/// Actions that run at the same time. `Completion` is set when the last of them has ended.
struct ActionQueue::Executor {
    std::vector<std::shared_ptr<QueueAction>> Actions;
    CancelSource Cancellation;
    std::exception_ptr Failure;
    TaskSource<> Completion;
};

bool ActionQueue::IsHeldBack() const {
    return std::ranges::any_of(_holds, [](const IQueueHold* hold) { return hold->HoldsBack(); });
}

/// Removes the next action from the queue and returns it, or nothing if all actions must still wait. Terminates actions
/// that exceed the limit.
std::optional<ActionQueue::Next> ActionQueue::Dequeue() {
    // The holds are asked once per call, so all queues are judged by the same answer.
    const auto isReady = [isHeldBack = IsHeldBack()](const auto& entry) {
        return entry.second.IgnoresHold || !isHeldBack;
    };
    while (true) {
        const auto group = std::ranges::find_if(
            _groups, [&](const auto& entry) { return std::ranges::any_of(entry.second.Queues, isReady); });
        if (group == _groups.end()) return {};
        auto& queues = group->second.Queues;
        const auto queue = std::ranges::find_if(queues, isReady);
        auto& actions = queue->second.Actions;
        // The newest action is at the back and runs first: A, B and C, enqueued in this order into
        // one queue, run as C, B, A. The flags are read before the erasing below, which destroys
        // the queue once it is empty.
        Next next{std::move(actions.back()), queue->second.IsCountable};
        // The limit applies to all actions of a group that is not limitless, even those that are
        // not countable. With a limit of 2 and two counted actions done, the next one is
        // terminated and the loop looks further.
        const bool isAllowed = group->second.IsLimitless || _executed < _limit;
        actions.pop_back();
        if (actions.empty()) queues.erase(queue);
        if (queues.empty()) _groups.erase(group);
        if (isAllowed) return next;
        next.Action->Terminate();
    }
}

void ActionQueue::Execute() {
    // If an action is still running, its `Drain` sees this after the action's end and continues
    // with the queue. Starting a second one would run two queued actions at once.
    _isPaused = false;
    if (_executor)
        _executor->Cancellation = CancelSource();  // an old action is still running; new ones must not be cancelled
    else
        Drain().Forget();
}

Task<> ActionQueue::Drain() {
    while (!_isPaused) {
        const std::optional<Next> next = Dequeue();
        if (!next) co_return;
        const auto executor = std::make_shared<Executor>();
        // Set before the action starts, so that actions passed to `Execute` meanwhile can join it
        // and `LateTick` starts no second `Drain`.
        _executor = executor;
        Run(executor, next->Action).Forget();
        try {
            co_await executor->Completion.GetTask();
            // Skipped when the executor fails, so a failed or cancelled action does not use up the
            // limit.
            _executed += next->IsCountable;
        } catch (...) {
            executor->Cancellation.Cancel();  // already logged by `Run`
        }
        _executor.reset();
    }
}

Task<> ActionQueue::Run(std::shared_ptr<Executor> executor, std::shared_ptr<QueueAction> action) {
    executor->Actions.push_back(action);
    // Runs however the action ends. Only the last action to end completes the executor, and a
    // failure of any of them makes the whole executor fail.
    const Finally end([&] {
        if (!action->Initiation().HasEnded()) action->Terminate();  // it failed before it started
        std::erase(executor->Actions, action);
        if (!executor->Actions.empty()) return;
        if (executor->Failure)
            executor->Completion.TryFail(executor->Failure);
        else
            executor->Completion.TrySet();
    });
    // Taken once at the start: when `Execute` replaces the source, this action keeps its old,
    // possibly cancelled token.
    const CancelToken token = executor->Cancellation.Token();
    try {
        // Inside the `try`, so that a failed injection is logged and recorded like a failed run.
        ContainerContext::Inject(*action);
        co_await action->Run(token);
    } catch (const Canceled&) {
        if (!executor->Failure) executor->Failure = std::current_exception();
        if (token.IsCanceled())  // by `Terminate`, as usual when the game state changes
            Log::Info("[ActionQueue] {} is CANCELLED!", action->ClassName());
        else
            Log::Warning("[ActionQueue] {} is CANCELLED!", action->ClassName());
    } catch (...) {
        // The first failure is kept; later ones are only logged.
        if (!executor->Failure) executor->Failure = std::current_exception();
        std::string names;
        for (const auto& running : executor->Actions)
            names += (names.empty() ? "" : "\n - ") + std::string(running->ClassName());
        Log::Error("[ActionQueue] Executor exception: {}\n{}", action->ClassName(), names);
        Log::Exception(std::current_exception());
    }
}

void ActionQueue::LateTick() {
    // When holds keep everything back, `Drain` ends at once without running anything, and the next
    // tick tries again.
    if (!_isPaused && !_executor && !_groups.empty()) Drain().Forget();
}

void ActionQueue::Prepare() {
    _isBlocked = false;
    _executed = 0;
    // Without a previous state this is the first one, for which the startup limit applies.
    _limit = _holder->PrevState() ? _config->RuntimeLimit : _config->StartupLimit;
}

void ActionQueue::Terminate() {
    _isBlocked = true;
    _isPaused = true;
    // The local copy keeps the executor alive if the cancellation makes `Drain` reset `_executor`.
    if (const auto executor = _executor) executor->Cancellation.Cancel();
    std::vector<std::shared_ptr<QueueAction>> waiting;
    // The queue is emptied before any action is terminated, so code that reacts to a termination
    // can't disturb this loop. What it enqueues is terminated at once, because the queue is
    // blocked already.
    for (auto& [rank, group] : std::exchange(_groups, {})) {
        for (auto& [priority, queue] : group.Queues)
            waiting.insert(waiting.end(), queue.Actions.rbegin(), queue.Actions.rend());
    }
    if (waiting.empty()) return;
    Log::Warning("[ActionQueue] Terminate: clear {} action(s) from queue!", waiting.size());
    for (const auto& action : waiting) action->Terminate();
}

std::string ActionQueue::ToString() const {
    std::string text;
    for (const auto& [rank, group] : _groups) {
        text += fmt::format("{}[Group] {}", text.empty() ? "" : "\n", group.Id);
        for (const auto& [priority, queue] : group.Queues) {
            for (const auto& action : queue.Actions | std::views::reverse)
                text += fmt::format("\n - [{}] ({})", ActionPriority::Class().name, action->ClassName());
        }
    }
    return text.empty() ? "EMPTY!" : text;
}

}  // namespace Core
