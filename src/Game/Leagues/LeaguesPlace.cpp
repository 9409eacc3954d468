#include "Core/Screens/Anchors/Anchor.h"
#include "Game/Leagues/LeaguesFinishSeasonFlow.h"
#include "Game/Leagues/LeaguesWindows.h"
#include "Game/Levels/LevelRequirements.h"

namespace Game {

/// Opens the leagues from home.
class LeaguesPlace final : public Object, public IHomePlace {
    DESCRIBED(LeaguesPlace)
public:
    static constexpr const char* BUTTON = "leaderboard.button";  ///< the anchor of the button that opens them

    std::string ButtonName() const override { return "leagues"; }
    bool IsCurrent() const override { return false; }  // they are a window on top of the current place
    bool IsOpen() const override { return _leagues->IsOpen(); }
    void Enter() override;
    void Leave() override {}

private:
    void Explain(LocalizationText reason) const;
    Task<> ShowLeagues();

    LeaguesController* _leagues = nullptr;
    LeaguesFinishSeasonFlow* _finish = nullptr;
    LeaguesConfig* _config = nullptr;
    TooltipController* _tooltips = nullptr;
    WindowManager* _windows = nullptr;
    bool _isOpening = false;  // waiting for the server, which may be slow
};

DESCRIBE(LeaguesPlace) {
    is.A<IHomePlace>();
    is.Marked(Service{});
    is.Injected<&LeaguesPlace::_leagues, &LeaguesPlace::_finish, &LeaguesPlace::_config, &LeaguesPlace::_tooltips,
                &LeaguesPlace::_windows>();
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

/// Shows why the leagues are closed. The button's template places the tooltip beside it, which leaves the play button
/// free. While a window like the bank is open, the tooltip is above the button, so that it does not cover the home
/// button.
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

}  // namespace Game
