#include "Game/Editor/EditorState.h"

#include "Core/Basics/Device/Constants.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Screens/States/Transitions.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/ContainerContext.h"

namespace Game {

DESCRIBE(LevelEditorGameState) {
    is.A<IGameState>();
    is.Injected<&LevelEditorGameState::_audio>(Optional);
}
DESCRIBE(LevelEditorCheats) {
    is.A<ICheatProvider>();
    is.Injected<&LevelEditorCheats::_states>();
}

namespace {

class LevelEditorInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(LevelEditorInstaller)
    void InstallBindings(Container& container) override {
        if (Current<Constants>().Admin) container.Bind<LevelEditorCheats>();
    }
};
DESCRIBE(LevelEditorInstaller) { is.A<IProjectInstaller>(); }

}  // namespace

Task<> LevelEditorGameState::SwitchScene(IScope* scope) {
    co_await SwitchToCommonScene(std::string(ClassName()), scope);
    Instantiate("scenes/editor");
}

Task<> LevelEditorGameState::Enter(IScope*) {
    if (_audio) _audio->StopMusic();
    return Done();
}

Task<> LevelEditorGameState::Exit(IScope*) {
    ContainerContext::Clear();
    return Done();
}

std::vector<CheatList> LevelEditorCheats::Cheats() {
    const auto open = [this] { _states->Enter<LevelEditorGameState, DefaultTransition>().Forget(); };
    return {{"LVLS", {CheatButton("Open Editor", open, CheatAction::Hide)}}};
}

}  // namespace Game
