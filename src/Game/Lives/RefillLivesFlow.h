#pragma once

#include "Core/Screens/Windows/WindowManager.h"
#include "Game/Adverts/Adverts.h"
#include "Game/Bank/IBankManager.h"
#include "Game/Lives/RefillLivesWindow.h"

namespace Game {

/// Lets the player get missing lives: for coins, for an advert, or by waiting.
class RefillLivesFlow final : public Object {
    DESCRIBED(RefillLivesFlow)
public:
    /// Completes when the player has closed the window, with or without a new life. Cancelled if the window cannot be
    /// shown.
    Task<> Do(std::string source, CancelToken token = {}, RefillLivesOptions options = {});

private:
    WindowManager* _windows = nullptr;
    LivesManager* _lives = nullptr;
    IBankManager* _bank = nullptr;
    IAdvertManager* _adverts = nullptr;
};

}  // namespace Game
