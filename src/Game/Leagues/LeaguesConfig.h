#pragma once

#include "Core/Flow/Requirements/Requirement.h"
#include "Core/Player/Items/Pack.h"
#include "Game/Leagues/BotPlayers.h"

namespace Game {

/// From the lowest to the highest.
enum class LeagueType { Bronze1, Bronze2, Silver1, Silver2, Gold1, Gold2, MaxLeague = Gold2 };

/// The parts of the list: who wins a cup, and where the season leads all others.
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
    int LeaderboardSize = 30;  ///< with the player
    int TopTearSize = 5;       ///< so many move up; as many bots want to
    int BottomTearSize = 5;    ///< so many move down
    Game::ActiveBotParameters ActiveBotParameters;
    Game::InactiveBotParameters InactiveBotParameters;
    Packs EnterLeagueReward;  ///< for who moves up into this league
    Packs FirstPositionReward;
    Packs SecondPositionReward;
    Packs ThirdPositionReward;
    ItemReference Token;  ///< what a level won earns here

    void Check() const;
    Packs GetPositionReward(int position) const;  ///< for the first three
};

/// Of a place that leads from one league to another.
LeagueZone ZoneOf(int position, LeagueType from, LeagueType to);

class LeaguesConfig final : public DataAsset {
    DESCRIBED(LeaguesConfig)
public:
    const LeagueConfig& GetLeagueConfig(LeagueType league) const;

    /// Where somebody plays next who has this score. Who is level with the last to move up moves up as well, and who is
    /// level with the first to move down moves down. He may be among the others himself.
    LeagueType GetNextLeague(LeagueType league, int score, const std::vector<int>& others) const;

    /// What a place is worth that leads there: a cup, or else the welcome of a higher league.
    Packs GetRewardOfPlace(int position, LeagueType from, LeagueType to) const;

    /// For who moves from one league to another.
    Packs GetSeasonEndReward(LeagueType from, LeagueType to) const;

    /// When the season began in which this moment lies. There is none before the first.
    DateTime GetSeasonStart(DateTime now) const;
    std::chrono::hours SeasonDuration() const { return std::chrono::hours(_seasonDurationInHours); }

    const std::vector<LeagueConfig>& Leagues() const { return _leagues; }
    const Core::Requirements& Requirements() const { return _requirements; }  ///< for who wants to take part
    void OnLoaded() override;

private:
    std::vector<LeagueConfig> _leagues;
    int _seasonDurationInHours = 168;
    DateTime _seasonStartDate;
    Core::Requirements _requirements;
};

}  // namespace Game
