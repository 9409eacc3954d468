#include "Game/Tricks/ApplyTrickFlow.h"

#include "Core/Basics/Extensions/TextExtensions.h"

namespace Game {

DESCRIBE(ApplyTrickFlow) {
    is.Marked(Service{"level"});
    is.Injected<&ApplyTrickFlow::_boards, &ApplyTrickFlow::_stock, &ApplyTrickFlow::_dispatcher,
                &ApplyTrickFlow::_tracker>();
}

void ApplyTrickFlow::Do(std::shared_ptr<ITrick> trick) {
    if (!_boards->CurrentBoard().IsStabilized() || !trick->CanApply()) return;
    if (_stock->Count(trick->Type()) > 0)
        ApplyAvailableTrick(std::move(trick));
    else
        BuyTrickAndApply(std::move(trick));
}

void ApplyTrickFlow::ApplyAvailableTrick(std::shared_ptr<ITrick> trick) {
    if (Apply(trick)) _stock->Add(trick->Type(), -1, "on_level");
}

void ApplyTrickFlow::BuyTrickAndApply(std::shared_ptr<ITrick> trick) {
    const TrickType type = trick->Type();
    if (!_stock->CanPay(type)) return _stock->ShowBank("coins_buy_trick");
    if (!Apply(trick)) return;
    _stock->Pay(type, ToSnakeCase(NameOf(type)) + "_buy");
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
