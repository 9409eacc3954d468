#include "Game/Editor/ActionsController.h"

namespace Game {

Action::Action(BoardConfig& frame, const std::function<void(BoardConfig&)>& edit) {
    const BoardConfig before = frame;
    edit(frame);
    _sizeBefore = before.LayoutSize;
    _sizeAfter = frame.LayoutSize;
    _layout = {before.Layout, frame.Layout};
    _blocks = {before.Blocks, frame.Blocks};
    _mechanics = {before.Mechanics, frame.Mechanics};
    _decors = {before.Decors, frame.Decors};
}

void Action::Do(BoardConfig& frame) const {
    frame.LayoutSize = _sizeAfter;
    _layout.Do(frame.Layout);
    _blocks.Do(frame.Blocks);
    _mechanics.Do(frame.Mechanics);
    _decors.Do(frame.Decors);
}

void Action::Undo(BoardConfig& frame) const {
    frame.LayoutSize = _sizeBefore;
    _layout.Undo(frame.Layout);
    _blocks.Undo(frame.Blocks);
    _mechanics.Undo(frame.Mechanics);
    _decors.Undo(frame.Decors);
}

bool Action::IsEmpty() const {
    return _sizeBefore == _sizeAfter && _layout.IsEmpty() && _blocks.IsEmpty() && _mechanics.IsEmpty() &&
           _decors.IsEmpty();
}

void ActionsController::Do(BoardConfig& frame, const std::function<void(BoardConfig&)>& edit) {
    Action action(frame, edit);
    if (action.IsEmpty()) return;
    _undoActions.push_back(std::move(action));
    _redoActions.clear();
}

void ActionsController::Undo(BoardConfig& frame) {
    if (!UndoAvailable()) return;
    _undoActions.back().Undo(frame);
    _redoActions.push_back(std::move(_undoActions.back()));
    _undoActions.pop_back();
}

void ActionsController::Redo(BoardConfig& frame) {
    if (!RedoAvailable()) return;
    _redoActions.back().Do(frame);
    _undoActions.push_back(std::move(_redoActions.back()));
    _redoActions.pop_back();
}

void ActionsController::Reset() {
    _undoActions.clear();
    _redoActions.clear();
}

}  // namespace Game
