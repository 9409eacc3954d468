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

DESCRIBE(LevelTricks) { is.A<ITrickStock>(); }

void LevelTricks::Refill(TrickType trick, int amount) {
    _left[trick] = amount;
    OnChanged();
}

int LevelTricks::Count(TrickType trick) const {
    const auto found = _left.find(trick);
    return found == _left.end() ? 0 : found->second;
}

void LevelTricks::Add(TrickType trick, int amount, std::string, std::string) {
    _left[trick] += amount;
    OnChanged();
}

/// The others are heard when their effect is seen.
void LevelTricks::PlayUseSound(TrickType trick) {
    if (trick == TrickType::UpShelf) PlaySound("trick-upshelf");
}

void LevelTricks::ShowBank(std::string) { PlaySound("error"); }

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

void TrickButton::Refill(int level, LevelTricks& tricks) {
    Owner().SetActive(level >= _unlockLevel);
    _change = tricks.OnChanged.Listen([this, &tricks] {
        const int left = tricks.Count(Type);
        _amount->Text = std::to_string(left);
        Owner().Get<Button>()->IsInteractable = left > 0;
    });
    tricks.Refill(Type, _perLevel);
}

Task<> TrickButton::Jump() {
    return Sequence().Append(ScaleTo(GetTransform(), 1.2f, 0.1f)).Append(ScaleTo(GetTransform(), 1, 0.2f).Ease(Ease::OutBack)).GetTask();
}

}  // namespace Game
