/*
 * Enters the level editor by switching to the common scene and then instantiating the editor, and
 * clears the `ContainerContext` on leaving.
 */
#include "Game/Editor/EditorState.h"

#include "Core/Screens/States/Transitions.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/ContainerContext.h"

namespace Game {

DESCRIBE(LevelEditorGameState) {
    is.A<IGameState>();
    is.Injected<&LevelEditorGameState::_audio>(Optional);
}

Task<> LevelEditorGameState::SwitchScene(IScope* scope) {
    co_await SwitchToCommonScene(std::string(ClassName()), scope);
    Instantiate("scenes/editor");
}

Task<> LevelEditorGameState::Enter(IScope*) {
    // The audio manager is an optional dependency, so it may be null.
    if (_audio) _audio->StopMusic();
    return Done();
}

Task<> LevelEditorGameState::Exit(IScope*) {
    ContainerContext::Clear();
    return Done();
}

}  // namespace Game
