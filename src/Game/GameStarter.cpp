#include "Core/GameState/Transitions.h"
#include "Core/Startup/Bootstrapper.h"
#include "Core/Startup/ProjectInstaller.h"
#include "Engine/Assets/Template.h"
#include "Engine/Graphics/Visual.h"
#include "Game/Game.h"

namespace Game {

/// Plays the level that the player has reached.
class LevelState final : public IGameState {
    DESCRIBED(LevelState)
public:
    Task<> SwitchScene(IScope*) override {
        LoadScene("scenes/level");
        return Done();
    }
    Task<> Enter(IScope*) override { return Done(); }
    Task<> Exit(IScope*) override { return Done(); }
};
DESCRIBE(LevelState) { is.A<IGameState>(); }

class GameStarter final : public Object, public IGameStarter {
    DESCRIBED(GameStarter)
public:
    Task<> Enter(IScope* scope) override {
        Current<SortingLayers>().names = {"Default", "Gameplay", "GameplayForeground", "UI", "UIOverlay"};
        return _states->Enter<InitState, InitialTransition>(nullptr, scope);
    }
    Task<> Start(IScope* scope) override { return _states->Enter<LevelState, LoadingTransition>(nullptr, scope); }

private:
    IGameStateManager* _states = nullptr;
};
DESCRIBE(GameStarter) {
    is.A<IGameStarter>();
    is.Injected<&GameStarter::_states>();
}

class GameInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(GameInstaller)
    void InstallBindings(Container& container) override { container.Bind<GameStarter>(); }
};
DESCRIBE(GameInstaller) { is.A<IProjectInstaller>(); }

}  // namespace Game
