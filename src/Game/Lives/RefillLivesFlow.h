#pragma once

#include "Core/Screens/Windows/WindowManager.h"
#include "Game/Adverts/Adverts.h"
#include "Game/Lives/RefillLivesWindow.h"
#include "Game/Shop/IBankManager.h"

namespace Game {

/// Helps who wants to play and has no life: for coins, for an advert, or by waiting.
class RefillLivesFlow final : public Object {
    DESCRIBED(RefillLivesFlow)
public:
    /// Ends when the player has closed the window, whether he has a life now or not. Cancelled when it can't be shown.
    Task<> Do(std::string source, CancelToken token = {}, RefillLivesTerms terms = {});

private:
    WindowManager* _windows = nullptr;
    LivesManager* _lives = nullptr;
    IBankManager* _bank = nullptr;
    IAdvertManager* _adverts = nullptr;
};

}  // namespace Game
