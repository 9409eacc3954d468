#pragma once

#include "Core/Screens/HUD/WidgetController.h"
#include "Core/Screens/Tooltips/TooltipController.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Widgets/Components/Timer.h"
#include "Core/Widgets/ItemViews/ItemViews.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/ScrollView.h"
#include "Game/Leagues/LeaguesController.h"
#include "Game/PlayerProfile/PlayerProfile.h"

namespace Game {

class LeaguesFinishSeasonFlow;

// ---- The list ------------------------------------------------------------------------------------------------------

class LeaderboardWindowModel final : public WindowModel {
    DESCRIBED(LeaderboardWindowModel)
public:
    explicit LeaderboardWindowModel(std::string source)
        : WindowModel("leagues/leaderboard"), Source(std::move(source)) {}
    const std::string Source;  ///< who opened it, for statistics
};

struct LeaderboardRow {
    LeaguePlayer Player;
    ItemReference Token;
    Packs Reward;  ///< what his place is worth
};

/// Somebody in the list.
class LeaderboardItemView final : public ListViewComponent<LeaderboardRow> {
    DESCRIBED(LeaderboardItemView)
public:
    bool IsSelf() const { return Model.Player.IsSelf; }

private:
    Task<> OnInitialize(CancelToken token) override;
    void ShowTooltip();

    Link<StateViewContainer> _reward;  // "position_1" to "position_3", "other" or "no_reward"
    Link<ItemView> _token;
    Link<Label> _name;
    Link<Label> _score;
    Link<Label> _position;
    Link<Image> _avatar;
    Link<SceneObject> _selfSelection;
    Link<ClickHandler> _gift;
    ProfileManager* _profile = nullptr;
    AvatarsProvider* _avatars = nullptr;
    TooltipController* _tooltips = nullptr;
};

/// Who is how far in the player's season. It opens where he stands, and gives way to the result when the season ends.
class LeaderboardWindow final : public Window<LeaderboardWindowModel> {
    DESCRIBED(LeaderboardWindow)
    Task<> OnInitialize() override;
    Task<> ShowCompletion(CancelToken token) override;
    void OnUpdate() override;
    Task<> ShowPlayers();
    void ShowLeagueRewardsTooltip(int league);

    std::vector<Link<ListView>> _zones;  // as in `LeagueZone`
    std::vector<Link<ClickHandler>> _badges;
    Link<StateViewContainer> _league;
    Link<Timer> _timer;
    Link<ScrollView> _view;
    LeaguesController* _leagues = nullptr;
    LeaguesConfig* _config = nullptr;
    LeaguesFinishSeasonFlow* _finish = nullptr;
    TooltipController* _tooltips = nullptr;
    int64_t _shownAt = 0;  // Unix seconds
    bool _isOver = false;
};

// ---- The end of a season -------------------------------------------------------------------------------------------

/// Gives something when it closes.
class LeaguesRewardsWindowModel : public WindowModel {
    DESCRIBED(LeaguesRewardsWindowModel)
public:
    LeaguesRewardsWindowModel(Packs rewards, std::string look, std::string assetKey = "leagues/cup", int place = 0)
        : WindowModel(std::move(assetKey)), Rewards(std::move(rewards)), Look(std::move(look)), Place(place) {}
    const Packs Rewards;
    const std::string Look;  ///< a state of its template: "position_1", or the league in which he plays now
    const int Place;         ///< in which he came in
};

class LeaguesRewardsWindow final : public Window<LeaguesRewardsWindowModel>, public IWidgetVisibilityController {
    DESCRIBED(LeaguesRewardsWindow)
public:
    /// The counters stay bright.
    WidgetState GetWidgetVisibility(const std::string&) const override { return WidgetState::Veil; }

private:
    Task<> OnInitialize() override;
    Link<StateViewContainer> _look;
    Link<ListView> _packs;           // where there is something to give
    Link<LocalizationModule> _text;  // where it tells his place
};

}  // namespace Game
