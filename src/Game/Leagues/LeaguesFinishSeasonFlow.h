#pragma once

#include "Core/Screens/Windows/WindowManager.h"
#include "Game/Leagues/LeaguesController.h"

namespace Game {

/// Shows the player how his seasons have ended, gives him his presents, and lets him into the one that is on. What he
/// doesn't get to see waits for him at home.
class LeaguesFinishSeasonFlow final : public Object {
    DESCRIBED(LeaguesFinishSeasonFlow)
public:
    Task<> Do();

private:
    Task<> Present(RewardModel reward, std::string look, std::string window, int place) const;

    LeaguesController* _leagues = nullptr;
    RewardManager* _rewards = nullptr;
    WindowManager* _windows = nullptr;
};

}  // namespace Game
