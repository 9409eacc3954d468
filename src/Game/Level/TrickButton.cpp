/*
 * Keeps a button in step with the amount of its trick's item. A change of that item leads to
 * `Refresh`, which sets all parts anew from the current state. Creation only connects the click,
 * so the first display needs a call of `Refresh` or such a change.
 */
#include "Game/Level/TrickButton.h"

#include "Engine/Motion/Tween.h"

namespace Game {

DESCRIBE(TrickButton) {
    is.A<Component>();
    is.Injected<&TrickButton::_items>();
    is.Injected<&TrickButton::_tricks>();
    is.Injected<&TrickButton::_levels>();
    is.Stored<&TrickButton::Type, NamedForm<TrickType>>("Type");
    is.Stored<&TrickButton::_amount>("Amount");
    is.Stored<&TrickButton::_cost>("Cost");
    is.Stored<&TrickButton::_available>("Available");
    is.Stored<&TrickButton::_needBuy>("NeedBuy");
    is.On<&TrickButton::OnChange>(ItemEvent::CHANGE);
}

void TrickButton::OnCreated() {
    _click = Owner().Get<Button>()->OnClick.Listen([this] { OnClick(this); });
}

void TrickButton::OnChange(const ItemEvent& event) {
    if (event.Item() == _tricks->Get(Type).Item) Refresh();
}

void TrickButton::Refresh() {
    const TrickConfig& trick = _tricks->Get(Type);
    const int64_t held = _items->Amount(trick.Item);
    // Reaching a level raises no refresh here. With an unlock level of 5, the button is hidden at
    // 4 and appears with the first refresh at 5.
    Owner().SetActive(_levels->CurrentLevel() >= trick.UnlockLevel);
    _available->SetActive(held > 0);
    _needBuy->SetActive(held == 0);
    _amount->Text = std::to_string(held);
    _cost->Text = std::to_string(trick.Price.Value);
}

Task<> TrickButton::Jump() {
    return Sequence()
        .Append(ScaleTo(GetTransform(), 1.2f, 0.1f))
        .Append(ScaleTo(GetTransform(), 1, 0.2f).Ease(Ease::OutBack))
        .GetTask();
}

}  // namespace Game
