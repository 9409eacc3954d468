#pragma once

#include <string>
#include <vector>

#include "Game/Leagues/LeaguesConfig.h"

namespace Game {

/// A player on the leaderboard.
struct LeaguePlayer {
    std::string Id;
    std::string Name;    ///< unused for the player, whose name is in `PlayerProfileRecord`
    std::string Avatar;  ///< the GUID of its picture; also unused for the player
    int Score = 0;
    int Position = 0;
    bool IsSelf = false;
};
using LeaderBoard = std::vector<LeaguePlayer>;  ///< the best first

/// Numbers the players 1, 2, 3 and so on, even if some have the same score.
void CalculatePositions(LeaderBoard& players);

/// Gives the same position to players with the same score: 9, 9, 7, 5 and 5 points are the positions 1, 1, 2, 3 and 3.
void CalculatePositionsShared(LeaderBoard& players);

struct LeagueSeason {
    DateTime StartDate;
    DateTime EndDate;  ///< the season is over from this moment on
    Game::LeagueType LeagueType = Game::LeagueType::Bronze1;
    LeaderBoard Players;

    const LeaguePlayer& Self() const;
};

/// Provides the seasons and their players. By default, this is the `LocalLeaguesServer` on the device. A remote server
/// can replace it by being bound to this interface.
class ILeaguesServer {
public:
    virtual ~ILeaguesServer() = default;

    static constexpr size_t MaxSeasons = 5;

    /// Returns the player's latest seasons with their current scores, at most `MaxSeasons`. The last one is running
    /// now.
    virtual Task<std::vector<LeagueSeason>> GetSeasons(std::string userId) = 0;

    /// Adds points to the player's season that ends at this time, and returns the player's total score in it.
    virtual Task<int> SubmitScore(int score, std::string userId, DateTime endDate) = 0;

    /// Deletes a season that the player has finished.
    virtual void ForgetSeason(DateTime endDate) = 0;

    virtual void CheatChangeLeague(LeagueType league, DateTime endDate) = 0;
    virtual void CheatReset() = 0;
};

}  // namespace Game
