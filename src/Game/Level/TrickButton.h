#pragma once

#include <map>

#include "Engine/Interface/Button.h"
#include "Engine/Text/Label.h"
#include "Game/Levels/LevelServices.h"

namespace Game {

/// The tricks of one level: each can be used a few times, and all are there again in the next.
class LevelTricks final : public Object, public ITrickStock {
    DESCRIBED(LevelTricks)
public:
    void Refill(TrickType trick, int amount);
    Signal<> OnChanged;

    int Count(TrickType trick) const override;
    void Add(TrickType trick, int amount, std::string source, std::string gameId) override;
    void PlayUseSound(TrickType trick) override;

    // Nothing is sold yet.
    bool CanPay(TrickType) const override { return false; }
    void Pay(TrickType, std::string, std::string) override {}
    void ShowBank(std::string) override;

private:
    std::map<TrickType, int> _left;
};

/// Offers a trick once the player has come far enough.
class TrickButton final : public Component {
    DESCRIBED(TrickButton)
public:
    TrickType Type = TrickType::Undo;

    /// A new level begins.
    void Refill(int level, LevelTricks& tricks);

    /// Plays when the trick begins to act.
    Task<> Jump();

    Signal<TrickButton*> OnClick;
    void OnEnabled() override;
    void OnDisabled() override { _click = {}; }

private:
    int _perLevel = 1;
    int _unlockLevel = 1;
    Link<Label> _amount;
    Handle _click;
    Handle _change;
};

}  // namespace Game
