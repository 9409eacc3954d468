/*
 * Takes the player through the seasons, sends points to the server and hands out rewards. The
 * profile record remembers the entered season by its end date, and `_seasons` holds what the
 * server returned last. `FetchSeasons` brings the two together and has to run before seasons are
 * read or finished. Won points wait in `_unconfirmedScore` until `SendScore` has delivered them.
 * Other calls can run during each `co_await`, so the methods read shared state again afterwards.
 */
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
    is.A<ILevelFollower>();
    is.Marked(Service{});
    is.Injected<&LeaguesController::_server, &LeaguesController::_config, &LeaguesController::_checker,
                &LeaguesController::_profile, &LeaguesController::_rewards, &LeaguesController::_statistics>();
    // The record is a part of the profile, so nothing can start before that is loaded.
    is.On<&LeaguesController::Initialize>(ProfileEventSignal::LOADED);
}

void LeaguesRecord::BeginSeason(DateTime end, const Pack& tokens) {
    Set(_endDate, end);
    Set(_seasonNumber, _seasonNumber + 1);
    // Tokens of the previous season are dropped with their whole item profile. A reference from
    // `Items` must not be kept beyond this.
    _items = std::make_shared<ItemProfile>();
    _items->Apply(tokens);
}

void LeaguesRecord::Reset() {
    // An empty end date means that no season was entered. The old tokens stay until `BeginSeason`
    // replaces them.
    Set(_endDate, DateTime());
    Set(_seasonNumber, 0);
}

std::vector<ItemReference> LeaguesItemProvider::Items() const {
    std::vector<ItemReference> tokens;
    for (const LeagueConfig& league : _config->Leagues()) tokens.push_back(league.Token);
    return tokens;
}

// ---- Seasons -------------------------------------------------------------------------------------------------------

Task<> LeaguesController::Initialize() {
    if (!IsActive()) co_return;
    co_await FetchSeasons();
    FinishForgottenSeasons();
    // Remembers the loaded position, so that `Refresh` reports only later changes.
    _position = GetSelf().Position;
}

/// Loads the player's seasons. Repeats this if the player has entered another season while the server was answering. If
/// the server does not know the player's season any more, a wrong clock had started it, and the player enters the
/// oldest known one.
Task<> LeaguesController::FetchSeasons() {
    // Kept to notice whether the player changes season while the server is answering. The answer
    // would then be matched with the wrong season.
    const DateTime endDate = Record().EndDate();
    std::vector<LeagueSeason> seasons = co_await _server->GetSeasons(_profile->UserID());
    if (Record().EndDate() != endDate) co_return co_await FetchSeasons();
    _seasons = std::move(seasons);
    const auto own = std::ranges::find(_seasons, Record().EndDate(), &LeagueSeason::EndDate);
    // Drops the seasons before the player's own, so that it comes first and the next one second.
    // If the server returns A, B and C and the player is in B, B and C remain.
    if (own != _seasons.end())
        _seasons.erase(_seasons.begin(), own);
    else if (IsActive())
        ChangeSeason(_seasons.front());
}

Task<> LeaguesController::StartFirstSeason() {
    if (IsActive()) co_return;
    co_await FetchSeasons();
    if (IsActive()) co_return;  // another call was faster
    // The last season is the running one. A new player skips older ones, and the next fetch
    // removes them from the list.
    const LeagueSeason& season = _seasons.back();
    Record().BeginSeason(season.EndDate, ConsumablePack(_config->GetLeagueConfig(season.LeagueType).Token));
    _position = GetSelf().Position;
}

Task<> LeaguesController::Refresh() {
    if (!IsActive()) co_return;
    co_await FetchSeasons();
    // Sending comes before reading the position, because new points can change it.
    co_await SendScore();
    const int position = GetSelf().Position;
    if (std::exchange(_position, position) != position) Track("tournament_position");
}

// The reference points into `_seasons`, which each fetch replaces. Copy the season if it is needed
// after a `co_await` or after `FinishSeason`.
const LeagueSeason& LeaguesController::GetSeason() const {
    static const LeagueSeason unknown;
    const auto season = std::ranges::find(_seasons, Record().EndDate(), &LeagueSeason::EndDate);
    return season == _seasons.end() ? unknown : *season;
}

/// Moves the player into a season. Points that were won since the end of the previous one already count there.
void LeaguesController::ChangeSeason(const LeagueSeason& season) {
    const ItemReference& token = _config->GetLeagueConfig(season.LeagueType).Token;
    // Gives one token for each point that the player already has in the new season. Three levels
    // won after the old season ended make it start with 3 tokens.
    Record().BeginSeason(season.EndDate, ConsumablePack(token, season.Self().Score));
    _position = season.Self().Position;
    // `Track` describes the season in the record, so it has to come after `BeginSeason`.
    Track("tournament_start");
}

LeagueSeasonEnd LeaguesController::FinishSeason() {
    // A copy, because the original is erased below while its end date and results are still
    // needed.
    const LeagueSeason season = GetSeason();
    // The next league is the one in which the server has placed the player. `at` throws if that
    // season is not loaded, before anything has been changed.
    const LeagueType league = season.LeagueType, next = _seasons.at(1).LeagueType;
    const int position = season.Self().Position;
    const LeagueSeasonEnd end{
        .League = league,
        .NextLeague = next,
        .Position = position,
        .HasPlayed = season.Self().Score > 0,
        .Cup = MakeEventReward(_config->GetLeagueConfig(league).GetPositionReward(position), "leagues_reward"),
        .Welcome = MakeEventReward(_config->GetSeasonEndReward(league, next), "leagues_upgrade")};

    // Must be sent before `ChangeSeason`, or the event would describe the new season.
    Track("tournament_end", {{"result", end.Result()}});
    if (!end.Welcome.Rewards.empty())
        Track("tournament_get_reward", {{"result", end.Result()}, {"payload", end.Welcome.Payload}});

    // There is no `co_await` from here to the end, so no other task can see a season whose rewards
    // are stored but which is not finished.
    _rewards->Store(end.Cup);
    _rewards->Store(end.Welcome);
    _server->ForgetSeason(season.EndDate);
    // Makes the next season the first one, which `ChangeSeason` then enters.
    _seasons.erase(_seasons.begin());
    ChangeSeason(_seasons.front());
    return end;
}

/// Finishes the oldest seasons if the player never looks at their results, because only a few seasons are kept. Their
/// rewards are shown at home.
void LeaguesController::FinishForgottenSeasons() {
    while (_seasons.size() >= ILeaguesServer::MaxSeasons) FinishSeason();
}

// ---- Points --------------------------------------------------------------------------------------------------------

void LeaguesController::OnLevelWon(int) {
    if (!_checker->Check(_config->Requirements())) return;
    // Counted before sending. If a transfer is already running, its loop picks up this point.
    _unconfirmedScore += 1;
    SendScore().Forget();
}

void LeaguesController::SubmitScore(int score) {
    _unconfirmedScore += score;
    // Before the first season the points just wait, whereas a won level starts that season through
    // `SendScore`.
    if (IsActive()) SendScore().Forget();
}

/// Sends new points to the season that is running now, even if the player has not entered it yet. If this fails, they
/// are sent together with the next points.
Task<> LeaguesController::SendScore() {
    // A second sender would submit the same points again.
    if (_isSending || _unconfirmedScore == 0) co_return;
    _isSending = true;
    // Clears the flag on every way out, including exceptions; otherwise no points would be sent
    // any more.
    const Finally end([this] { _isSending = false; });
    try {
        co_await StartFirstSeason();
        while (_unconfirmedScore != 0) {
            // A new season may have begun since the last fetch, and the points belong to the last
            // one in the list.
            co_await FetchSeasons();
            FinishForgottenSeasons();
            // Points can be added while the server is answering, so only the sent amount is
            // subtracted. If 2 are sent and 1 is won meanwhile, 3 - 2 = 1 remains for the next
            // round.
            const int score = _unconfirmedScore;
            co_await _server->SubmitScore(score, _profile->UserID(), _seasons.back().EndDate);
            // Comes before the next fetch: if that fails, the points have already arrived and must
            // not be sent twice.
            _unconfirmedScore -= score;
            // Loads the new total, so that the event below reports the balance with these points.
            co_await FetchSeasons();
            Track("tournament_token_get", {{"amount", score}});
        }
    } catch (const Canceled&) { throw; } catch (const std::exception& error) {
        // The error ends here, so `Refresh` still goes on to update the position.
        Log::Error("Unable to submit score: {}", error.what());
    }
}

Packs LeaguesController::GetRewardForLevel(int) const {
    if (!IsActive() || !_checker->Check(_config->Requirements())) return {};
    return {ConsumablePack(_config->GetLeagueConfig(GetSeason().LeagueType).Token, 1)};
}

// ---- Statistics ----------------------------------------------------------------------------------------------------

void LeaguesController::Track(const std::string& event, Parameters own) const {
    const LeagueSeason& season = GetSeason();
    // Without loaded players there is no score or position to report, so the event is dropped.
    if (season.Players.empty()) return;
    own.Merge("tournament_name", EnumToText(season.LeagueType))
        .Merge("tournament_number", Record().SeasonNumber())
        .Merge("tournament_segment", "None")
        .Merge("token_balance", season.Self().Score)
        .Merge("position", season.Self().Position);
    _statistics->LogEvent(event, own);
}

}  // namespace Game
