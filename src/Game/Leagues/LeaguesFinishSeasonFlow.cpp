/*
 * Takes the finished seasons out of the controller one by one, then presents them in the same
 * order: the cup if it has rewards, then the welcome to the next league. Both go through Present,
 * which gives the reward manager a reward and a callback that opens the matching window. Do awaits
 * each of these tasks before it starts the next.
 */
#include "Game/Leagues/LeaguesFinishSeasonFlow.h"

#include "Game/Leagues/LeaguesWindows.h"

namespace Game {

DESCRIBE(LeaguesFinishSeasonFlow) {
    is.Marked(Service{});
    is.Injected<&LeaguesFinishSeasonFlow::_leagues, &LeaguesFinishSeasonFlow::_rewards,
                &LeaguesFinishSeasonFlow::_windows>();
}

/// Skips the results of seasons in which the player has neither played nor changed the league, except for the last one.
Task<> LeaguesFinishSeasonFlow::Do() {
    co_await _leagues->Refresh();
    // Collected in full before the first window, because the skip rule below must know which
    // season is last.
    std::vector<LeagueSeasonEnd> ends;
    while (_leagues->IsSeasonCompleted()) ends.push_back(_leagues->FinishSeason());
    for (size_t i = 0; i < ends.size(); ++i) {
        const LeagueSeasonEnd& end = ends[i];
        if (!end.HasPlayed && end.NextLeague == end.League && i + 1 < ends.size()) continue;
        if (!end.Cup.Rewards.empty())
            co_await Present(end.Cup, fmt::format("position_{}", end.Position), "leagues/cup", end.Position);
        co_await Present(end.Welcome, EnumToText(end.NextLeague), fmt::format("leagues/season-{}", end.Result()),
                         end.Position);
    }
}

Task<> LeaguesFinishSeasonFlow::Present(RewardModel reward, std::string look, std::string window, int position) const {
    // Captures copies, because Present is not a coroutine and its parameters can be gone before
    // the callback runs.
    const auto present = [windows = _windows, look, window, position](const RewardModel& model) {
        Packs packs;
        for (const Reward& part : model.Rewards) std::ranges::copy(part.AllPacks(), std::back_inserter(packs));
        return windows->Show(std::make_shared<LeaguesRewardsWindowModel>(packs, look, window, position))
            ->HideInitiation();
    };
    return _rewards->Collect(std::move(reward), present);
}

}  // namespace Game
