#pragma once

#include "Game/Play/BoardsManager.h"

namespace Game {

/// Uses a trick on the current board: one that the player has, or one that he buys now.
class ApplyTrickFlow final : public Object {
    DESCRIBED(ApplyTrickFlow)
public:
    /// Returns at once; the trick goes on. Nothing is spent when the board does not take it.
    void Do(std::shared_ptr<ITrick> trick);

private:
    void ApplyAvailableTrick(std::shared_ptr<ITrick> trick);
    void BuyTrickAndApply(std::shared_ptr<ITrick> trick);
    bool Apply(std::shared_ptr<ITrick> trick);
    std::string GameId() const { return _tracker ? _tracker->GameId() : ""; }

    BoardsManager* _boards = nullptr;
    ITrickStock* _stock = nullptr;
    ILevelTracker* _tracker = nullptr;
};

}  // namespace Game
