#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Core/Flow/GameState/GameState.h"
#include "Core/Screens/UI/IUIManager.h"
#include "Core/Sound/IAudioManager.h"

namespace Core {

/// Controls a game state. Bound in the container of the state's scene.
class IGameStateController {
public:
    virtual ~IGameStateController() = default;
    virtual Task<> Initialize() = 0;  ///< before the HUD is created
    virtual Task<> Start() = 0;       ///< after that; the loading screen is still visible
    virtual void Dispose() = 0;
};

/// Gives the services of a state's scene access to the state's parameters. Derived classes are described with
/// `is.MadeFrom<IGameStateHolder*>();`.
template<class TParams> class GameStateContext : public Object {
    DESCRIBED_HERE(GameStateContext) { is.template On<&GameStateContext::OnChange>(GameStateEvent::CHANGE); }

public:
    explicit GameStateContext(IGameStateHolder* state) : Params(std::dynamic_pointer_cast<TParams>(state->Params())) {}
    const std::shared_ptr<TParams> Params;  ///< may be null

    /// Cancelled when the game starts to leave the state.
    CancelToken EndToken() const { return _end.Token(); }

private:
    void OnChange() { _end.Cancel(); }
    const CancelSource _end;
};

/// Common behaviour of game states. Derive from `GameState` instead.
class GameStateBase : public IGameState {
    DESCRIBED(GameStateBase)
public:
    explicit GameStateBase(std::shared_ptr<IGameStateParams> params) : Params(std::move(params)) {}

    Task<> SwitchScene(IScope* scope) final;
    Task<> Enter(IScope* scope) final;
    Task<> Exit(IScope* scope) final;

protected:
    // ---- The state's assets, by address ----

    virtual std::vector<std::string> AudioConfigs() const = 0;
    virtual std::string SceneContext() const = 0;  ///< the template that binds its services
    virtual std::string HUD() const = 0;

    virtual Task<> LoadResources(IScope*) { return Done(); }
    virtual void UnloadResources() {}

    const std::shared_ptr<IGameStateParams> Params;

private:
    virtual const ClassInfo& HUDClass() const = 0;
    virtual IGameStateController* FindController(Container& container) = 0;

    Task<> LoadAudio(IScope* scope);
    Task<> ShowHUD();
    Task<> HideHUD();

    IUIManager* _uiManager = nullptr;
    IAudioManager* _audioManager = nullptr;
    IGameStateController* _controller = nullptr;
    Link<Component> _hudView;
    Link<IUIComponent> _hud;  // the same object as `_hudView`
};

/// A state with a scene, music and a HUD of its own:
///
///     class MetaState final : public GameState<MetaStateContext, MetaStateController, MetaHUD> {
///         DESCRIBED(MetaState)
///     public:
///         using GameState::GameState;
///         ...
///     };
///     DESCRIBE(MetaState) {
///         is.A<GameState>();
///         is.MadeFrom<std::shared_ptr<IGameStateParams>>();
///     }
template<class TContext, class TController, class THUD> class GameState : public GameStateBase {
    DESCRIBED_HERE(GameState) { is.template A<GameStateBase>(); }

protected:
    using GameStateBase::GameStateBase;

    /// Both are set before `LoadResources` is called. Null if the scene does not bind them.
    TContext* Context = nullptr;
    TController* Controller = nullptr;

private:
    const ClassInfo& HUDClass() const final { return ClassOf<THUD>(); }
    IGameStateController* FindController(Container& container) final {
        Context = container.TryResolve<TContext>();
        return Controller = container.TryResolve<TController>();
    }
};

}  // namespace Core
