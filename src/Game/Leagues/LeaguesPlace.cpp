#include "Core/Basics/Cheats/CheatList.h"
#include "Core/Screens/Anchors/Anchor.h"
#include "Game/Leagues/LeaguesFinishSeasonFlow.h"
#include "Game/Leagues/LeaguesWindows.h"
#include "Game/Levels/LevelRequirements.h"

namespace Game {

/// Opens the leagues from home.
class LeaguesPlace final : public Object, public IHomePlace, public ICheatProvider {
    DESCRIBED(LeaguesPlace)
public:
    static constexpr const char* BUTTON = "leaderboard.button";  ///< the anchor of the button that opens them

    std::string PlaceName() const override { return "leagues"; }
    bool IsHere() const override { return false; }  // they are a window on top of the current place
    bool IsOpen() const override { return _leagues->IsOpen(); }
    void Enter() override;
    void Leave() override {}

    std::vector<CheatList> Cheats() override;

private:
    void Explain(LocalizationText reason) const;
    Task<> ShowLeagues();
    Task<> CheatNextSeason();

    LeaguesController* _leagues = nullptr;
    LeaguesFinishSeasonFlow* _finish = nullptr;
    ILeaguesServer* _server = nullptr;
    LeaguesConfig* _config = nullptr;
    ProfileManager* _profile = nullptr;
    TooltipController* _tooltips = nullptr;
    WindowManager* _windows = nullptr;
    bool _isOpening = false;  // waiting for the server, which may be slow
};

DESCRIBE(LeaguesPlace) {
    is.A<IHomePlace>();
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&LeaguesPlace::_leagues, &LeaguesPlace::_finish, &LeaguesPlace::_server, &LeaguesPlace::_config,
                &LeaguesPlace::_profile, &LeaguesPlace::_tooltips, &LeaguesPlace::_windows>();
}

void LeaguesPlace::Enter() {
    if (!IsOpen()) {
        int level = 0;  // the level that unlocks the leagues
        for (const auto& condition : _config->Requirements()) {
            if (const auto* check = dynamic_cast<const RequirementLevelCheck*>(condition.get())) level = check->Value();
        }
        Explain(LocalizationText("ui.leagues.locked", {level}));
        return;
    }
    ShowLeagues().Forget();
}

/// Shows why the leagues are closed. The tooltip is beside the button, where it leaves the play button free. While a
/// window like the bank is open, it is above the button, so that it does not cover the way home.
void LeaguesPlace::Explain(LocalizationText reason) const {
    const BaseSceneAnchor* button = Current<AnchorManager>().GetAnchor(BUTTON);
    if (!button) return;
    TooltipParameters parameters = TooltipParameters::Of(button->Owner(), TooltipPosition::Above, 400);
    if (_windows->IsShowing()) parameters.Position = TooltipPosition::Above;
    _tooltips->Show(TooltipModel::CreateTextTooltip(std::move(parameters), std::move(reason)));
}

Task<> LeaguesPlace::ShowLeagues() {
    if (std::exchange(_isOpening, true)) co_return;
    const Finally end([this] { _isOpening = false; });
    co_await _leagues->StartFirstSeason();
    if (_leagues->IsSeasonCompleted()) co_return co_await _finish->Do();
    co_await _windows->Show(std::make_shared<LeaderboardWindowModel>("HUD"))->ShowInitiation();
}

// ---- For testers ---------------------------------------------------------------------------------------------------

namespace {

/// Logs how the score of a new bot would develop in this season.
void LogProgress(const auto& parameters, const char* name, const LeagueSeason& season, std::chrono::minutes step) {
    const BotPlayerData bot = parameters.Create(name, "", season.StartDate, season.EndDate);
    if (bot.TargetScore > 0) {
        const std::chrono::duration<double, std::ratio<86400>> days = season.EndDate - season.StartDate;
        Log::Info("[Leagues] Start: {}|{}, Target Score: {}, Score Per Day: {:.1f}", name,
                  EnumToText(season.LeagueType), bot.TargetScore, bot.TargetScore / days.count());
    }
    int count = 0, score = 0;
    for (DateTime now = season.StartDate + step; now < season.EndDate + step; now += step) {
        const int gain = parameters.CalculateScore(bot, now) - score;
        score += gain;
        Log::Info("[Leagues] {} {}: {}|{}, {} (+{})", ++count,
                  Time::Format(TimeMachine::TotalUnixSeconds(now), TimeFormat::u, ""), name,
                  EnumToText(season.LeagueType), score, gain);
    }
}

}  // namespace

Task<> LeaguesPlace::CheatNextSeason() {
    if (!_leagues->IsActive()) co_return co_await _leagues->StartFirstSeason();
    co_await _leagues->Refresh();
    if (_leagues->IsSeasonCompleted()) _leagues->FinishSeason();
}

std::vector<CheatList> LeaguesPlace::Cheats() {
    using namespace std::chrono_literals;
    const auto reset = [this] {
        _profile->Get<LeaguesRecord>().Reset();
        _server->CheatReset();
    };
    const auto showCup = [this] {
        const Packs& cup = _config->GetLeagueConfig(_leagues->GetSeason().LeagueType).FirstPositionReward;
        _windows->Show(std::make_shared<LeaguesRewardsWindowModel>(cup, "position_1"));
    };
    CheatItems items{CheatButton("Reset", reset, CheatAction::Hide)};
    if (!_leagues->IsActive() || _leagues->IsSeasonCompleted()) {
        items.push_back(CheatButton("Next Season", [this] { CheatNextSeason().Forget(); }, CheatAction::Hide));
    } else {
        std::vector<std::string> leagues;
        for (const auto& [league, name] : NamesOf<LeagueType>) leagues.emplace_back(name);
        const auto change = [this](const std::string& name) {
            _server->CheatChangeLeague(EnumFromText<LeagueType>(name).value_or(LeagueType::Bronze1),
                                       _leagues->GetSeason().EndDate);
            _leagues->Refresh().Forget();
            return name;
        };
        const auto score = [this] {
            const LeagueSeason& season = _leagues->GetSeason();
            return season.Players.empty() ? 0 : season.Self().Score;
        };
        const auto submit = [this, score](int points) { return _leagues->SubmitScore(points), score(); };
        const auto log = [this](const auto& parameters, const char* name, std::chrono::minutes step) {
            return [=, this] {
                const LeagueSeason& season = _leagues->GetSeason();
                LogProgress(_config->GetLeagueConfig(season.LeagueType).*parameters, name, season, step);
            };
        };
        items.push_back(
            CheatChoice("Change League", EnumToText(_leagues->GetSeason().LeagueType), std::move(leagues), change));
        items.push_back(CheatAmount("Submit Score", score(), {1, 100}, submit));
        items.push_back(CheatButton("Log Active Bot Score Progression",
                                    log(&LeagueConfig::ActiveBotParameters, "Active Bot", 6h), CheatAction::Hide));
        items.push_back(CheatButton("Log Inactive Bot Score Progression",
                                    log(&LeagueConfig::InactiveBotParameters, "Inactive Bot", 1h), CheatAction::Hide));
    }
    items.push_back(CheatButton("Show Position Reward", showCup, CheatAction::Hide));
    return {{"Leagues", {CheatColumn("", std::move(items))}, 50}};
}

}  // namespace Game
