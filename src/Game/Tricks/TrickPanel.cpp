/*
 * Runs the button of one trick: shows its stock, price or lock, and starts it when clicked.
 * `Trick` decides for both the look and the click whether the trick can be used at this moment. A
 * click hands the new trick to the flow, and the trick calls back into `PlayApply` for the
 * button's animation. Completed transactions refresh the number.
 */
#include "Game/Tricks/TrickPanel.h"

#include "Core/Widgets/Animation/AnimatorAsync.h"

namespace Game {

DESCRIBE(TrickPanel) {
    is.A<Component>();
    is.Injected<&TrickPanel::_tricks, &TrickPanel::_items, &TrickPanel::_boards, &TrickPanel::_flow>();
    is.Stored<&TrickPanel::_item>("Item");
    is.Stored<&TrickPanel::_look>("Look");
    is.Stored<&TrickPanel::_group>("Group");
    is.Stored<&TrickPanel::_image>("Image");
    is.Stored<&TrickPanel::_amount>("Amount");
    is.Stored<&TrickPanel::_price>("Price");
    is.Stored<&TrickPanel::_unlockLevel>("UnlockLevel");
    is.On<&TrickPanel::OnTransaction, &TransactionEvent::Transaction>(TransactionEvent::COMPLETE);
}

void TrickPanel::OnCreated() {
    Owner().GetOrAdd<ClickHandler>().OnClick = [this] { OnButtonClick(); };
}

/// Updates the number once new tricks have landed here.
Task<> TrickPanel::OnTransaction(std::shared_ptr<const Transaction> transaction) {
    co_await transaction->Context->GetAnimationSource(_item);
    Refresh();
}

void TrickPanel::Refresh() {
    const TrickConfig& trick = _tricks->Get(_item);
    const int64_t held = _items->Amount(_item);
    _unlockLevel->UpdateParameters({trick.UnlockLevel});
    _image->sprite = _item.Load()->GetSpriteData("button").Sprite;
    _amount->Text = std::to_string(held);
    _price->Setup(trick.Price);
    _look->SetState(IsLocked() ? "locked" : held > 0 ? "available" : "need_buy");
}

// The trick opens on the unlock level itself: with an `UnlockLevel` of 5, index 4 is locked and
// index 5 is not.
bool TrickPanel::IsLocked() const { return _boards->Level().Index < _tricks->Get(_item).UnlockLevel; }

// Returns a new trick for the current board, or null if it cannot be used now. Stock is not
// considered, because `ApplyTrickFlow` buys a trick that the player lacks.
std::shared_ptr<ITrick> TrickPanel::Trick() {
    if (IsLocked() || _boards->BoardControllers().empty()) return nullptr;
    BoardController& board = _boards->CurrentBoard();
    if (!board.IsActive() || !board.View() || board.IsTrickInProgress()) return nullptr;
    // The trick may outlive this panel, hence the link: without a panel, the callback returns a
    // finished task and nothing waits for an animation.
    auto trick = MakeTrick(_tricks->Get(_item).Type, Shared(board),
                           [link = Link<TrickPanel>(this)] { return link ? link->PlayApply() : Done(); });
    return trick->CanApply() ? trick : nullptr;
}

/// Fades the button while the trick cannot be used. Locked tricks have a look of their own instead.
void TrickPanel::OnUpdate() {
    constexpr float Faded = 0.45f;
    const bool isUsable = Trick() != nullptr, isBright = isUsable || IsLocked();
    _group->IsInteractable = isUsable;
    // Fades only when the state changes. Starting the tween again at every update would keep it
    // from finishing.
    if (std::exchange(_isBright, isBright) == isBright) return;
    KillTweens(*_group);
    FadeTo(*_group, isBright ? 1 : Faded, 0.12f);
}

void TrickPanel::OnButtonClick() {
    if (auto trick = Trick()) _flow->Do(std::move(trick));
}

/// Completes early if the HUD is hidden. Its animations stop then, and the board must not wait for them.
Task<> TrickPanel::PlayApply() {
    const Task<> played = Owner().GetOrAdd<AnimatorAsync>().SetTriggerAsync("Apply", "end_apply", 1);
    co_await WaitUntil([this, played] { return played.HasEnded() || !IsActive(); });
}

}  // namespace Game
