#include "Core/Flow/GameState/GameStateManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

#include "Core/Basics/Constants.h"
#include "Core/Basics/EventSystemContainer.h"
#include "Engine/Application.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/ContainerContext.h"

namespace Core {

DESCRIBE(IGameStateParams) {}
DESCRIBE(IGameState) {}
DESCRIBE(IGameStateTransition) {}
DESCRIBE(InitState) { is.A<IGameState>(); }
DESCRIBE(EmptyState) { is.A<IGameState>(); }
DESCRIBE(GameStateHolder) {
    is.A<IGameStateHolder>();
    is.Marked(Service{});
}

DESCRIBE(GameStateManager) {
    is.A<IGameStateManager>();
    is.Marked(Service{});
    is.Injected<&GameStateManager::_container, &GameStateManager::_dispatcher, &GameStateManager::_holder>();
    is.Injected<&GameStateManager::_diagnostics, &GameStateManager::_executor>(Optional);
}

Task<> InitState::Exit(IScope*) {
    ContainerContext::Clear();
    return Done();
}

Task<> SwitchToCommonScene(std::string state, IScope* scope) {
    const auto step = StartChild(scope, "LoadScene");
    LoadScene("scenes/game");
    co_await EndOfFrame();
    co_await NextFrame();  // the old scene is destroyed by now
    if (Current<Constants>().Debug && ContainerContext::IsDirty())
        Log::Error("[GameState] {}: Scene container is NOT destroyed!", state);
}

namespace {

/// Waits for a step of a change. Returns its exception, which is logged unless the step was cancelled, or null.
Task<std::exception_ptr> FailureOf(Task<> step) {
    try {
        co_await step;
        co_return nullptr;
    } catch (const Canceled&) { co_return std::current_exception(); } catch (...) {
        Log::Exception(std::current_exception());
        co_return std::current_exception();
    }
}

}  // namespace

/// If leaving the old state would lose something, the player is asked first and may stay. After that, only the new
/// state can make the change fail: errors of the transition and of the old state are logged and ignored, so that the
/// player is never stuck in the old state. If the new state fails and the player does not want to try again, the game
/// goes back to the last state that worked.
Task<> GameStateManager::Change(const ClassInfo* state, const ClassInfo* transition,
                                std::shared_ptr<IGameStateParams> params, IScope* scope) {
    const std::string change =
        fmt::format("{} -> {}", _state ? _state->GetClass().qualifiedName : "", state->qualifiedName);
    if (!_isChanging && !co_await Current<Application>().MayLeave()) co_return;
    if (_isChanging) {
        Log::Error("[GameState] State change while loading: {}", change);
        co_return;
    }
    _isChanging = true;
    const Finally end([this] { _isChanging = false; });
    const auto ownScope = scope || !_diagnostics ? nullptr : _diagnostics->StartScope("GameState", "Enter", change);
    if (ownScope) scope = ownScope.get();

    const ClassInfo* previous = _state ? &_state->GetClass() : nullptr;
    const auto next = CreateState(*state, params);
    const auto cover = std::static_pointer_cast<IGameStateTransition>(_container->Make(*transition));
    _dispatcher->Dispatch(GameStateEvent(GameStateEvent::START_CHANGE, previous, state));
    co_await FailureOf(Trace(scope, "Transition.Show", [&](IScope*) { return cover->Show(); }));
    _dispatcher->Dispatch(GameStateEvent(GameStateEvent::CHANGE, previous, state));
    co_await ExitState(scope);

    SetCurrent(previous, *state, params);
    _state = next;
    std::exception_ptr firstFailure;
    while (const std::exception_ptr failure = co_await FailureOf(EnterState(scope))) {
        Log::Error("[GameState] {} failed", change);
        EventSystemContainer::ResetBlockers("GameStateManager");  // the player must be able to answer the question
        if (!co_await cover->AskToTryAgain()) {
            state = FallbackState(*state);
            if (!state) {
                co_await FailureOf(cover->Hide());
                std::rethrow_exception(failure);
            }
            params = nullptr;
            if (!firstFailure) firstFailure = failure;
        }
        co_await ExitState(scope);
        SetCurrent(previous, *state, params);
        _state = CreateState(*state, params);
    }
    std::erase(_visited, state);
    if (state != &InitState::Class()) _visited.push_back(state);

    Log::Info("[GameState] {}: Ready", state->name);
    _dispatcher->Dispatch(GameStateEvent(GameStateEvent::CHANGED, previous, state));
    co_await FailureOf(Trace(scope, "Transition.Hide", [&](IScope*) { return cover->Hide(); }));
    if (_executor) _executor->Execute();
    _dispatcher->Dispatch(GameStateEvent(GameStateEvent::FINISH_CHANGE, state, state));
    if (firstFailure) std::rethrow_exception(firstFailure);
}

void GameStateManager::SetCurrent(const ClassInfo* previous, const ClassInfo& state,
                                  const std::shared_ptr<IGameStateParams>& params) {
    _holder->StateParams = params;
    _holder->Previous = previous;
    _holder->Current = &state;
    if (_diagnostics)
        _diagnostics->SetTags(
            {{"Game.PrevState", previous ? previous->qualifiedName : "NULL"}, {"Game.CurrState", state.qualifiedName}});
}

/// Returns the state that was entered last. Skips the failed state if there is another, because it would fail again.
/// Returns null if no state has been entered yet.
const ClassInfo* GameStateManager::FallbackState(const ClassInfo& failed) const {
    const auto newestFirst = std::views::reverse(_visited);
    const auto other = std::ranges::find_if(newestFirst, [&](const ClassInfo* state) { return state != &failed; });
    if (other != newestFirst.end()) return *other;
    return _visited.empty() ? nullptr : _visited.back();
}

std::shared_ptr<IGameState> GameStateManager::CreateState(const ClassInfo& state,
                                                          const std::shared_ptr<IGameStateParams>& params) {
    return std::static_pointer_cast<IGameState>(_container->Make(state, Arguments(params)));
}

Task<> GameStateManager::ExitState(IScope* scope) {
    if (_executor) _executor->Terminate();
    co_await FailureOf(
        Trace(scope, "PrevState.Exit", [this](IScope* child) { return _state ? _state->Exit(child) : Done(); }));
}

Task<> GameStateManager::EnterState(IScope* scope) {
    co_await Trace(scope, "GameScene.Switch", [this](IScope* child) { return _state->SwitchScene(child); });
    if (_executor) _executor->Prepare();
    co_await Trace(scope, "CurrState.Enter", [this](IScope* child) { return _state->Enter(child); });
}

}  // namespace Core
