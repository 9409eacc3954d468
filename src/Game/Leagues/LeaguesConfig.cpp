/*
 * Loads and checks the settings of the leagues, and answers questions about positions, promotion,
 * rewards and season dates. `OnLoaded` rejects settings with a missing league or impossible sizes,
 * so that later lookups and divisions can rely on them. The other functions only calculate from
 * these settings and their arguments. `GetNextLeague` decides where a player goes, and the zone
 * and reward functions take that pair of leagues as input.
 */
#include "Game/Leagues/LeaguesConfig.h"

#include <algorithm>

#include "Core/Basics/Setup/ProjectInstaller.h"

namespace Game {

DESCRIBE(LeagueConfig) {
    is.Stored<&LeagueConfig::LeagueType>("LeagueType");
    is.Stored<&LeagueConfig::LeaderboardSize>("LeaderboardSize");
    is.Stored<&LeagueConfig::TopTearSize>("TopTearSize");
    is.Stored<&LeagueConfig::BottomTearSize>("BottomTearSize");
    is.Stored<&LeagueConfig::ActiveBotParameters>("ActiveBotParameters");
    is.Stored<&LeagueConfig::InactiveBotParameters>("InactiveBotParameters");
    is.Stored<&LeagueConfig::EnterLeagueReward>("EnterLeagueReward");
    is.Stored<&LeagueConfig::FirstPositionReward>("FirstPositionReward");
    is.Stored<&LeagueConfig::SecondPositionReward>("SecondPositionReward");
    is.Stored<&LeagueConfig::ThirdPositionReward>("ThirdPositionReward");
    is.Stored<&LeagueConfig::Token>("Token");
}
DESCRIBE(LeaguesConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/leagues"});
    is.Stored<&LeaguesConfig::_leagues>("Leagues");
    is.Stored<&LeaguesConfig::_seasonDurationInHours>("SeasonDurationInHours");
    is.Stored<&LeaguesConfig::_seasonStartDate, ClockForm>("SeasonStartDate");
    is.Stored<&LeaguesConfig::_requirements, PolymorphicList<IRequirement>>("Requirements");
}

void LeagueConfig::Check() const {
    // The groups that move up and down must fit on the leaderboard without overlapping. With 5 and
    // 5, it needs at least 10 places.
    if (TopTearSize < 0 || BottomTearSize < 0 || LeaderboardSize < std::max(TopTearSize + BottomTearSize, 1))
        throw JsonException(
            "\"LeaderboardSize\" is too small for \"TopTearSize\" and \"BottomTearSize\", or one is negative");
    ActiveBotParameters.Check();
    InactiveBotParameters.Check();
}

void LeaguesConfig::OnLoaded() {
    // `GetSeasonStart` divides by the duration.
    if (_seasonDurationInHours < 1) throw JsonException("\"SeasonDurationInHours\" must be at least 1");
    // Looking up each league also proves that it has an entry, as `GetLeagueConfig` throws
    // otherwise. Leagues that are added to the enum need settings too.
    for (int league = 0; league <= static_cast<int>(LeagueType::MaxLeague); ++league)
        GetLeagueConfig(static_cast<LeagueType>(league)).Check();
}

// ---- Positions and leagues -----------------------------------------------------------------------------------------

LeagueZone ZoneOf(int position, LeagueType from, LeagueType to) {
    // Must match the number of cups in `GetPositionReward`.
    constexpr int Cups = 3;
    if (position <= Cups) return LeagueZone::Top;
    // Compares the leagues and not the position, so a high place in the top league, where nobody
    // can move up, is `Safe`.
    return to > from ? LeagueZone::Promotion : to < from ? LeagueZone::Relegation : LeagueZone::Safe;
}

Packs LeagueConfig::GetPositionReward(int position) const {
    switch (position) {
        case 1: return FirstPositionReward;
        case 2: return SecondPositionReward;
        case 3: return ThirdPositionReward;
        default: return {};
    }
}

const LeagueConfig& LeaguesConfig::GetLeagueConfig(LeagueType league) const {
    // If a league is listed twice, the first entry counts.
    const auto found = std::ranges::find(_leagues, league, &LeagueConfig::LeagueType);
    if (found == _leagues.end()) throw JsonException("There is no league " + EnumToText(league));
    return *found;
}

// Stops at both ends: one step down from `Bronze1` stays there, and so does one step up from
// `Gold2`. This relies on the enum counting up from 0 without gaps.
static LeagueType Next(LeagueType league, int step) {
    return static_cast<LeagueType>(
        std::clamp(static_cast<int>(league) + step, 0, static_cast<int>(LeagueType::MaxLeague)));
}

LeagueType LeaguesConfig::GetNextLeague(LeagueType league, int score, const std::vector<int>& others) const {
    const LeagueConfig& config = GetLeagueConfig(league);
    // Strict comparisons keep players with equal scores together, and the player's own entry in
    // `others` changes neither count. With 5 places for moving up and scores of 90, 80, 70, 60, 50
    // and 50, both players with 50 have four better ones and move up.
    const auto better = std::ranges::count_if(others, [score](int other) { return other > score; });
    const auto worse = std::ranges::count_if(others, [score](int other) { return other < score; });
    // Moving up is checked first. If all scores are equal, both counts are 0, and everyone moves
    // up as long as there are places for it.
    if (better < config.TopTearSize) return Next(league, 1);
    return worse < config.BottomTearSize ? Next(league, -1) : league;
}

Packs LeaguesConfig::GetRewardOfPosition(int position, LeagueType from, LeagueType to) const {
    const Packs cup = GetLeagueConfig(from).GetPositionReward(position);
    // Returns one reward, not both: a cup hides the reward for entering a higher league.
    return cup.empty() ? GetSeasonEndReward(from, to) : cup;
}

Packs LeaguesConfig::GetSeasonEndReward(LeagueType from, LeagueType to) const {
    return to > from ? GetLeagueConfig(to).EnterLeagueReward : Packs();
}

// ---- The calendar --------------------------------------------------------------------------------------------------

DateTime LeaguesConfig::GetSeasonStart(DateTime now) const {
    // The division drops the unfinished season. With 168 hours, a moment 400 hours after the first
    // start gives 2 whole seasons, so the result is 336 hours after it. Moments before the first
    // start give 0 or less, which becomes 0.
    return _seasonStartDate + std::max<int64_t>((now - _seasonStartDate) / SeasonDuration(), 0) * SeasonDuration();
}

}  // namespace Game
