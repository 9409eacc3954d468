#pragma once

#include "Core/Player/Profile/ProfileManager.h"
#include "Game/Leagues/LeaguesConfig.h"
#include "Game/PlayerProfile/PlayerProfile.h"

namespace Game {

/// A season of one league, with everybody who plays in it.
struct LocalLeaguesServerSeason {
    DESCRIBED_STRUCT(LocalLeaguesServerSeason)
    DateTime StartDate;
    DateTime EndDate;  ///< from here on it is over
    int SelfScore = 0;
    std::vector<BotPlayerData> BotPlayers;
    Game::LeagueType LeagueType = Game::LeagueType::Bronze1;
};

class LocalLeaguesServerRecord final : public ProfileRecord {
    DESCRIBED(LocalLeaguesServerRecord)
public:
    std::vector<LocalLeaguesServerSeason> Seasons;  ///< the newest last
};

/// A line of the list.
struct LeaguePlayer {
    std::string Id;
    std::string Name;
    std::string Avatar;  ///< the GUID of its picture
    int Score = 0;
    int Position = 0;
    bool IsSelf = false;
};
using LeaderBoard = std::vector<LeaguePlayer>;

/// Others play too: makes up the seasons, and who plays in them. They go by the player's clock, whether he is there or
/// not; weeks in which he was away had none.
class LocalLeaguesServer final : public Object {
    DESCRIBED(LocalLeaguesServer)
public:
    /// The last one is on. It begins when somebody asks, in the league to which the one before it has led. No more than
    /// so many are kept.
    static constexpr size_t Most = 5;
    const std::vector<LocalLeaguesServerSeason>& GetSeasons();

    /// As it is now, the best first. The player comes before all who are level with him.
    LeaderBoard GetLeaderBoard(const LocalLeaguesServerSeason& season) const;

    /// For the season that is on.
    void SubmitScore(int score);

    void ForgetFirst();

    void CheatChangeLeague(LeagueType league);
    void CheatReset();

private:
    void Begin(LeagueType league);
    LocalLeaguesServerSeason GenerateSeason(LeagueType league, DateTime start) const;
    LeagueType GetNextLeague(const LocalLeaguesServerSeason& season) const;
    int CalculateScore(const BotPlayerData& bot, LeagueType league) const;
    std::vector<LocalLeaguesServerSeason>& Seasons() const { return _profile->Get<LocalLeaguesServerRecord>().Seasons; }

    ProfileManager* _profile = nullptr;
    LeaguesConfig* _config = nullptr;
    AvatarsProvider* _avatars = nullptr;
};

}  // namespace Game
