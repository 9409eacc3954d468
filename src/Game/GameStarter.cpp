#include "Core/Startup/Bootstrapper.h"
#include "Core/Startup/ProjectInstaller.h"
#include "Engine/Assets/Template.h"
#include "Engine/Graphics/Visual.h"
#include "Game/Game.h"

namespace Game {

/// Leads straight into the level that the player has reached.
class GameStarter final : public Object, public IGameStarter {
    DESCRIBED(GameStarter)
public:
    Task<> Enter(IScope*) override {
        Current<SortingLayers>().names = {"Default", "Gameplay", "GameplayForeground", "UI", "UIOverlay"};
        return Done();
    }
    Task<> Start(IScope*) override {
        LoadScene("scenes/level");
        return Done();
    }
};
DESCRIBE(GameStarter) { is.A<IGameStarter>(); }

class GameInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(GameInstaller)
    void InstallBindings(Container& container) override { container.Bind<GameStarter>(); }
};
DESCRIBE(GameInstaller) { is.A<IProjectInstaller>(); }

}  // namespace Game
