#include "Game/Tutorials/CoreTutorialScript.h"

namespace Game {

DESCRIBE(CoreTutorialScript) {
    is.A<TutorialScript>();
    is.Injected<&CoreTutorialScript::_levels>();
    is.On<&CoreTutorialScript::OnBoardEvent>(BoardEvent::BOARD_STARTED);
    is.On<&CoreTutorialScript::OnBoardEvent>(BoardEvent::BOARD_COMPLETED);
    is.On<&CoreTutorialScript::OnBoardEvent>(BoardEvent::GAME_COMPLETED);
    is.On<&CoreTutorialScript::OnBoardEvent>(BoardEvent::BLOCK_COLLECTED);
    is.On<&CoreTutorialScript::OnBoardEvent>(BoardEvent::BLOCK_MERGED);
}

Task<> CoreTutorialScript::Next(std::string_view event, int board) {
    return _waits.emplace_back(Wait{event, board, {}}).End.GetTask();
}

/// Completes the waits for this event. The list is replaced first, since a resumed coroutine may add a new wait at
/// once.
void CoreTutorialScript::OnBoardEvent(const BoardEvent& event) {
    if (!event.Success && event.Type != BoardEvent::BOARD_STARTED) return;
    for (const Wait& wait : std::exchange(_waits, {})) {
        if (wait.Event == event.Type && (wait.Board == Any || wait.Board == event.BoardIndex))
            wait.End.TrySet();
        else
            _waits.push_back(wait);
    }
}

}  // namespace Game
