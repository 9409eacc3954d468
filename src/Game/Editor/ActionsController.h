#pragma once

#include <functional>
#include <vector>

#include "Game/Board/BoardConfig.h"

namespace Game {

/// The difference between two versions of a list. Restoring either version also restores the order of the elements.
template<class T> class ListChange {
public:
    ListChange() = default;
    ListChange(const std::vector<T>& before, const std::vector<T>& after) {
        const auto [firstBefore, firstAfter] = std::ranges::mismatch(before, after);
        auto endBefore = before.end(), endAfter = after.end();
        while (endBefore != firstBefore && endAfter != firstAfter && *std::prev(endBefore) == *std::prev(endAfter)) {
            --endBefore;
            --endAfter;
        }
        _index = firstBefore - before.begin();
        _before.assign(firstBefore, endBefore);
        _after.assign(firstAfter, endAfter);
    }

    void Do(std::vector<T>& list) const { Replace(list, _before, _after); }
    void Undo(std::vector<T>& list) const { Replace(list, _after, _before); }
    bool IsEmpty() const { return _before.empty() && _after.empty(); }

private:
    void Replace(std::vector<T>& list, const std::vector<T>& old, const std::vector<T>& replacement) const {
        const auto begin = list.begin() + _index;
        list.insert(list.erase(begin, begin + std::ssize(old)), replacement.begin(), replacement.end());
    }

    std::ptrdiff_t _index = 0;  // of the first element that differs
    std::vector<T> _before;
    std::vector<T> _after;
};

/// One step that can be undone: the changes to a board's size, cells, blocks, mechanics and decors.
class Action {
public:
    /// Applies the edit to the board, and records what it changes.
    Action(BoardConfig& board, const std::function<void(BoardConfig&)>& edit);

    void Do(BoardConfig& board) const;
    void Undo(BoardConfig& board) const;
    bool IsEmpty() const;  ///< whether the edit has changed nothing

private:
    GridPoint _sizeBefore, _sizeAfter;
    ListChange<GridPoint> _layout;
    ListChange<CellConfig> _blocks;
    ListChange<MechanicConfig> _mechanics;
    ListChange<DecorConfig> _decors;
};

/// The undo and redo history of one board. Edits that change nothing are not recorded.
class ActionsController {
public:
    void Do(BoardConfig& board, const std::function<void(BoardConfig&)>& edit);
    void Undo(BoardConfig& board);
    void Redo(BoardConfig& board);
    void Reset();

    bool UndoAvailable() const { return !_undoActions.empty(); }
    bool RedoAvailable() const { return !_redoActions.empty(); }

private:
    std::vector<Action> _undoActions;
    std::vector<Action> _redoActions;
};

}  // namespace Game
