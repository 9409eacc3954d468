#include "Core/Flow/ActionQueue/ActionQueue.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

#include "Core/Basics/Json/KnownName.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Container/ContainerContext.h"

namespace Core {

DESCRIBE(QueueAction) {}

static bool IsScope(const std::string& name) { return name == "GLOBAL" || IsGameState(name); }
DESCRIBE(ActionPriority) {
    is.Stored<&ActionPriority::scope, KnownName<&IsScope>>("Scope");
    is.Stored<&ActionPriority::group>("Group");
    is.Stored<&ActionPriority::priority>("Priority");
    is.Stored<&ActionPriority::action>("Action");
    is.Stored<&ActionPriority::isCountable>("Countable");
    is.Stored<&ActionPriority::ignoresHold>("AtOnce");
}
DESCRIBE(ActionPriorityGroup) {
    is.Stored<&ActionPriorityGroup::id>("ID");
    is.Stored<&ActionPriorityGroup::isLimitless>("Limitless");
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

void ActionPriorityConfig::OnLoaded() {
    for (const ActionPriority& one : Priorities) {
        if (std::ranges::find(Groups, one.group, &ActionPriorityGroup::id) == Groups.end())
            throw std::runtime_error(fmt::format("There is no group \"{}\" for {}", one.group, one.action));
    }
}

// ---- An action -----------------------------------------------------------------------------------------------------

Task<> QueueAction::Run(CancelToken token) {
    _initiation.TrySet();
    try {
        co_await Execute(token);
        _completion.TrySet();
    } catch (...) {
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
    const auto entry = std::ranges::find_if(_config->Priorities, [&](const ActionPriority& one) {
        return one.action == priority && (one.scope == "GLOBAL" || one.scope == scope);
    });
    if (entry == _config->Priorities.end()) {
        Log::Error("[ActionQueue] Enqueue: Action Priority is not defined for {} on {}!", priority, scope);
        return action->Terminate();
    }
    const auto group = std::ranges::find(_config->Groups, entry->group, &ActionPriorityGroup::id);
    if (group == _config->Groups.end()) {
        Log::Error("[ActionQueue] Enqueue: Action Group \"{}\" is not defined for {}!", entry->group, priority);
        return action->Terminate();
    }
    Group& waiting = _groups[static_cast<int>(group - _config->Groups.begin())];
    waiting.id = group->id;
    waiting.isLimitless = group->isLimitless;
    const Group::Line empty{entry->isCountable, entry->ignoresHold, {}};
    Group::Line& line = waiting.lines.try_emplace(entry->priority, empty).first->second;
    std::vector<std::shared_ptr<QueueAction>> replaced;
    if (action->IsSingleton()) {
        const auto isOther = [&](const auto& one) { return &one->GetClass() != &action->GetClass(); };
        const auto same = std::ranges::stable_partition(line.actions, isOther);
        replaced.assign(same.begin(), same.end());
        line.actions.erase(same.begin(), same.end());
    }
    line.actions.push_back(action);
    if (!replaced.empty())
        Log::Warning("[ActionQueue] {} replaced {} actions as Single Action", action->ClassName(), replaced.size());
    for (const auto& one : replaced) one->Terminate();  // code that awaits them may change the queue
}

void ActionQueue::Execute(const std::string& priority, std::shared_ptr<QueueAction> action) {
    if (!_isBlocked && !_isHeld && _executor)
        Run(_executor, std::move(action)).Forget();
    else
        Enqueue(priority, std::move(action));
}

// ---- Running -------------------------------------------------------------------------------------------------------

/// Actions that run at the same time. `completion` is set when the last of them has ended.
struct ActionQueue::Executor {
    std::vector<std::shared_ptr<QueueAction>> actions;
    CancelSource cancellation;
    std::exception_ptr failure;
    TaskSource<> completion;
};

bool ActionQueue::IsHeldBack() const {
    return std::ranges::any_of(_holds, [](const IQueueHold* hold) { return hold->HoldsBack(); });
}

/// Removes the next action from the queue and returns it, or nothing if all actions must still wait. Terminates actions
/// that exceed the limit.
std::optional<ActionQueue::Next> ActionQueue::Dequeue() {
    const auto isReady = [isHeldBack = IsHeldBack()](const auto& line) {
        return line.second.ignoresHold || !isHeldBack;
    };
    while (true) {
        const auto group = std::ranges::find_if(
            _groups, [&](const auto& one) { return std::ranges::any_of(one.second.lines, isReady); });
        if (group == _groups.end()) return {};
        auto& lines = group->second.lines;
        const auto line = std::ranges::find_if(lines, isReady);
        auto& actions = line->second.actions;
        Next next{std::move(actions.back()), line->second.isCountable};
        const bool isAllowed = group->second.isLimitless || _executed < _limit;
        actions.pop_back();
        if (actions.empty()) lines.erase(line);
        if (lines.empty()) _groups.erase(group);
        if (isAllowed) return next;
        next.action->Terminate();
    }
}

void ActionQueue::Execute() {
    _isHeld = false;
    if (_executor)
        _executor->cancellation = CancelSource();  // an old action is still running; new ones must not be cancelled
    else
        Drain().Forget();
}

Task<> ActionQueue::Drain() {
    while (!_isHeld) {
        const std::optional<Next> next = Dequeue();
        if (!next) co_return;
        const auto executor = std::make_shared<Executor>();
        _executor = executor;
        Run(executor, next->action).Forget();
        try {
            co_await executor->completion.GetTask();
            _executed += next->isCountable;
        } catch (...) {
            executor->cancellation.Cancel();  // already logged by `Run`
        }
        _executor.reset();
    }
}

Task<> ActionQueue::Run(std::shared_ptr<Executor> executor, std::shared_ptr<QueueAction> action) {
    executor->actions.push_back(action);
    const Finally end([&] {
        if (!action->Initiation().HasEnded()) action->Terminate();  // it failed before it started
        std::erase(executor->actions, action);
        if (!executor->actions.empty()) return;
        if (executor->failure)
            executor->completion.TryFail(executor->failure);
        else
            executor->completion.TrySet();
    });
    const CancelToken token = executor->cancellation.Token();
    try {
        ContainerContext::Inject(*action);
        co_await action->Run(token);
    } catch (const Canceled&) {
        if (!executor->failure) executor->failure = std::current_exception();
        if (token.IsCanceled())  // as usual when the game state changes
            Log::Info("[ActionQueue] {} has ended with the game state", action->ClassName());
        else
            Log::Warning("[ActionQueue] {} is CANCELLED!", action->ClassName());
    } catch (...) {
        if (!executor->failure) executor->failure = std::current_exception();
        std::string running;
        for (const auto& one : executor->actions)
            running += (running.empty() ? "" : "\n - ") + std::string(one->ClassName());
        Log::Error("[ActionQueue] Executor exception: {}\n{}", action->ClassName(), running);
        Log::Exception(std::current_exception());
    }
}

void ActionQueue::LateTick() {
    if (!_isHeld && !_executor && !_groups.empty()) Drain().Forget();
}

void ActionQueue::Prepare() {
    _isBlocked = false;
    _executed = 0;
    _limit = _holder->PrevState() ? _config->RuntimeLimit : _config->StartupLimit;
}

void ActionQueue::Terminate() {
    _isBlocked = true;
    _isHeld = true;
    if (const auto executor = _executor) executor->cancellation.Cancel();
    std::vector<std::shared_ptr<QueueAction>> waiting;
    for (auto& [rank, group] : std::exchange(_groups, {})) {
        for (auto& [priority, line] : group.lines)
            waiting.insert(waiting.end(), line.actions.rbegin(), line.actions.rend());
    }
    if (waiting.empty()) return;
    Log::Warning("[ActionQueue] Terminate: clear {} action(s) from queue!", waiting.size());
    for (const auto& action : waiting) action->Terminate();
}

std::string ActionQueue::ToString() const {
    std::string text;
    for (const auto& [rank, group] : _groups) {
        text += fmt::format("{}[Group] {}", text.empty() ? "" : "\n", group.id);
        for (const auto& [priority, line] : group.lines) {
            for (const auto& action : line.actions | std::views::reverse)
                text += fmt::format("\n - [{}] ({})", ActionPriority::Class().name, action->ClassName());
        }
    }
    return text.empty() ? "EMPTY!" : text;
}

}  // namespace Core
