#include "Game/Leagues/LeaguesFinishSeasonFlow.h"

#include "Game/Leagues/LeaguesWindows.h"

namespace Game {

DESCRIBE(LeaguesFinishSeasonFlow) {
    is.Marked(Service{});
    is.Injected<&LeaguesFinishSeasonFlow::_leagues, &LeaguesFinishSeasonFlow::_config,
                &LeaguesFinishSeasonFlow::_rewards, &LeaguesFinishSeasonFlow::_windows>();
}

Task<> LeaguesFinishSeasonFlow::Do() {
    if (!_leagues->IsSeasonCompleted()) co_return;
    const LeagueType old = _leagues->GetSeason().LeagueType, next = _leagues->GetNextSeason().LeagueType;
    const int position = _leagues->GetSelf().Position;
    const RewardModel cup = MakeReward(_config->GetLeagueConfig(old).GetPositionReward(position), "leagues_reward");
    const RewardModel welcome = MakeReward(_config->GetSeasonEndReward(old, next), "leagues_upgrade");

    const char* result = next == old ? "stay" : next > old ? "upgrade" : "downgrade";
    _leagues->Track("tournament_end", {{"result", result}});
    if (!welcome.Rewards.empty())
        _leagues->Track("tournament_get_reward", {{"result", result}, {"payload", welcome.Payload}});

    _rewards->Store(cup);
    _rewards->Store(welcome);
    _leagues->ChangeSeason();

    if (!cup.Rewards.empty()) co_await Present(cup, fmt::format("position_{}", position), "leagues/cup");
    co_await Present(welcome, EnumToText(next), fmt::format("leagues/season-{}", result));
}

Task<> LeaguesFinishSeasonFlow::Present(RewardModel reward, std::string look, std::string window) const {
    const auto present = [windows = _windows, look, window](const RewardModel& model) {
        Packs packs;
        for (const Reward& one : model.Rewards) std::ranges::copy(one.AllPacks(), std::back_inserter(packs));
        return windows->Show(std::make_shared<LeaguesRewardsWindowModel>(packs, look, window))->HideInitiation();
    };
    return _rewards->Apply(std::move(reward), present);
}

}  // namespace Game
