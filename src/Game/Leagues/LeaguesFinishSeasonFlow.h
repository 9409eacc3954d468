#pragma once

#include "Core/Screens/Windows/WindowManager.h"
#include "Game/Leagues/LeaguesController.h"

namespace Game {

/// Shows the results of seasons that are over, gives their rewards, and moves the player into the current season.
/// Rewards that the player does not get to see are shown later at home.
class LeaguesFinishSeasonFlow final : public Object {
    DESCRIBED(LeaguesFinishSeasonFlow)
public:
    Task<> Do();

private:
    Task<> Present(RewardModel reward, std::string look, std::string window, int position) const;

    LeaguesController* _leagues = nullptr;
    RewardManager* _rewards = nullptr;
    WindowManager* _windows = nullptr;
};

}  // namespace Game
