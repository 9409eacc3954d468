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

// ---- The leaderboard ------------------------------------------------------------------------------------------------

class LeaderboardWindowModel final : public WindowModel {
    DESCRIBED(LeaderboardWindowModel)
public:
    explicit LeaderboardWindowModel(std::string source)
        : WindowModel("leagues/leaderboard"), Source(std::move(source)) {}
    const std::string Source;  ///< what opened the window, for analytics
};

struct LeaderboardRow {
    LeaguePlayer Player;
    ItemReference Token;
    Packs Reward;  ///< for the current position
};

/// A row of the leaderboard.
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

/// The leaderboard of the player's season. It opens at the player's row, and is replaced by the result when the season
/// ends.
class LeaderboardWindow final : public Window<LeaderboardWindowModel> {
    DESCRIBED(LeaderboardWindow)
    Task<> OnInitialize() override;
    Task<> ShowCompletion(CancelToken token) override;
    void OnUpdate() override;
    Task<> ShowPlayers();
    void ShowLeagueRewardsTooltip(int league);

    std::vector<Link<ListView>> _zones;  // in the order of `LeagueZone`
    std::vector<Link<ClickHandler>> _badges;
    Link<StateViewContainer> _league;
    Link<Timer> _timer;
    Link<ScrollView> _view;
    LeaguesController* _leagues = nullptr;
    LeaguesConfig* _config = nullptr;
    LeaguesFinishSeasonFlow* _finish = nullptr;
    TooltipController* _tooltips = nullptr;
    int64_t _shownAt = 0;  // in Unix seconds
    bool _isOver = false;
};

// ---- The end of a season -------------------------------------------------------------------------------------------

/// Shows rewards, which the player gets when the window closes.
class LeaguesRewardsWindowModel : public WindowModel {
    DESCRIBED(LeaguesRewardsWindowModel)
public:
    LeaguesRewardsWindowModel(Packs rewards, std::string look, std::string assetKey = "leagues/cup", int position = 0)
        : WindowModel(std::move(assetKey)), Rewards(std::move(rewards)), Look(std::move(look)), Position(position) {}
    const Packs Rewards;
    const std::string Look;  ///< a state of its template: "position_1", or the player's next league
    const int Position;      ///< the player's final position
};

class LeaguesRewardsWindow final : public Window<LeaguesRewardsWindowModel>, public IWidgetVisibilityController {
    DESCRIBED(LeaguesRewardsWindow)
public:
    /// Keeps the item counters visible above the veil.
    WidgetState GetWidgetVisibility(const std::string&) const override { return WidgetState::Veil; }

private:
    Task<> OnInitialize() override;
    Link<StateViewContainer> _look;
    Link<ListView> _packs;           // in templates that show rewards
    Link<LocalizationModule> _text;  // in templates that mention the position
};

}  // namespace Game
