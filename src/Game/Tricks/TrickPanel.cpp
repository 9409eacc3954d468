#include "Game/Tricks/TrickPanel.h"

#include "Core/Widgets/Animation/AnimatorAsync.h"

namespace Game {

DESCRIBE(TrickPanel) {
    is.A<Component>();
    is.Injected<&TrickPanel::_tricks, &TrickPanel::_items, &TrickPanel::_boards, &TrickPanel::_flow>();
    is.Stored<&TrickPanel::_item>("Item");
    is.Stored<&TrickPanel::_look>("Look");
    is.Stored<&TrickPanel::_image>("Image");
    is.Stored<&TrickPanel::_amount>("Amount");
    is.Stored<&TrickPanel::_price>("Price");
    is.Stored<&TrickPanel::_unlockLevel>("UnlockLevel");
    is.On<&TrickPanel::OnTransaction, &TransactionEvent::Transaction>(TransactionEvent::COMPLETE);
}

void TrickPanel::OnCreated() {
    Owner().GetOrAdd<ClickHandler>().OnClick = [this] { OnButtonClick(); };
}

/// New ones count when they have flown here.
Task<> TrickPanel::OnTransaction(std::shared_ptr<const Transaction> transaction) {
    co_await transaction->Context->GetAnimationSource(_item);
    Refresh();
}

void TrickPanel::Refresh() {
    const TrickConfig& trick = _tricks->Get(_item);
    const int64_t held = _items->Amount(_item);
    _unlockLevel->UpdateParameters({trick.UnlockLevel});
    _image->sprite = _item.Load()->GetSpriteData("button").sprite;
    _amount->Text = std::to_string(held);
    _price->Setup(trick.Price);
    _look->SetState(_boards->Level().Index < trick.UnlockLevel ? "locked" : held > 0 ? "available" : "need_buy");
}

void TrickPanel::OnButtonClick() {
    if (_boards->BoardControllers().empty()) return;
    BoardController& board = _boards->CurrentBoard();
    const TrickConfig& config = _tricks->Get(_item);
    if (_boards->Level().Index < config.UnlockLevel || !board.IsActive() || !board.View()) return;
    const auto trick = MakeTrick(config.Type, Shared(board),
                                 [link = Link<TrickPanel>(this)] { return link ? link->PlayApply() : Done(); });
    if (trick->CanApply()) _flow->Do(trick);
}

/// It stands still while the HUD is away, and the board doesn't wait for that.
Task<> TrickPanel::PlayApply() {
    const Task<> played = Owner().GetOrAdd<AnimatorAsync>().SetTriggerAsync("Apply", "end_apply", 1);
    co_await WaitUntil([this, played] { return played.HasEnded() || !IsActive(); });
}

}  // namespace Game
