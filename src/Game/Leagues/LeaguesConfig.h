#pragma once

#include "Core/Flow/Requirements/Requirement.h"
#include "Core/Player/Items/Pack.h"
#include "Game/Leagues/BotPlayers.h"

namespace Game {

/// The leagues, from the lowest to the highest.
enum class LeagueType { Bronze1, Bronze2, Silver1, Silver2, Gold1, Gold2, MaxLeague = Gold2 };

/// The parts of the leaderboard: players who win a cup, and the others by whether they will move up, stay or move down.
enum class LeagueZone { Top, Promotion, Safe, Relegation };

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::LeagueType> = Engine::Names<Game::LeagueType>({
    {Game::LeagueType::Bronze1, "Bronze1"},
    {Game::LeagueType::Bronze2, "Bronze2"},
    {Game::LeagueType::Silver1, "Silver1"},
    {Game::LeagueType::Silver2, "Silver2"},
    {Game::LeagueType::Gold1, "Gold1"},
    {Game::LeagueType::Gold2, "Gold2"},
    {Game::LeagueType::MaxLeague, "MaxLeague"},
});

namespace Game {

struct LeagueConfig {
    DESCRIBED_STRUCT(LeagueConfig)
    Game::LeagueType LeagueType = Game::LeagueType::Bronze1;
    int LeaderboardSize = 30;  ///< including the player
    int TopTearSize = 5;       ///< number of players who move up, and of active bots
    int BottomTearSize = 5;    ///< number of players who move down
    Game::ActiveBotParameters ActiveBotParameters;
    Game::InactiveBotParameters InactiveBotParameters;
    Packs EnterLeagueReward;  ///< for moving up into this league
    Packs FirstPositionReward;
    Packs SecondPositionReward;
    Packs ThirdPositionReward;
    ItemReference Token;  ///< earned by each won level

    void Check() const;
    Packs GetPositionReward(int position) const;  ///< empty after the third position
};

/// Returns the zone of a player at this position who will move from one league to the other.
LeagueZone ZoneOf(int position, LeagueType from, LeagueType to);

class LeaguesConfig final : public DataAsset {
    DESCRIBED(LeaguesConfig)
public:
    const LeagueConfig& GetLeagueConfig(LeagueType league) const;

    /// Returns the league in which a player with this score will play next. Players with the same score as the last one
    /// who moves up also move up, and those with the same score as the first one who moves down also move down.
    /// `others` may include the player.
    LeagueType GetNextLeague(LeagueType league, int score, const std::vector<int>& others) const;

    /// Returns the reward for a position: its cup, or if there is none, the reward for entering a higher league.
    Packs GetRewardOfPosition(int position, LeagueType from, LeagueType to) const;

    /// Returns the reward for moving from one league to another. It is empty unless the new league is higher.
    Packs GetSeasonEndReward(LeagueType from, LeagueType to) const;

    /// Returns the start of the season that includes this moment. Before the first season, returns the start of the
    /// first one.
    DateTime GetSeasonStart(DateTime now) const;
    std::chrono::hours SeasonDuration() const { return std::chrono::hours(_seasonDurationInHours); }

    const std::vector<LeagueConfig>& Leagues() const { return _leagues; }
    const Core::Requirements& Requirements() const { return _requirements; }  ///< for taking part
    void OnLoaded() override;

private:
    std::vector<LeagueConfig> _leagues;
    int _seasonDurationInHours = 168;
    DateTime _seasonStartDate;
    Core::Requirements _requirements;
};

}  // namespace Game
