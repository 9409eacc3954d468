#pragma once

#include <functional>
#include <memory>

#include "Game/Board/BoardTricks.h"
#include "Game/Play/BoardController.h"

namespace Game {

/// Plays on the button of a trick that begins to act.
using ApplyAnimation = std::function<Task<>()>;

/// Help that the player has or buys. It is made for one use.
class ITrick {
public:
    virtual ~ITrick() = default;
    virtual TrickType Type() const = 0;
    virtual bool CanApply() const = 0;

    /// One move on its board.
    virtual Dishes Do(BoardChanges* changes) = 0;
    virtual Task<> ShowOnButton() const = 0;

    /// What happened before can't be undone any more.
    virtual bool ResetBoardHistory() const { return true; }
};

std::shared_ptr<ITrick> MakeTrick(TrickType type, std::shared_ptr<BoardController> board, ApplyAnimation onApply);

}  // namespace Game
