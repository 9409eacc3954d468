/*
 * Offers cheats for the leagues: resetting, moving on to the next season, changing the league,
 * adding points and logging how bots score. `Cheats` looks at the player's state when it is called
 * and chooses the items that fit it. The handlers read the season again when they run, because it
 * may have changed by then. They capture `this`, so this object must outlive the returned list.
 */
#include "Core/Basics/CheatList.h"
#include "Game/Leagues/LeaguesController.h"
#include "Game/Leagues/LeaguesWindows.h"

namespace Game {

class LeaguesCheats final : public Object, public ICheatProvider {
    DESCRIBED(LeaguesCheats)
    std::vector<CheatList> Cheats() override;
    Task<> StartNextSeason();

    // These are filled in by injection, and the methods use them without checking for null.
    LeaguesController* _leagues = nullptr;
    ILeaguesServer* _server = nullptr;
    LeaguesConfig* _config = nullptr;
    ProfileManager* _profile = nullptr;
    WindowManager* _windows = nullptr;
};
DESCRIBE(LeaguesCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&LeaguesCheats::_leagues, &LeaguesCheats::_server, &LeaguesCheats::_config, &LeaguesCheats::_profile,
                &LeaguesCheats::_windows>();
}

namespace {

/// Logs how the score of a new bot would develop in this season.
void LogProgress(const auto& parameters, const char* name, const LeagueSeason& season, std::chrono::minutes step) {
    // Each call draws a new bot, so two logs of the same season usually differ.
    const BotPlayerData bot = parameters.Create(name, "", season.StartDate, season.EndDate);
    // Passive bots have no target score, so they get no header line.
    if (bot.TargetScore > 0) {
        // Counts days as a fraction, so that seasons of any number of hours work. 168 hours are
        // 7.0 days, and a target of 700 is logged as 100.0 per day.
        const std::chrono::duration<double, std::ratio<86400>> days = season.EndDate - season.StartDate;
        Log::Info("[Leagues] Start: {}|{}, Target Score: {}, Score Per Day: {:.1f}", name,
                  EnumToText(season.LeagueType), bot.TargetScore, bot.TargetScore / days.count());
    }
    int count = 0, score = 0;
    // Going on to just before `EndDate` + `step` includes the first moment at or after the end,
    // where an active bot reaches its target. A season of 168 hours with steps of 6 hours gives 28
    // lines.
    for (DateTime now = season.StartDate + step; now < season.EndDate + step; now += step) {
        // `CalculateScore` returns the total since the start, so the gain is its difference from
        // the previous line.
        const int gain = parameters.CalculateScore(bot, now) - score;
        score += gain;
        Log::Info("[Leagues] {} {}: {}|{}, {} (+{})", ++count,
                  Time::Format(TimeMachine::TotalUnixSeconds(now), TimeFormat::u, ""), name,
                  EnumToText(season.LeagueType), score, gain);
    }
}

}  // namespace

Task<> LeaguesCheats::StartNextSeason() {
    if (!_leagues->IsActive()) co_return co_await _leagues->StartFirstSeason();
    // `FinishSeason` needs the following season to be loaded already. The refresh may also move
    // the player on by itself, so the end date is checked only afterwards.
    co_await _leagues->Refresh();
    if (_leagues->IsSeasonCompleted()) _leagues->FinishSeason();
}

std::vector<CheatList> LeaguesCheats::Cheats() {
    using namespace std::chrono_literals;
    const auto reset = [this] {
        // Clears the stored end date, which makes `IsActive` false, so `StartNextSeason` then
        // takes the path to a first season.
        _profile->Get<LeaguesRecord>().Reset();
        _server->CheatReset();
    };
    const auto showCup = [this] {
        const Packs& cup = _config->GetLeagueConfig(_leagues->GetSeason().LeagueType).FirstPositionReward;
        _windows->Show(std::make_shared<LeaguesRewardsWindowModel>(cup, "position_1"));
    };
    CheatItems items{CheatButton("Reset", reset, CheatAction::Hide)};
    // Changing the league and submitting points are offered only during a running season.
    if (!_leagues->IsActive() || _leagues->IsSeasonCompleted()) {
        items.push_back(CheatButton("Next Season", [this] { StartNextSeason().Forget(); }, CheatAction::Hide));
    } else {
        std::vector<std::string> leagues;
        // `MaxLeague` has a name of its own but the same value as `Gold2`, so the list has seven
        // names for six leagues.
        for (const auto& [league, name] : NamesOf<LeagueType>) leagues.emplace_back(name);
        const auto change = [this](const std::string& name) {
            // A name that is not a league falls back to the lowest one.
            _server->CheatChangeLeague(EnumFromText<LeagueType>(name).value_or(LeagueType::Bronze1),
                                       _leagues->GetSeason().EndDate);
            // Nobody waits for this, so `GetSeason` returns the old league until the answer has
            // arrived.
            _leagues->Refresh().Forget();
            return name;
        };
        const auto score = [this] {
            const LeagueSeason& season = _leagues->GetSeason();
            // Without loaded players there is no own entry to read.
            return season.Players.empty() ? 0 : season.Self().Score;
        };
        const auto submit = [this](int points) { _leagues->SubmitScore(points); };
        // Takes a pointer to a member of `LeagueConfig`, so that one function serves both kinds of
        // bots. The inner handler copies its arguments, because it runs after `Cheats` has
        // returned.
        const auto log = [this](const auto& parameters, const char* name, std::chrono::minutes step) {
            return [=, this] {
                const LeagueSeason& season = _leagues->GetSeason();
                LogProgress(_config->GetLeagueConfig(season.LeagueType).*parameters, name, season, step);
            };
        };
        items.push_back(
            CheatChoice("Change League", EnumToText(_leagues->GetSeason().LeagueType), std::move(leagues), change));
        items.push_back(CheatAmount("Submit Score", score, {1, 100}, submit));
        items.push_back(CheatButton("Log Active Bot Score Progression",
                                    log(&LeagueConfig::ActiveBotParameters, "Active Bot", 6h), CheatAction::Hide));
        items.push_back(CheatButton("Log Inactive Bot Score Progression",
                                    log(&LeagueConfig::InactiveBotParameters, "Inactive Bot", 1h), CheatAction::Hide));
    }
    items.push_back(CheatButton("Show Position Reward", showCup, CheatAction::Hide));
    return {{"Leagues", {CheatColumn("", std::move(items))}, 50}};
}

}  // namespace Game
