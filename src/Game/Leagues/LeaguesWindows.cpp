/*
 * Fills the leaderboard, its rows and the reward window that follows a season. ShowPlayers does
 * the main work: it refreshes the controller, sorts the players into zones by the league they are
 * heading for, and spawns a row for each. It runs when the window opens and again from OnUpdate
 * once the scores are old. OnUpdate also notices the end of the season, hides the leaderboard and
 * starts the finish flow, which opens the reward windows.
 */
#include "Game/Leagues/LeaguesWindows.h"

#include "Core/Basics/SceneExtensions.h"
#include "Core/Basics/TextExtensions.h"
#include "Game/Leagues/LeaguesFinishSeasonFlow.h"

namespace Game {

DESCRIBE(LeaderboardWindowModel) { is.A<WindowModel>(); }
DESCRIBE(LeaderboardItemView) {
    is.A<ListViewComponent<LeaderboardRow>>();
    is.Injected<&LeaderboardItemView::_profile, &LeaderboardItemView::_avatars, &LeaderboardItemView::_tooltips>();
    is.Stored<&LeaderboardItemView::_reward>("Reward");
    is.Stored<&LeaderboardItemView::_token>("Token");
    is.Stored<&LeaderboardItemView::_name>("Name");
    is.Stored<&LeaderboardItemView::_score>("Score");
    is.Stored<&LeaderboardItemView::_position>("Position");
    is.Stored<&LeaderboardItemView::_avatar>("Avatar");
    is.Stored<&LeaderboardItemView::_selfSelection>("SelfSelection");
    is.Stored<&LeaderboardItemView::_gift>("Gift");
}
DESCRIBE(LeaderboardWindow) {
    is.A<Window<LeaderboardWindowModel>>();
    is.Injected<&LeaderboardWindow::_leagues, &LeaderboardWindow::_config, &LeaderboardWindow::_finish,
                &LeaderboardWindow::_tooltips>();
    is.Stored<&LeaderboardWindow::_zones>("Zones");
    is.Stored<&LeaderboardWindow::_badges>("Badges");
    is.Stored<&LeaderboardWindow::_league>("League");
    is.Stored<&LeaderboardWindow::_timer>("Timer");
    is.Stored<&LeaderboardWindow::_view>("View");
}
DESCRIBE(LeaguesRewardsWindowModel) { is.A<WindowModel>(); }
DESCRIBE(LeaguesRewardsWindow) {
    is.A<Window<LeaguesRewardsWindowModel>>();
    is.A<IWidgetVisibilityController>();
    is.Stored<&LeaguesRewardsWindow::_look>("Look");
    is.Stored<&LeaguesRewardsWindow::_packs>("Packs");
    is.Stored<&LeaguesRewardsWindow::_text>("Text");
}

// ---- A row of the leaderboard ---------------------------------------------------------------------------------------

Task<> LeaderboardItemView::OnInitialize(CancelToken token) {
    const LeaguePlayer& player = Model.Player;
    const auto& self = _profile->Get<PlayerProfileRecord>();
    _name->Text = player.IsSelf ? self.Nickname() : player.Name;
    _score->Text = ToNumberGroups(player.Score);
    _position->Text = std::to_string(player.Position);
    _selfSelection->SetActive(player.IsSelf);
    _token->SetItem(Model.Token);
    // An empty reward wins over the rank, so even position 1 then shows "no_reward". With a
    // reward, position 2 gives "position_2" and position 7 gives "other".
    _reward->SetState(Model.Reward.empty()   ? "no_reward"
                      : player.Position <= 3 ? fmt::format("position_{}", player.Position)
                                             : "other");
    _gift->OnClick = [this] { ShowTooltip(); };
    // The picture comes last because loading it suspends the method; the texts and the click
    // handler are already set by then.
    if (const auto picture = _avatars->Get(player.IsSelf ? self.Avatar() : player.Avatar); !picture.IsNull())
        _avatar->sprite = co_await picture.LoadLater(std::move(token));
}

void LeaderboardItemView::ShowTooltip() {
    _tooltips->Show(TooltipModel::CreatePackTooltip({.Target = &_gift->Owner()}, Model.Reward));
}

// ---- The leaderboard ------------------------------------------------------------------------------------------------

Task<> LeaderboardWindow::OnInitialize() {
    _isOver = false;
    co_await ShowPlayers();
    // Read after ShowPlayers, whose refresh may have changed the season.
    const LeagueSeason season = _leagues->GetSeason();
    _league->SetState(EnumToText(season.LeagueType));
    // Captures the end date by value, because the local season is gone once this coroutine ends,
    // while the timer still needs the date.
    _timer->Countdown([end = season.EndDate] { return (end - TimeMachine::Now()).count(); });
    // A badge's index doubles as the numeric value of its LeagueType, so the badges must be stored
    // in the order of that enum.
    for (size_t badge = 0; badge < _badges.size(); ++badge)
        _badges[badge]->OnClick = [this, badge] { ShowLeagueRewardsTooltip(static_cast<int>(badge)); };
    _view->SetPosition({0, 1});
    co_await WindowView::OnInitialize();
}

/// Loads the current scores and shows them.
Task<> LeaderboardWindow::ShowPlayers() {
    // Stamped before the wait, because OnUpdate would otherwise still see the old time and start
    // another refresh on each call until this one returned.
    _shownAt = TimeMachine::NowUnixSeconds();
    co_await _leagues->Refresh();
    const LeagueSeason season = _leagues->GetSeason();
    const LeagueType league = season.LeagueType;
    const ItemReference& token = _config->GetLeagueConfig(league).Token;
    std::vector<int> scores;
    for (const LeaguePlayer& player : season.Players) scores.push_back(player.Score);
    std::vector<std::vector<LeaderboardRow>> zones(_zones.size());
    for (const LeaguePlayer& player : season.Players) {
        const LeagueType next = _config->GetNextLeague(league, player.Score, scores);
        // The call to at() throws if the template has no list for the zone, instead of writing out
        // of range.
        zones.at(static_cast<size_t>(ZoneOf(player.Position, league, next)))
            .push_back({player, token, _config->GetRewardOfPosition(player.Position, league, next)});
    }
    for (size_t zone = 0; zone < zones.size(); ++zone) {
        _zones[zone]->Owner().SetActive(!zones[zone].empty());
        co_await _zones[zone]->Spawn(zones[zone]);
    }
}

/// Updates the scores every minute, since the window may be open for hours. When the season ends, shows the result
/// instead.
void LeaderboardWindow::OnUpdate() {
    constexpr int64_t MaxAge = 60;
    if (!Model() || _isOver || !_leagues->IsActive()) return;
    if (!_leagues->IsSeasonCompleted()) {
        // Scores requested at second 1000 are requested again from second 1060 on.
        if (TimeMachine::NowUnixSeconds() - _shownAt >= MaxAge) ShowPlayers().Forget();
        return;
    }
    // Set before hiding, because an update that arrives while the window closes would otherwise
    // start the finish flow a second time.
    _isOver = true;
    Hide().Forget();
    _finish->Do().Forget();
}

/// Shows the reward for entering a league, if it is more than one league above the player's.
void LeaderboardWindow::ShowLeagueRewardsTooltip(int league) {
    // For a player in league 2, badges 0 to 3 do nothing, and badge 4 is the first that can show a
    // reward.
    if (league <= static_cast<int>(_leagues->GetSeason().LeagueType) + 1) return;
    const Packs& reward = _config->GetLeagueConfig(static_cast<LeagueType>(league)).EnterLeagueReward;
    if (reward.empty()) return;
    _tooltips->Show(
        TooltipModel::CreatePackTooltip({.Target = &_badges[static_cast<size_t>(league)]->Owner()}, reward));
}

Task<> LeaderboardWindow::ShowCompletion(CancelToken token) {
    co_await WindowView::ShowCompletion(token);
    _leagues->Track("tournament_popup_open", {{"source", Model()->Source}});
    for (const auto& zone : _zones) {
        for (const auto* row : zone->ActiveInstances<LeaderboardItemView>()) {
            // Positions 1 to 3 keep the scroll position set in OnInitialize. The scrolling is not
            // awaited, so this method can complete before it ends.
            if (row->IsSelf() && row->Model.Player.Position > 3)
                CenterOnItemAsync(_view, &row->Owner(), token).Forget();
        }
    }
}

// ---- The end of a season -------------------------------------------------------------------------------------------

Task<> LeaguesRewardsWindow::OnInitialize() {
    _look->SetState(Model()->Look);
    // The null checks let one class serve templates without the text or the list of packs, whereas
    // the look is required.
    if (_text) _text->UpdateParameters({Model()->Position});
    if (_packs) co_await _packs->Spawn(Model()->Rewards);
    co_await WindowView::OnInitialize();
}

}  // namespace Game
