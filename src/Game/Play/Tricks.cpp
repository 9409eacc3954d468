/*
 * Turns a trick type into an object that checks and makes one kind of move on a board. MakeTrick
 * picks the class; its CanApply and Do then work on the board's model, except that undo also reads
 * the history kept by the controller. Do does not call CanApply, so the caller has to ask first.
 */
#include "Game/Play/Tricks.h"

#include <fmt/format.h>

namespace Game {

namespace {

class Trick : public ITrick {
public:
    // The trick shares ownership of the board, so the board lives at least as long. `onApply` must
    // hold a function, as calling an empty std::function throws.
    Trick(std::shared_ptr<BoardController> board, ApplyAnimation onApply)
        : _board(std::move(board)), _onApply(std::move(onApply)) {}
    Task<> ShowOnButton() const override { return _onApply(); }

protected:
    BoardModel& Model() const { return _board->Model(); }
    const std::shared_ptr<BoardController> _board;

private:
    const ApplyAnimation _onApply;
};

class UpShelfTrick final : public Trick {
public:
    using Trick::Trick;
    TrickType Type() const override { return TrickType::UpShelf; }
    bool CanApply() const override { return Model().Hand.HasBlocks(); }
    Dishes Do(BoardChanges* changes) override {
        constexpr int MaxBlocks = 3;
        return PushToShelf(Model(), MaxBlocks, changes);
    }
};

class ReshuffleTrick final : public Trick {
public:
    using Trick::Trick;
    TrickType Type() const override { return TrickType::Reshuffle; }
    bool CanApply() const override { return CanReshuffle(Model()); }
    Dishes Do(BoardChanges* changes) override { return Reshuffle(Model(), changes); }
};

class MagnetTrick final : public Trick {
public:
    using Trick::Trick;
    TrickType Type() const override { return TrickType::Magnet; }
    bool CanApply() const override { return CanUseMagnet(Model()); }
    Dishes Do(BoardChanges* changes) override { return UseMagnet(Model(), changes); }
};

class UndoTrick final : public Trick {
public:
    using Trick::Trick;
    TrickType Type() const override { return TrickType::Undo; }
    bool CanApply() const override { return _board->HasBoardHistory(); }
    // An undo leaves the older states in place, so that the next undo can go back one more move.
    bool ResetBoardHistory() const override { return false; }
    Dishes Do(BoardChanges* changes) override { return UndoMove(Model(), _board->GetLastBoardState(), changes); }
};

}  // namespace

std::shared_ptr<ITrick> MakeTrick(TrickType type, std::shared_ptr<BoardController> board, ApplyAnimation onApply) {
    switch (type) {
        case TrickType::Undo: return std::make_shared<UndoTrick>(std::move(board), std::move(onApply));
        case TrickType::UpShelf: return std::make_shared<UpShelfTrick>(std::move(board), std::move(onApply));
        case TrickType::Reshuffle: return std::make_shared<ReshuffleTrick>(std::move(board), std::move(onApply));
        case TrickType::Magnet: return std::make_shared<MagnetTrick>(std::move(board), std::move(onApply));
    }
    // Reached by a value outside the cases above, such as an unknown number cast to TrickType.
    throw std::invalid_argument(fmt::format("Trick type {} not supported", static_cast<int>(type)));
}

}  // namespace Game
