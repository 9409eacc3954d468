#pragma once

#include <functional>
#include <memory>

#include "Game/Play/BoardController.h"

namespace Game {

enum class TrickType { Undo, UpShelf, Reshuffle, Magnet };
std::string_view NameOf(TrickType type);

/// Help that the player has or buys. It is made for one use, on a board with a view.
class ITrick {
public:
    virtual ~ITrick() = default;
    virtual TrickType Type() const = 0;
    virtual bool CanApply() const = 0;
    virtual Task<bool> Do() = 0;

    /// What happened before can't be undone any more.
    virtual bool ResetBoardHistory() const { return true; }
};

/// Plays on the button when the trick begins to act, and ends when that has been shown.
using ApplyAnimation = std::function<Task<>()>;

std::shared_ptr<ITrick> MakeTrick(TrickType type, std::shared_ptr<BoardController> board, ApplyAnimation onApply);

}  // namespace Game
