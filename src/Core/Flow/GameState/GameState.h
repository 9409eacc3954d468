#pragma once

#include <memory>
#include <string>

#include "Core/Basics/Diagnostics/Diagnostics.h"
#include "Core/Core.h"
#include "Engine/Container/Container.h"

namespace Core {

/// Parameters of a state. Those of one state derive from it.
class IGameStateParams : public Object {
    DESCRIBED(IGameStateParams)
public:
    virtual bool ShowHUDAtStart() const { return true; }
};

/// The home screen, a level, the editor: what the game is doing. A new object is made for every entry.
class IGameState : public Object {
    DESCRIBED(IGameState)
public:
    virtual Task<> SwitchScene(IScope* scope) = 0;  ///< puts its scene in place of the old one
    virtual Task<> Enter(IScope* scope) = 0;
    virtual Task<> Exit(IScope* scope) = 0;
};

/// Settings and saves name states by their classes.
inline bool IsGameState(const std::string& name) {
    const ClassInfo* info = Classes::Find(name);
    return info && info->Is<IGameState>();
}

/// What covers the screen during a change.
class IGameStateTransition : public Object {
    DESCRIBED(IGameStateTransition)
public:
    virtual Task<> Show() = 0;
    virtual Task<> Hide() = 0;

    /// Tells the player that the new state failed, and ends with whether to try again. Without it the change ends
    /// there.
    virtual Task<bool> AskToTryAgain() { return Done(false); }
};

/// The last change. From the moment the old state has ended, the new one is current.
class IGameStateHolder {
public:
    virtual ~IGameStateHolder() = default;
    virtual std::shared_ptr<IGameStateParams> Params() const = 0;
    virtual const ClassInfo* PrevState() const = 0;  ///< none before the second change
    virtual const ClassInfo* CurrState() const = 0;
};

/// Cleared when a state ends.
class IGameStateContainer {
public:
    virtual ~IGameStateContainer() = default;
    virtual void Clear() = 0;
};

class GameStateEvent final : public Event {
public:
    static constexpr std::string_view START_CHANGE = "GameStateEvent.START_CHANGE";  ///< before the screen is covered
    static constexpr std::string_view CHANGE = "GameStateEvent.CHANGE";    ///< covered; the old state is still there
    static constexpr std::string_view CHANGED = "GameStateEvent.CHANGED";  ///< the new state is there; still covered
    static constexpr std::string_view FINISH_CHANGE =
        "GameStateEvent.FINISH_CHANGE";  ///< uncovered; names the new state twice
    GameStateEvent(std::string_view type, const ClassInfo* prevState, const ClassInfo* currState)
        : Event(type), PrevState(prevState), CurrState(currState) {}
    const ClassInfo* const PrevState;
    const ClassInfo* const CurrState;
};

/// The one way from state to state.
class IGameStateManager {
public:
    virtual ~IGameStateManager() = default;

    /// Ends when the new state is on the screen, and fails when the new state does. A request during another change is
    /// refused and ends at once.
    template<class State, class Transition>
    Task<> Enter(std::shared_ptr<IGameStateParams> params = nullptr, IScope* scope = nullptr) {
        return Enter(ClassOf<State>(), ClassOf<Transition>(), std::move(params), scope);
    }

protected:
    virtual Task<> Enter(const ClassInfo& state, const ClassInfo& transition, std::shared_ptr<IGameStateParams> params,
                         IScope* scope) = 0;
};

/// The state right after the start, which changes nothing.
class InitState final : public IGameState {
    DESCRIBED(InitState)
public:
    Task<> SwitchScene(IScope*) override { return Done(); }
    Task<> Enter(IScope*) override { return Done(); }
    Task<> Exit(IScope* scope) override;
};

/// Puts the common, nearly empty scene in place of everything.
Task<> SwitchToCommonScene(std::string state, IScope* scope);

/// The common scene alone.
class EmptyState final : public IGameState {
    DESCRIBED(EmptyState)
public:
    Task<> SwitchScene(IScope* scope) override { return SwitchToCommonScene(std::string(ClassName()), scope); }
    Task<> Enter(IScope*) override { return Done(); }
    Task<> Exit(IScope*) override { return Done(); }
};

}  // namespace Core
