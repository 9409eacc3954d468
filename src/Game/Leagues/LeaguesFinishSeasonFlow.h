#pragma once

#include "Core/Player/Rewards/RewardManager.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Game/Leagues/LeaguesController.h"

namespace Game {

/// Shows the player how his season has ended, gives him his presents, and lets him into the next one.
///
/// His presents are stored in the same step in which the season changes. So whenever the game ends, each comes once: by
/// this or, when he comes home again, by itself.
class LeaguesFinishSeasonFlow final : public Object {
    DESCRIBED(LeaguesFinishSeasonFlow)
public:
    Task<> Do();

private:
    Task<> Present(RewardModel reward, std::string look, std::string window) const;

    LeaguesController* _leagues = nullptr;
    LeaguesConfig* _config = nullptr;
    RewardManager* _rewards = nullptr;
    WindowManager* _windows = nullptr;
};

}  // namespace Game
