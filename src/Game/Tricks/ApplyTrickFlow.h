#pragma once

#include "Game/Play/BoardsManager.h"
#include "Game/Tricks/TrickStock.h"

namespace Game {

class TrickEvent final : public Event {
public:
    static constexpr std::string_view USED = "TrickEvent.USED";
    explicit TrickEvent(TrickType trick) : Event(USED), Trick(trick) {}
    const TrickType Trick;
};

/// Uses a trick on the current board: one that the player has, or one that he buys now.
class ApplyTrickFlow final : public Object {
    DESCRIBED(ApplyTrickFlow)
public:
    /// Returns at once; the trick goes on. Nothing is spent when the board does not take it.
    void Do(std::shared_ptr<ITrick> trick) { Run(std::move(trick)).Forget(); }

private:
    Task<> Run(std::shared_ptr<ITrick> trick);
    Task<> BringHome();
    void ApplyAvailableTrick(std::shared_ptr<ITrick> trick);
    void BuyTrickAndApply(std::shared_ptr<ITrick> trick);
    bool Apply(std::shared_ptr<ITrick> trick);

    BoardsManager* _boards = nullptr;
    ITrickStock* _stock = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    LevelTracker* _tracker = nullptr;
    bool _isHurrying = false;
};

}  // namespace Game
