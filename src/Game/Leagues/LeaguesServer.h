#pragma once

#include <string>
#include <vector>

#include "Game/Leagues/LeaguesConfig.h"

namespace Game {

/// A line of the list.
struct LeaguePlayer {
    std::string Id;
    std::string Name;    ///< the player's own is in his profile
    std::string Avatar;  ///< the GUID of its picture; the same holds for it
    int Score = 0;
    int Position = 0;
    bool IsSelf = false;
};
using LeaderBoard = std::vector<LeaguePlayer>;  ///< the best first

/// 1, 2, 3: everybody has a place of his own.
void CalculatePositions(LeaderBoard& players);

/// Who is level shares a place: 9, 9, 7, 5 and 5 points are the places 1, 1, 2, 3 and 3.
void CalculatePositionsShared(LeaderBoard& players);

struct LeagueSeason {
    DateTime StartDate;
    DateTime EndDate;  ///< from here on it is over
    Game::LeagueType LeagueType = Game::LeagueType::Bronze1;
    LeaderBoard Players;

    const LeaguePlayer& Self() const;
};

/// Knows the seasons, and who plays in them. The game brings one that lives on the device. Another one, which may be
/// far away, takes its place when it is bound to this interface.
class ILeaguesServer {
public:
    virtual ~ILeaguesServer() = default;

    /// Those of the player that are kept, the newest last: that one is on. Everybody stands as he does now.
    static constexpr size_t Most = 5;
    virtual Task<std::vector<LeagueSeason>> GetSeasons(std::string userId) = 0;

    /// Adds points to his season that ends then, and answers with all that he has in it.
    virtual Task<int> SubmitScore(int score, std::string userId, DateTime endDate) = 0;

    /// He has seen how it ended. It is no longer among his seasons.
    virtual void ForgetSeason(DateTime endDate) = 0;

    virtual void CheatChangeLeague(LeagueType league, DateTime endDate) = 0;
    virtual void CheatReset() = 0;
};

}  // namespace Game
