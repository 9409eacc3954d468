/*
 * Decides which game state the player enters at launch. `Enter` sets up the sorting layers and
 * goes to the initial state, while `Start` picks the first real screen. The editor switch comes
 * first, then a level number, then home if it is open, and otherwise the current level.
 */
#include "Core/Screens/States/Transitions.h"
#include "Core/Start/Automation.h"
#include "Core/Start/Bootstrapper.h"
#include "Engine/Graphics/Visual.h"
#include "Game/Editor/EditorState.h"
#include "Game/Home/MetaState.h"
#include "Game/Level/CoreState.h"

namespace Game {

/// Opens the first screen: home, or the player's current level while home is still locked. The switches "editor" and
/// "level" open the level editor or a certain level instead.
class GameStarter final : public Object, public IGameStarter {
    DESCRIBED(GameStarter)
public:
    Task<> Enter(IScope* scope) override {
        Current<SortingLayers>().names = {"Default", "Gameplay", "GameplayForeground", "UI", "UIOverlay"};
        return _states->Enter<InitState, InitialTransition>(nullptr, scope);
    }
    Task<> Start(IScope* scope) override {
        if (_switches && _switches->GetBool("editor", false))
            return _states->Enter<LevelEditorGameState, LoadingTransition>(nullptr, scope);
        // Without switches, or without this one, the level is 0, which means that none was asked
        // for. Negative numbers count the same.
        const int level = _switches ? _switches->GetInt("level", 0) : 0;
        // A given level skips home even if that is open: with 12, level 12 becomes the current one
        // and its config is what `CoreState` gets below.
        if (level > 0)
            _levels->SetCurrentLevel(level);
        else if (_home->IsOpen())
            return _states->Enter<MetaState, LoadingTransition>(nullptr, scope);
        return _states->Enter<CoreState, LoadingTransition>(
            std::make_shared<CoreStateParams>(_levels->GetCurrentLevelConfig()), scope);
    }

private:
    IGameStateManager* _states = nullptr;
    LevelsManager* _levels = nullptr;
    IHomeScreen* _home = nullptr;
    IAutomationEnvironment* _switches = nullptr;
};
DESCRIBE(GameStarter) {
    is.A<IGameStarter>();
    is.Marked(Service{});
    is.Injected<&GameStarter::_states, &GameStarter::_levels, &GameStarter::_home>();
    // May stay null, so `Start` checks it before each use.
    is.Injected<&GameStarter::_switches>(Optional);
}

}  // namespace Game
