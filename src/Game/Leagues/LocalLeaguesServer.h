#pragma once

#include "Core/Player/Profile/ProfileManager.h"
#include "Game/Leagues/LeaguesServer.h"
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

/// Others play too: makes up the seasons, and who plays in them. They go by the player's clock, whether he is there or
/// not; weeks in which he was away had none.
class LocalLeaguesServer final : public Object, public ILeaguesServer {
    DESCRIBED(LocalLeaguesServer)
public:
    /// The last one begins when somebody asks, in the league to which the one before it has led.
    Task<std::vector<LeagueSeason>> GetSeasons(std::string userId) override;
    LeaderBoard GetLeaderBoard(const LocalLeaguesServerSeason& season, const std::string& userId) const;

    Task<int> SubmitScore(int score, std::string userId, DateTime endDate) override;
    void ForgetSeason(DateTime endDate) override;
    void CheatChangeLeague(LeagueType league, DateTime endDate) override;
    void CheatReset() override;

private:
    void BeginSeason();
    void Add(LeagueType league, DateTime start);
    LocalLeaguesServerSeason GenerateSeason(LeagueType league, DateTime start) const;
    LeagueType GetNextLeague(const LocalLeaguesServerSeason& season) const;
    int CalculateScore(const BotPlayerData& bot, LeagueType league) const;
    std::vector<LocalLeaguesServerSeason>& Seasons() const { return _profile->Get<LocalLeaguesServerRecord>().Seasons; }
    LocalLeaguesServerSeason& Find(DateTime endDate) const;

    ProfileManager* _profile = nullptr;
    LeaguesConfig* _config = nullptr;
    AvatarsProvider* _avatars = nullptr;
};

}  // namespace Game
