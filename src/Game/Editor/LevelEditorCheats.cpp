#include "Core/Basics/CheatList.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Screens/States/Transitions.h"
#include "Game/Editor/EditorState.h"

namespace Game {

class LevelEditorCheats final : public Object, public ICheatProvider {
    DESCRIBED(LevelEditorCheats)
    std::vector<CheatList> Cheats() override {
        const auto open = [this] { _states->Enter<LevelEditorGameState, DefaultTransition>().Forget(); };
        return {{"LVLS", {CheatButton("Open Editor", open, CheatAction::Hide)}}};
    }
    IGameStateManager* _states = nullptr;
};
DESCRIBE(LevelEditorCheats) {
    is.A<ICheatProvider>();
    is.Injected<&LevelEditorCheats::_states>();
}

/// Binds the button after all services, so that it is the last one on the page of the levels.
class LevelEditorInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(LevelEditorInstaller)
    void InstallBindings(Container& container) override { container.Bind<LevelEditorCheats>(); }
};
DESCRIBE(LevelEditorInstaller) { is.A<IProjectInstaller>(); }

}  // namespace Game
