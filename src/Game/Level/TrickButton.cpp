#include "Game/Level/TrickButton.h"

#include "Engine/Motion/Tween.h"
#include "Game/Stage/LevelSounds.h"

namespace Engine {
template<>
inline constexpr auto NamesOf<Game::TrickType> = Names<Game::TrickType>({
    {Game::TrickType::Undo, "Undo"}, {Game::TrickType::UpShelf, "UpShelf"}, {Game::TrickType::Reshuffle, "Reshuffle"}, {Game::TrickType::Magnet, "Magnet"},
});
}

namespace Game {

DESCRIBE(TrickButton) {
    is.A<Component>();
    is.Stored<&TrickButton::Type, NamedForm<TrickType>>("Type");
    is.Stored<&TrickButton::_perLevel>("PerLevel");
    is.Stored<&TrickButton::_unlockLevel>("UnlockLevel");
    is.Stored<&TrickButton::_amount>("Amount");
}

void TrickButton::OnEnabled() {
    _click = Owner().Get<Button>()->OnClick.Listen([this] { OnClick(this); });
}

void TrickButton::Refill(int level) {
    Owner().SetActive(level >= _unlockLevel);
    _left = _perLevel;
    Show();
}

void TrickButton::Show() {
    _amount->Text = std::to_string(_left);
    Owner().Get<Button>()->IsInteractable = _left > 0;
}

void TrickButton::Use(std::shared_ptr<BoardController> board) {
    if (_left == 0 || !board->IsActive() || !board->IsStabilized() || !board->View()) return;
    const auto jump = [link = Link<TrickButton>(this)]() -> Task<> {
        if (!link) return Done();
        return Sequence().Append(ScaleTo(link->GetTransform(), 1.2f, 0.1f)).Append(ScaleTo(link->GetTransform(), 1, 0.2f).Ease(Ease::OutBack)).GetTask();
    };
    const std::shared_ptr<ITrick> trick = MakeTrick(Type, board, jump);
    if (!trick->CanApply() || !board->ApplyTrick(trick)) return PlaySound("error");
    if (Type == TrickType::UpShelf) PlaySound("trick-upshelf");
    --_left;
    Show();
}

}  // namespace Game
