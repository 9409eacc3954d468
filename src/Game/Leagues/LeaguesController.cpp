#include "Game/Leagues/LeaguesController.h"

#include <algorithm>

#include "Game/LiveOps/LiveOpsManager.h"

namespace Game {

DESCRIBE(LeaguesRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&LeaguesRecord::_endDate, ClockForm>("EndDate");
    is.Stored<&LeaguesRecord::_items>("Items");
    is.Stored<&LeaguesRecord::_seasonNumber>("SeasonNumber");
}
DESCRIBE(LeaguesItemProvider) {
    is.A<IItemProvider>();
    is.Marked(Service{});
    is.Injected<&LeaguesItemProvider::_config, &LeaguesItemProvider::_profile>();
}
DESCRIBE(LeaguesController) {
    is.A<ILevelEvent>();
    is.Marked(Service{});
    is.Injected<&LeaguesController::_server, &LeaguesController::_config, &LeaguesController::_checker,
                &LeaguesController::_profile, &LeaguesController::_rewards>();
    is.Injected<&LeaguesController::_statistics>(Optional);
    is.On<&LeaguesController::Initialize>(ProfileEventSignal::LOADED);
}

void LeaguesRecord::BeginSeason(DateTime end, const Pack& tokens) {
    Set(_endDate, end);
    Set(_seasonNumber, _seasonNumber + 1);
    _items = std::make_shared<ItemProfile>();
    _items->Apply(tokens);
}

void LeaguesRecord::Reset() {
    Set(_endDate, DateTime());
    Set(_seasonNumber, 0);
}

std::vector<ItemReference> LeaguesItemProvider::Items() const {
    std::vector<ItemReference> tokens;
    for (const LeagueConfig& league : _config->Leagues()) tokens.push_back(league.Token);
    return tokens;
}

// ---- Seasons -------------------------------------------------------------------------------------------------------

void LeaguesController::Initialize() {
    if (!IsActive()) return;
    FinishForgottenSeasons();
    _position = GetSelf().Position;
}

void LeaguesController::StartFirstSeason() {
    if (IsActive()) return;
    const LocalLeaguesServerSeason& season = _server->GetSeasons().back();
    Record().BeginSeason(season.EndDate, ConsumablePack(_config->GetLeagueConfig(season.LeagueType).Token));
    _position = GetSelf().Position;
}

/// It is the first one that is kept. When it is gone, a wrong clock had begun it.
const LocalLeaguesServerSeason& LeaguesController::GetSeason() const {
    const LocalLeaguesServerSeason& season = _server->GetSeasons().front();
    if (season.EndDate != Record().EndDate()) ChangeSeason(season);
    return season;
}

/// What he has won since the old one ended counts here already.
void LeaguesController::ChangeSeason(const LocalLeaguesServerSeason& season) const {
    const ItemReference& token = _config->GetLeagueConfig(season.LeagueType).Token;
    Record().BeginSeason(season.EndDate, ConsumablePack(token, season.SelfScore));
    Track("tournament_start");
}

LeagueSeasonEnd LeaguesController::FinishSeason() {
    const LeagueType league = GetSeason().LeagueType, next = _server->GetSeasons().at(1).LeagueType;
    const int position = GetSelf().Position;
    const LeagueSeasonEnd end{
        .League = league,
        .NextLeague = next,
        .Position = position,
        .HasPlayed = GetSeason().SelfScore > 0,
        .Cup = MakeEventReward(_config->GetLeagueConfig(league).GetPositionReward(position), "leagues_reward"),
        .Welcome = MakeEventReward(_config->GetSeasonEndReward(league, next), "leagues_upgrade")};

    Track("tournament_end", {{"result", end.Result()}});
    if (!end.Welcome.Rewards.empty())
        Track("tournament_get_reward", {{"result", end.Result()}, {"payload", end.Welcome.Payload}});

    _rewards->Store(end.Cup);
    _rewards->Store(end.Welcome);
    _server->ForgetFirst();
    ChangeSeason(_server->GetSeasons().front());
    return end;
}

/// He plays, and never looks. Only a few seasons are kept; what earlier ones have brought waits for him at home.
void LeaguesController::FinishForgottenSeasons() {
    while (_server->GetSeasons().size() >= LocalLeaguesServer::Most) FinishSeason();
}

LeaguePlayer LeaguesController::GetSelf() const {
    const LeaderBoard players = GetLeaderBoard();
    return *std::ranges::find(players, true, &LeaguePlayer::IsSelf);
}

// ---- Points --------------------------------------------------------------------------------------------------------

void LeaguesController::OnLevelWon(int) {
    if (!_checker->Check(_config->Requirements())) return;
    StartFirstSeason();
    FinishForgottenSeasons();
    SubmitScore(1);
}

void LeaguesController::SubmitScore(int score) {
    _server->SubmitScore(score);
    Track("tournament_token_get", {{"amount", score}});
}

Packs LeaguesController::GetRewardForLevel(int) const {
    if (!IsActive() || !_checker->Check(_config->Requirements())) return {};
    return {ConsumablePack(_config->GetLeagueConfig(GetSeason().LeagueType).Token, 1)};
}

// ---- Statistics ----------------------------------------------------------------------------------------------------

void LeaguesController::Track(const std::string& event, Parameters own) const {
    if (!_statistics) return;
    const LeaguePlayer self = GetSelf();
    own.Merge("tournament_name", EnumToText(GetSeason().LeagueType))
        .Merge("tournament_number", Record().SeasonNumber())
        .Merge("tournament_segment", "None")
        .Merge("token_balance", self.Score)
        .Merge("position", self.Position);
    _statistics->LogEvent(event, own);
}

void LeaguesController::TrackPosition() {
    if (std::exchange(_position, GetSelf().Position) != _position) Track("tournament_position");
}

}  // namespace Game
