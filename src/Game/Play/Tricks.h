#pragma once

#include <functional>
#include <memory>

#include "Game/Board/BoardTricks.h"
#include "Game/Play/BoardController.h"

namespace Game {

/// Plays the animation of the trick's button.
using ApplyAnimation = std::function<Task<>()>;

/// A trick on a board. An object is made for a single use.
class ITrick {
public:
    virtual ~ITrick() = default;
    virtual TrickType Type() const = 0;
    virtual bool CanApply() const = 0;

    /// Makes the trick's move on its board.
    virtual Dishes Do(BoardChanges* changes) = 0;
    virtual Task<> ShowOnButton() const = 0;

    /// Whether earlier moves can no longer be undone afterwards.
    virtual bool ResetBoardHistory() const { return true; }
};

std::shared_ptr<ITrick> MakeTrick(TrickType type, std::shared_ptr<BoardController> board, ApplyAnimation onApply);

}  // namespace Game
