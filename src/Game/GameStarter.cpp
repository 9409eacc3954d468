#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Screens/States/Transitions.h"
#include "Core/Start/Bootstrapper.h"
#include "Engine/Graphics/Visual.h"
#include "Game/Level/CoreState.h"

namespace Game {

/// Leads into the level that the player has reached.
class GameStarter final : public Object, public IGameStarter {
    DESCRIBED(GameStarter)
public:
    Task<> Enter(IScope* scope) override {
        Current<SortingLayers>().names = {"Default", "Gameplay", "GameplayForeground", "UI", "UIOverlay"};
        return _states->Enter<InitState, InitialTransition>(nullptr, scope);
    }
    Task<> Start(IScope* scope) override {
        return _states->Enter<CoreState, LoadingTransition>(
            std::make_shared<CoreStateParams>(_levels->GetCurrentLevelConfig()), scope);
    }

private:
    IGameStateManager* _states = nullptr;
    LevelsManager* _levels = nullptr;
};
DESCRIBE(GameStarter) {
    is.A<IGameStarter>();
    is.Injected<&GameStarter::_states>();
    is.Injected<&GameStarter::_levels>();
}

class GameInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(GameInstaller)
    void InstallBindings(Container& container) override { container.Bind<GameStarter>(); }
};
DESCRIBE(GameInstaller) { is.A<IProjectInstaller>(); }

}  // namespace Game
