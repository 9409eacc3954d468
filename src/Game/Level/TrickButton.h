#pragma once

#include "Engine/Interface/Button.h"
#include "Engine/Text/Label.h"
#include "Game/Play/Tricks.h"

namespace Game {

/// Helps the player a few times in each level, once he has come far enough.
class TrickButton final : public Component {
    DESCRIBED(TrickButton)
public:
    TrickType Type = TrickType::Undo;

    void Refill(int level);
    void Use(std::shared_ptr<BoardController> board);

    Signal<TrickButton*> OnClick;
    void OnEnabled() override;
    void OnDisabled() override { _click = {}; }

private:
    void Show();

    int _perLevel = 1;
    int _unlockLevel = 1;
    Link<Label> _amount;
    int _left = 0;
    Handle _click;
};

}  // namespace Game
