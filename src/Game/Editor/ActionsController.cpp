/*
 * Records edits as differences, which can be replayed in both directions. An Action runs the edit
 * on the board and compares the result with a copy from before; the controller moves such actions
 * between an undo and a redo stack. The differences are stored by index, so these lists must not
 * be changed elsewhere between the calls.
 */
#include "Game/Editor/ActionsController.h"

namespace Game {

Action::Action(BoardConfig& board, const std::function<void(BoardConfig&)>& edit) {
    const BoardConfig before = board;
    edit(board);
    _sizeBefore = before.LayoutSize;
    _sizeAfter = board.LayoutSize;
    _layout = {before.Layout, board.Layout};
    _blocks = {before.Blocks, board.Blocks};
    _mechanics = {before.Mechanics, board.Mechanics};
    _decors = {before.Decors, board.Decors};
}

void Action::Do(BoardConfig& board) const {
    board.LayoutSize = _sizeAfter;
    _layout.Do(board.Layout);
    _blocks.Do(board.Blocks);
    _mechanics.Do(board.Mechanics);
    _decors.Do(board.Decors);
}

void Action::Undo(BoardConfig& board) const {
    board.LayoutSize = _sizeBefore;
    _layout.Undo(board.Layout);
    _blocks.Undo(board.Blocks);
    _mechanics.Undo(board.Mechanics);
    _decors.Undo(board.Decors);
}

bool Action::IsEmpty() const {
    return _sizeBefore == _sizeAfter && _layout.IsEmpty() && _blocks.IsEmpty() && _mechanics.IsEmpty() &&
           _decors.IsEmpty();
}

void ActionsController::Do(BoardConfig& board, const std::function<void(BoardConfig&)>& edit) {
    Action action(board, edit);
    // Compares just the recorded parts: an edit of HandSize alone stays on the board, but adds no
    // step and keeps the redo steps.
    if (action.IsEmpty()) return;
    _undoActions.push_back(std::move(action));
    // The undone steps no longer fit the lists of the changed board.
    _redoActions.clear();
}

void ActionsController::Undo(BoardConfig& board) {
    if (!UndoAvailable()) return;
    _undoActions.back().Undo(board);
    _redoActions.push_back(std::move(_undoActions.back()));
    _undoActions.pop_back();
}

void ActionsController::Redo(BoardConfig& board) {
    if (!RedoAvailable()) return;
    _redoActions.back().Do(board);
    _undoActions.push_back(std::move(_redoActions.back()));
    _redoActions.pop_back();
}

void ActionsController::Reset() {
    _undoActions.clear();
    _redoActions.clear();
}

}  // namespace Game
