/*
 * Runs one change of state at a time and publishes which state is current. `Change` drives the
 * steps in order: cover the screen, exit the old state, update the holder, switch the scene, enter
 * the new state, uncover. The manager writes the fields of the holder, and other code reads them
 * through `IGameStateHolder`.
 */
#pragma once

#include "Core/Flow/ActionQueue/ActionQueue.h"
#include "Core/Flow/GameState/GameState.h"

namespace Core {

class GameStateHolder final : public Object, public IGameStateHolder {
    DESCRIBED(GameStateHolder)
public:
    std::shared_ptr<IGameStateParams> Params() const override { return StateParams; }
    const ClassInfo* PrevState() const override { return Previous; }
    const ClassInfo* CurrState() const override { return Current; }

    std::shared_ptr<IGameStateParams> StateParams;
    const ClassInfo* Previous = nullptr;
    const ClassInfo* Current = nullptr;
};

class GameStateManager final : public Object, public IGameStateManager {
    DESCRIBED(GameStateManager)
protected:
    Task<> Enter(const ClassInfo& state, const ClassInfo& transition, std::shared_ptr<IGameStateParams> params,
                 IScope* scope) override {
        return Change(&state, &transition, std::move(params), scope);
    }

private:
    Task<> Change(const ClassInfo* state, const ClassInfo* transition, std::shared_ptr<IGameStateParams> params,
                  IScope* scope);
    std::shared_ptr<IGameState> CreateState(const ClassInfo& state, const std::shared_ptr<IGameStateParams>& params);
    void SetCurrent(const ClassInfo* previous, const ClassInfo& state, const std::shared_ptr<IGameStateParams>& params);
    const ClassInfo* FallbackState(const ClassInfo& failed) const;
    Task<> ExitState(IScope* scope);
    // Prepares the queue between the switch of scene and the state's own `Enter`. Errors pass to
    // `Change`, which tries again or falls back.
    Task<> EnterState(IScope* scope);

    Container* _container = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    GameStateHolder* _holder = nullptr;
    IDiagnostics* _diagnostics = nullptr;
    IActionQueueExecutor* _executor = nullptr;
    std::shared_ptr<IGameState> _state;
    std::vector<const ClassInfo*> _visited;  // each state once, the newest last
    // Tested again after `MayLeave`, because another change may start during that wait.
    bool _isChanging = false;
};

}  // namespace Core
