/*
 * Moves the game from one state to the next behind a transition that covers the screen. `Enter`
 * admits one change at a time, makes the new state and the transition, and leaves the ordered
 * steps to `Change`. That sends an event at each stage and updates the shared `GameStateHolder`
 * between the exit of the old state and the loading of the new scene. If a step throws, `Uncover`
 * removes the cover and the exception goes on to the caller of `Enter`.
 */
#include "Core/GameState/GameStateManager.h"

#include <fmt/format.h>

#include "Core/Device/Constants.h"
#include "Core/Input/EventSystemContainer.h"
#include "Core/Startup/ProjectInstaller.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/ContainerContext.h"

namespace Core {

DESCRIBE(IGameStateParams) {}
DESCRIBE(IGameState) {}
DESCRIBE(IGameStateTransition) {}
DESCRIBE(InitState) { is.A<IGameState>(); }
DESCRIBE(EmptyState) { is.A<IGameState>(); }
DESCRIBE(GameStateHolder) { is.A<IGameStateHolder>(); }

DESCRIBE(GameStateManager) {
    is.A<IGameStateManager>();
    is.Injected<&GameStateManager::_container>();
    is.Injected<&GameStateManager::_dispatcher>();
    is.Injected<&GameStateManager::_holder>();
    is.Injected<&GameStateManager::_diagnostics>(Optional);
    is.Injected<&GameStateManager::_executor>(Optional);
}

class GameStateInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(GameStateInstaller)
    void InstallBindings(Container& container) override {
        container.Bind<GameStateHolder>();
        container.Bind<GameStateManager>().AsInterfaces();
    }
};
DESCRIBE(GameStateInstaller) { is.A<IProjectInstaller>(); }

Task<> InitState::Exit(IScope*) {
    ContainerContext::Clear();
    return Done();
}

// Takes the name by value, because the coroutine still reads it after the wait.
Task<> SwitchToCommonScene(std::string state) {
    LoadScene("scenes/game");
    co_await NextFrame();  // the old scene is gone with the end of this one
    if (Current<Constants>().Debug && ContainerContext::IsDirty()) Log::Error(fmt::format("[GameState] {}: Scene container is NOT destroyed!", state));
}

Task<> GameStateManager::Enter(const ClassInfo& state, const ClassInfo& transition, std::shared_ptr<IGameStateParams> params, IScope* scope) {
    const std::string before = _state ? _state->GetClass().qualifiedName : "";
    // A second call during a change is dropped, not queued. Its task ends normally, so the caller
    // learns of it only from the log.
    if (_isChanging) {
        Log::Error(fmt::format("[GameState] State change while loading: {} -> {}", before, state.qualifiedName));
        co_return;
    }
    _isChanging = true;
    // Resets the flag on exceptions too; otherwise each later call would be refused.
    const Finally end([this] { _isChanging = false; });
    std::unique_ptr<IScope> own;
    if (!scope && _diagnostics) own = _diagnostics->StartScope("GameState", "Enter", fmt::format("{} -> {}", before, state.qualifiedName));
    // Both objects are made before anything visible happens. If this throws, the old state simply
    // stays.
    const auto next = std::static_pointer_cast<IGameState>(_container->Make(state, Arguments(params)));
    const auto cover = std::static_pointer_cast<IGameStateTransition>(_container->Make(transition));
    co_await Change(next, cover, params, scope ? scope : own.get());
}

Task<> GameStateManager::Change(std::shared_ptr<IGameState> next, std::shared_ptr<IGameStateTransition> transition, std::shared_ptr<IGameStateParams> params, IScope* scope) {
    const ClassInfo* before = _state ? &_state->GetClass() : nullptr;
    const ClassInfo* after = &next->GetClass();
    std::exception_ptr failure;
    try {
        _dispatcher->Dispatch(GameStateEvent(GameStateEvent::START_CHANGE, before, after));
        {
            // The braces end this diagnostic step before the next event is dispatched.
            const auto step = StartChild(scope, "Transition.Show");
            co_await transition->Show();
        }
        _dispatcher->Dispatch(GameStateEvent(GameStateEvent::CHANGE, before, after));
        if (_executor) _executor->Terminate();
        {
            const auto step = StartChild(scope, "PrevState.Exit");
            if (_state) co_await _state->Exit(step.get());
        }
        // Set after the old state's `Exit`, which still sees its own values, and before
        // `SwitchScene`, so that the new scene can read the new ones.
        _holder->params = params;
        _holder->prevState = before;
        _holder->currState = after;
        if (_diagnostics) _diagnostics->SetTags({{"Game.PrevState", before ? before->qualifiedName : "NULL"}, {"Game.CurrState", after->qualifiedName}});
        // From here on the new state is the current one, even if its scene or its `Enter` fails;
        // the next change will then call its `Exit`. If the old state's `Exit` throws, the old one
        // remains current.
        _state = next;
        {
            const auto step = StartChild(scope, "GameScene.Switch");
            co_await next->SwitchScene(step.get());
        }
        if (_executor) _executor->Prepare();
        {
            const auto step = StartChild(scope, "CurrState.Enter");
            co_await next->Enter(step.get());
        }
        _dispatcher->Dispatch(GameStateEvent(GameStateEvent::CHANGED, before, after));
        {
            const auto step = StartChild(scope, "Transition.Hide");
            co_await transition->Hide();
        }
        if (_executor) _executor->Execute();
        // `_isChanging` is still set here, so a handler that calls `Enter` during this dispatch is
        // refused.
        _dispatcher->Dispatch(GameStateEvent(GameStateEvent::FINISH_CHANGE, after, after));
        co_return;
    } catch (...) {
        // A handler cannot contain `co_await`, so the exception is kept and rethrown after the
        // cover is gone.
        failure = std::current_exception();
    }
    Log::Error(fmt::format("[GameState] The change to {} failed", after->qualifiedName));
    co_await Uncover(transition);
    std::rethrow_exception(failure);
}

/// After a failure the player can touch and see again, whatever is there.
Task<> GameStateManager::Uncover(std::shared_ptr<IGameStateTransition> transition) {
    EventSystemContainer::ResetBlockers("GameStateManager");
    try {
        co_await transition->Hide();
    } catch (...) {
        // Only logged, so that the caller receives the original failure and not this one.
        Log::Exception(std::current_exception());
    }
}

}  // namespace Core
