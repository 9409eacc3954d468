#pragma once

#include <memory>
#include <string>

#include "Core/Basics/Diagnostics.h"
#include "Core/Core.h"
#include "Engine/Container/Container.h"

namespace Core {

/// The base class for the parameters of a state.
class IGameStateParams : public Object {
    DESCRIBED(IGameStateParams)
public:
    virtual bool ShowHUDAtStart() const { return true; }
};

/// A state of the game: the home screen, a level, the editor. A new object is created each time a state is entered.
class IGameState : public Object {
    DESCRIBED(IGameState)
public:
    virtual Task<> SwitchScene(IScope* scope) = 0;  ///< replaces the current scene by that of the state
    virtual Task<> Enter(IScope* scope) = 0;
    virtual Task<> Exit(IScope* scope) = 0;
};

/// Whether this is the class name of a state. Settings and saves refer to states by these names.
inline bool IsGameState(const std::string& name) {
    const ClassInfo* info = Classes::Find(name);
    return info && info->Is<IGameState>();
}

/// What covers the screen while the state changes.
class IGameStateTransition : public Object {
    DESCRIBED(IGameStateTransition)
public:
    virtual Task<> Show() = 0;
    virtual Task<> Hide() = 0;

    /// Tells the player that the new state has failed, and returns whether to try again. If not, the game goes back to
    /// an earlier state.
    virtual Task<bool> AskToTryAgain() { return Done(false); }
};

/// The current and the previous state. Both are updated as soon as the old state has ended.
class IGameStateHolder {
public:
    virtual ~IGameStateHolder() = default;
    virtual std::shared_ptr<IGameStateParams> Params() const = 0;
    virtual const ClassInfo* PrevState() const = 0;  ///< null before the second change
    virtual const ClassInfo* CurrState() const = 0;
};

/// An object with data of a state, which is cleared when the state ends.
class IGameStateContainer {
public:
    virtual ~IGameStateContainer() = default;
    virtual void Clear() = 0;
};

class GameStateEvent final : public Event {
public:
    static constexpr std::string_view START_CHANGE = "GameStateEvent.START_CHANGE";  ///< before the screen is covered
    static constexpr std::string_view CHANGE = "GameStateEvent.CHANGE";    ///< screen covered, old state still running
    static constexpr std::string_view CHANGED = "GameStateEvent.CHANGED";  ///< new state running, screen still covered
    static constexpr std::string_view FINISH_CHANGE =
        "GameStateEvent.FINISH_CHANGE";  ///< screen uncovered; `PrevState` is the new state, too
    GameStateEvent(std::string_view type, const ClassInfo* prevState, const ClassInfo* currState)
        : Event(type), PrevState(prevState), CurrState(currState) {}
    const ClassInfo* const PrevState;
    const ClassInfo* const CurrState;
};

/// Changes the state of the game. There is no other way to do so.
class IGameStateManager {
public:
    virtual ~IGameStateManager() = default;

    /// Completes when the new state is on the screen, and fails if the new state fails. During another change, or if
    /// `Application::MayLeave` refuses, the request is ignored and the task completes without an error.
    template<class State, class Transition>
    Task<> Enter(std::shared_ptr<IGameStateParams> params = nullptr, IScope* scope = nullptr) {
        return Enter(ClassOf<State>(), ClassOf<Transition>(), std::move(params), scope);
    }

protected:
    virtual Task<> Enter(const ClassInfo& state, const ClassInfo& transition, std::shared_ptr<IGameStateParams> params,
                         IScope* scope) = 0;
};

/// The state right after the start. It leaves the scene as it is.
class InitState final : public IGameState {
    DESCRIBED(InitState)
public:
    Task<> SwitchScene(IScope*) override { return Done(); }
    Task<> Enter(IScope*) override { return Done(); }
    Task<> Exit(IScope* scope) override;
};

/// Replaces the current scene by the common one, which is nearly empty.
Task<> SwitchToCommonScene(std::string state, IScope* scope);

/// A state that shows nothing but the common scene.
class EmptyState final : public IGameState {
    DESCRIBED(EmptyState)
public:
    Task<> SwitchScene(IScope* scope) override { return SwitchToCommonScene(std::string(ClassName()), scope); }
    Task<> Enter(IScope*) override { return Done(); }
    Task<> Exit(IScope*) override { return Done(); }
};

}  // namespace Core
