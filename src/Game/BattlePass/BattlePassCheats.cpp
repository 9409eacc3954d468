/*
 * Builds a column of cheats for each battle pass of the manager. The state of a pass decides what
 * its column contains: an inactive one can only be started, an active one can receive tokens or
 * levels, be completed, be purchased or be moved close to its end. The closures share ownership of
 * the pass, so it stays alive as long as they do.
 */
#include "Core/Basics/CheatList.h"
#include "Game/BattlePass/BattlePassManager.h"

namespace Game {

class BattlePassCheats final : public Object, public ICheatProvider {
    DESCRIBED(BattlePassCheats)
    std::vector<CheatList> Cheats() override;
    CheatItems CheatsOf(const std::shared_ptr<BattlePassModel>& pass) const;

    BattlePassManager* _manager = nullptr;
    ProfileManager* _profile = nullptr;
    ItemManager* _items = nullptr;
    IHomeScreen* _home = nullptr;
};
DESCRIBE(BattlePassCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&BattlePassCheats::_manager, &BattlePassCheats::_profile, &BattlePassCheats::_items,
                &BattlePassCheats::_home>();
}

CheatItems BattlePassCheats::CheatsOf(const std::shared_ptr<BattlePassModel>& pass) const {
    const auto start = [this, pass] {
        // Removes the saved record before the start, so that nothing counts as collected from an
        // earlier run.
        _profile->Get<BattlePassesRecord>().Remove(pass->ID());
        pass->Start();
        if (!_home->IsCurrent()) pass->ShowBattlePassScreen("start");  // at home, the window opens by itself
    };
    if (!pass->IsActive()) return {CheatButton("Start", start, CheatAction::Hide)};
    const auto add = [this, pass](int tokens) {
        _items->Apply({{ConsumablePack(pass->Config().TokenItem, tokens)}, TransactionSource::ADMIN});
    };
    // The index starts at 0, so a last completed index of 3 means 4 levels.
    const auto levels = [pass] { return pass->LastCompletedLevelIndex() + 1; };
    const auto addLevels = [add, pass](int levels) {
        // Adds only the missing points. With a last completed index of 3 and 2 more levels, the
        // goal is index 5; if that takes 200 points and the pass has 120, 80 tokens are added.
        add(pass->CalculatePointsToEarnLevel(pass->LastCompletedLevelIndex() + levels) - pass->PointsAmount());
    };
    // Skips all but 30 of the remaining time: a countdown of 100 is moved on by 70.
    const auto hurry = [pass] { pass->PassTime(pass->Countdown() - 30); };
    return {CheatAmount(
                "ADD TOKENS", [pass] { return pass->PointsAmount(); }, {1, 5}, add),
            CheatAmount("ADD LEVELS", levels, {1, 5}, addLevels),
            CheatButton(
                "Complete", [pass] { pass->Complete().Forget(); }, CheatAction::Hide),
            CheatButton(
                "Purchase", [pass] { pass->Purchase("admin").Forget(); }, CheatAction::Hide),
            CheatButton("Time To End", hurry, CheatAction::Hide)};
}

std::vector<CheatList> BattlePassCheats::Cheats() {
    CheatItems all;
    for (const auto& pass : _manager->BattlePasses()) all.push_back(CheatColumn(pass->ID(), CheatsOf(pass)));
    return {{"BP", std::move(all), 50}};
}

}  // namespace Game
