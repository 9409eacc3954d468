/*
 * Numbers the players of a leaderboard by their order in the list, and finds the player's own
 * entry in a season.
 */
#include "Game/Leagues/LeaguesServer.h"

#include <algorithm>

namespace Game {

void CalculatePositions(LeaderBoard& players) {
    for (int position = 0; LeaguePlayer & player : players) player.Position = ++position;
}

// Compares neighbours only, so equal scores must be adjacent, as they are in a sorted list.
void CalculatePositionsShared(LeaderBoard& players) {
    const LeaguePlayer* before = nullptr;
    for (int position = 0; LeaguePlayer & player : players) {
        if (!before || player.Score != before->Score) ++position;
        player.Position = position;
        before = &player;
    }
}

const LeaguePlayer& LeagueSeason::Self() const {
    const auto self = std::ranges::find(Players, true, &LeaguePlayer::IsSelf);
    if (self == Players.end()) throw std::logic_error("The player is missing in the season's list of players");
    return *self;
}

}  // namespace Game
