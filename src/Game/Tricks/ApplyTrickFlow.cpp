#include "Game/Tricks/ApplyTrickFlow.h"

#include "Core/Basics/TextExtensions.h"

namespace Game {

DESCRIBE(ApplyTrickFlow) {
    is.Marked(Service{"level"});
    is.Injected<&ApplyTrickFlow::_boards, &ApplyTrickFlow::_stock, &ApplyTrickFlow::_dispatcher,
                &ApplyTrickFlow::_tracker>();
}

/// Finishes running animations quickly and then applies the trick, so that no press is lost. Ignores the press only
/// while another trick is shown.
Task<> ApplyTrickFlow::Run(std::shared_ptr<ITrick> trick) {
    const BoardController* board = &_boards->CurrentBoard();
    if (_isFinishing || board->IsTrickInProgress()) co_return;
    co_await FinishAnimations();
    if (board != &_boards->CurrentBoard() || !trick->CanApply()) co_return;  // the next board may have started
    if (_stock->Count(trick->Type()) > 0)
        ApplyAvailableTrick(std::move(trick));
    else
        BuyTrickAndApply(std::move(trick));
}

/// Speeds up the game until the board's animations have ended. The model is up to date already.
Task<> ApplyTrickFlow::FinishAnimations() {
    constexpr float FastForward = 20;
    const BoardController& board = _boards->CurrentBoard();
    if (board.IsStabilized()) co_return;
    Loop& loop = Current<Loop>();
    const float before = std::exchange(loop.TimeScale, FastForward);
    _isFinishing = true;
    const Finally end([&] {
        loop.TimeScale = before;
        _isFinishing = false;
    });
    co_await WaitUntil([&] { return board.IsStabilized(); });
}

void ApplyTrickFlow::ApplyAvailableTrick(std::shared_ptr<ITrick> trick) {
    if (Apply(trick)) _stock->Add(trick->Type(), -1, "on_level");
}

void ApplyTrickFlow::BuyTrickAndApply(std::shared_ptr<ITrick> trick) {
    const TrickType type = trick->Type();
    if (!_stock->CanPay(type)) return _stock->ShowBank("coins_buy_trick");
    if (!Apply(trick)) return;
    _stock->Pay(type, ToSnakeCase(EnumToText(type)) + "_buy");
    _stock->Add(type, 1, "buy");
    _stock->Add(type, -1, "on_level");
}

bool ApplyTrickFlow::Apply(std::shared_ptr<ITrick> trick) {
    if (!_boards->CurrentBoard().ApplyTrick(trick)) return false;
    _stock->PlayUseSound(trick->Type());
    _tracker->AddTrickUse(trick->Type());
    _dispatcher->Dispatch(TrickEvent(trick->Type()));
    return true;
}

}  // namespace Game
