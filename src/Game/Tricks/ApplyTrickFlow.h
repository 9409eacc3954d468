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

/// Uses a trick on the current board. A player who has none buys it.
class ApplyTrickFlow final : public Object {
    DESCRIBED(ApplyTrickFlow)
public:
    /// Starts the trick and returns at once. Nothing is spent if the board does not accept it.
    void Do(std::shared_ptr<ITrick> trick) { Run(std::move(trick)).Forget(); }

private:
    Task<> Run(std::shared_ptr<ITrick> trick);
    Task<> FinishAnimations();
    void ApplyAvailableTrick(std::shared_ptr<ITrick> trick);
    void BuyTrickAndApply(std::shared_ptr<ITrick> trick);
    bool Apply(std::shared_ptr<ITrick> trick);

    BoardsManager* _boards = nullptr;
    ITrickStock* _stock = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    LevelTracker* _tracker = nullptr;
    bool _isFinishing = false;
};

}  // namespace Game
