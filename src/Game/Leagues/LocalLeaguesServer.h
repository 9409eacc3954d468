#pragma once

#include "Core/Player/Profile/ProfileManager.h"
#include "Game/Leagues/LeaguesServer.h"
#include "Game/PlayerProfile/PlayerProfile.h"

namespace Game {

/// A season in one league, with all its players.
struct LocalLeaguesServerSeason {
    DESCRIBED_STRUCT(LocalLeaguesServerSeason)
    DateTime StartDate;
    DateTime EndDate;  ///< the season is over from this moment on
    int SelfScore = 0;
    std::vector<BotPlayerData> BotPlayers;
    Game::LeagueType LeagueType = Game::LeagueType::Bronze1;
};

class LocalLeaguesServerRecord final : public ProfileRecord {
    DESCRIBED(LocalLeaguesServerRecord)
public:
    std::vector<LocalLeaguesServerSeason> Seasons;  ///< the newest last
};

/// Simulates seasons and their players on the device. They follow the player's clock, even while the game is closed.
/// Seasons that would have begun and ended while the player was away are left out.
class LocalLeaguesServer final : public Object, public ILeaguesServer {
    DESCRIBED(LocalLeaguesServer)
public:
    /// Also starts the current season if necessary, in the league that results from the previous one.
    Task<std::vector<LeagueSeason>> GetSeasons(std::string userId) override;
    LeaderBoard GetLeaderBoard(const LocalLeaguesServerSeason& season, const std::string& userId) const;

    Task<int> SubmitScore(int score, std::string userId, DateTime endDate) override;
    void ForgetSeason(DateTime endDate) override;
    void CheatChangeLeague(LeagueType league, DateTime endDate) override;
    void CheatReset() override;

private:
    void BeginSeason();
    void AddSeason(LeagueType league, DateTime start);
    LocalLeaguesServerSeason GenerateSeason(LeagueType league, DateTime start) const;
    LeagueType GetNextLeague(const LocalLeaguesServerSeason& season) const;
    int CalculateScore(const BotPlayerData& bot, LeagueType league) const;
    std::vector<LocalLeaguesServerSeason>& Seasons() const { return _profile->Get<LocalLeaguesServerRecord>().Seasons; }
    LocalLeaguesServerSeason& FindSeason(DateTime endDate) const;

    ProfileManager* _profile = nullptr;
    LeaguesConfig* _config = nullptr;
    AvatarsProvider* _avatars = nullptr;
};

}  // namespace Game
