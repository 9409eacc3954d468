/*
 * Keeps the seasons in a profile record and fills their leaderboards with generated bots.
 * GetSeasons first lets BeginSeason bring the list up to date, then builds a leaderboard for each
 * stored season. The player's score is added up in the record, while bot scores are calculated
 * from the bot's data and the clock whenever they are needed. The end date serves as the key of a
 * season in the calls that submit, forget or change one.
 */
#include "Game/Leagues/LocalLeaguesServer.h"

#include <algorithm>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Player/Profile/ClockWatch.h"

namespace Game {

DESCRIBE(LocalLeaguesServerSeason) {
    is.Stored<&LocalLeaguesServerSeason::StartDate, ClockForm>("StartDate");
    is.Stored<&LocalLeaguesServerSeason::EndDate, ClockForm>("EndDate");
    is.Stored<&LocalLeaguesServerSeason::SelfScore>("SelfScore");
    is.Stored<&LocalLeaguesServerSeason::BotPlayers>("BotPlayers");
    is.Stored<&LocalLeaguesServerSeason::LeagueType, NumberForm<Game::LeagueType>>("LeagueType");
}
DESCRIBE(LocalLeaguesServerRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&LocalLeaguesServerRecord::Seasons>("Seasons");
}
DESCRIBE(LocalLeaguesServer) {
    is.A<ILeaguesServer>();
    is.Injected<&LocalLeaguesServer::_profile, &LocalLeaguesServer::_config, &LocalLeaguesServer::_avatars>();
}

// Binds the local server as a fallback, so that a binding made elsewhere can take its place.
class LeaguesServerInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(LeaguesServerInstaller)
    void InstallBindings(Container& container) override { container.Bind<LocalLeaguesServer>().IfMissing(); }
};
DESCRIBE(LeaguesServerInstaller) { is.A<IProjectInstaller>(); }

// ---- Seasons -------------------------------------------------------------------------------------------------------

Task<std::vector<LeagueSeason>> LocalLeaguesServer::GetSeasons(std::string userId) {
    BeginSeason();
    std::vector<LeagueSeason> seasons;
    for (const LocalLeaguesServerSeason& season : Seasons())
        seasons.push_back({season.StartDate, season.EndDate, season.LeagueType, GetLeaderBoard(season, userId)});
    co_return seasons;
}

/// Starts the current season if it is missing. Seasons that begin in the future are removed, since a wrong clock has
/// started them. A difference of up to a day is ignored: the player may have travelled to another time zone.
void LocalLeaguesServer::BeginSeason() {
    auto& seasons = Seasons();
    const DateTime now = TimeMachine::Now();
    // At noon on 10 May, a season that starts on the morning of 11 May is kept, while one from 13
    // May is normally removed. The maximum also protects the season that starts at
    // GetSeasonStart(now), which would otherwise be removed and generated anew on the next call.
    const DateTime latestStart = std::max(now + std::chrono::days(1), _config->GetSeasonStart(now));
    auto league = LeagueType::Bronze1;
    // While the clock is uncertain, no season is removed, since the current time is no proof that
    // a start date is wrong.
    const bool isClockUncertain = _profile->Get<ClockRecord>().IsClockUncertain();
    while (!isClockUncertain && !seasons.empty() && seasons.back().StartDate > latestStart) {
        // Ends up as the league of the earliest removed season, so the player does not fall back
        // to Bronze1 when the list becomes empty. If an older season remains, that one decides
        // instead.
        league = seasons.back().LeagueType;
        seasons.pop_back();
    }
    // If the last season is still running, neither branch applies and the list stays as it is. A
    // season counts as over at the exact moment of its end date.
    if (seasons.empty())
        AddSeason(league, _config->GetSeasonStart(now));
    else if (now >= seasons.back().EndDate)
        AddSeason(GetNextLeague(seasons.back()), _config->GetSeasonStart(now));
}

void LocalLeaguesServer::AddSeason(LeagueType league, DateTime start) {
    auto& seasons = Seasons();
    seasons.push_back(GenerateSeason(league, start));
    // New seasons go to the back, so the first is the oldest: with a maximum of 5, adding a sixth
    // drops it, whether or not the player has seen its result.
    if (seasons.size() > MaxSeasons) seasons.erase(seasons.begin());
    ProfileRecord::SetDirty();
}

// The reference points into the stored vector, so it must not be used after seasons are added or
// removed.
LocalLeaguesServerSeason& LocalLeaguesServer::FindSeason(DateTime endDate) const {
    const auto found = std::ranges::find(Seasons(), endDate, &LocalLeaguesServerSeason::EndDate);
    if (found == Seasons().end()) throw std::out_of_range("No season has this end date");
    return *found;
}

Task<int> LocalLeaguesServer::SubmitScore(int score, std::string, DateTime endDate) {
    LocalLeaguesServerSeason& season = FindSeason(endDate);
    season.SelfScore += score;
    ProfileRecord::SetDirty();
    co_return season.SelfScore;
}

// BeginSeason derives the next league from the last stored season, so the following season must be
// added before this one is forgotten. With an empty list, the player would start again in Bronze1.
// An unknown date removes nothing.
void LocalLeaguesServer::ForgetSeason(DateTime endDate) {
    std::erase_if(Seasons(), [endDate](const auto& season) { return season.EndDate == endDate; });
    ProfileRecord::SetDirty();
}

void LocalLeaguesServer::CheatChangeLeague(LeagueType league, DateTime endDate) {
    // Copied before the list is cleared, because FindSeason returns a reference into it. An
    // unknown end date throws here, while the seasons are still intact.
    const DateTime start = FindSeason(endDate).StartDate;
    Seasons().clear();
    AddSeason(league, start);
}

void LocalLeaguesServer::CheatReset() {
    Seasons().clear();
    ProfileRecord::SetDirty();
}

// ---- Players --------------------------------------------------------------------------------------------------------

namespace {

std::string NameBot(size_t index) {
    static constexpr std::string_view Words[] = {"passenger", "player",  "challenger", "gamer",      "tourist",
                                                 "tourer",    "voyager", "explorer",   "discoverer", "vacationer"};
    static constexpr std::string_view Characters = "abcdefghijklmnopqrstuvwxyz0123456789";
    constexpr int Length = 4;
    // The words repeat after ten bots: index 12 gives 12 % 10 = 2, so the name starts with
    // "challenger_". Four random characters tell such bots apart, though nothing checks for
    // duplicates.
    std::string name = std::string(Words[index % std::size(Words)]) + "_";
    for (int i = 0; i < Length; ++i) name += Random(Characters);
    return name;
}

}  // namespace

LocalLeaguesServerSeason LocalLeaguesServer::GenerateSeason(LeagueType league, DateTime start) const {
    const LeagueConfig& config = _config->GetLeagueConfig(league);
    LocalLeaguesServerSeason season{
        .StartDate = start, .EndDate = start + _config->SeasonDuration(), .LeagueType = league};
    // One place is left for the player. With a LeaderboardSize of 30 and a TopTearSize of 5, this
    // makes 29 bots: 0 to 4 are active and 5 to 28 inactive.
    for (int i = 0; i < config.LeaderboardSize - 1; ++i) {
        const auto create = [&](const auto& parameters) {
            return parameters.Create(NameBot(static_cast<size_t>(i)), _avatars->GetRandomAvatarGuid(), start,
                                     season.EndDate);
        };
        season.BotPlayers.push_back(i < config.TopTearSize ? create(config.ActiveBotParameters)
                                                           : create(config.InactiveBotParameters));
    }
    return season;
}

/// Returns the score of a bot. Active bots jump to their final score at the very end, so they are a few hours ahead.
/// Otherwise, a player who leads on the last evening could be overtaken in the last second.
int LocalLeaguesServer::CalculateScore(const BotPlayerData& bot, LeagueType league) const {
    constexpr std::chrono::hours Lead(6);
    const LeagueConfig& config = _config->GetLeagueConfig(league);
    const DateTime now = TimeMachine::Now();
    // At 20:00, an active bot already shows its score for 02:00, and an inactive one its score for
    // 20:00.
    return bot.Type == BotPlayerType::ActiveBot ? config.ActiveBotParameters.CalculateScore(bot, now + Lead)
                                                : config.InactiveBotParameters.CalculateScore(bot, now);
}

LeagueType LocalLeaguesServer::GetNextLeague(const LocalLeaguesServerSeason& season) const {
    std::vector<int> others;
    for (const BotPlayerData& bot : season.BotPlayers) others.push_back(CalculateScore(bot, season.LeagueType));
    return _config->GetNextLeague(season.LeagueType, season.SelfScore, others);
}

/// The player is listed before all bots with the same score.
LeaderBoard LocalLeaguesServer::GetLeaderBoard(const LocalLeaguesServerSeason& season,
                                               const std::string& userId) const {
    // The player goes in first and the sort is stable, which is what puts them ahead in a tie:
    // with 50 points against bots with 70, 50 and 50, the player gets position 2. Positions are
    // numbered after sorting, because they follow from the order alone.
    LeaderBoard players{{.Id = userId, .Score = season.SelfScore, .IsSelf = true}};
    for (const BotPlayerData& bot : season.BotPlayers)
        players.push_back({bot.Id(), bot.Name, bot.Avatar, CalculateScore(bot, season.LeagueType)});
    std::ranges::stable_sort(players, std::greater(), &LeaguePlayer::Score);
    CalculatePositions(players);
    return players;
}

}  // namespace Game
