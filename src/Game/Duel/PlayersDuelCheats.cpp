/*
 * Offers cheats for the players' duel, built anew at each call of Cheats(). An inactive duel gets
 * a single start button; an active one gets its scores, buttons to end and complete it and to
 * collect the reward, and a choice of windows to show. The callbacks capture the duel and not the
 * manager, so they keep acting on the duel that was current when the list was built.
 */
#include "Core/Basics/CheatList.h"
#include "Game/Duel/DuelManager.h"

namespace Game {

class PlayersDuelCheats final : public Object, public ICheatProvider {
    DESCRIBED(PlayersDuelCheats)
    std::vector<CheatList> Cheats() override;

    PlayersDuelManager* _manager = nullptr;
};
DESCRIBE(PlayersDuelCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&PlayersDuelCheats::_manager>();
}

std::vector<CheatList> PlayersDuelCheats::Cheats() {
    const auto duel = Shared(_manager->Duel());
    const auto restart = [duel] {
        duel->Record().Clear();
        duel->Start();
    };
    if (!duel->IsActive()) return {{"PlayersDuel", {CheatButton("Start", restart, CheatAction::Hide)}, 50}};
    const auto player = [duel] { return duel->Record().PlayerScore(); };
    const auto setPlayer = [duel](int score) { duel->Record().SetPlayerScore(score); };
    const auto bot = [duel] {
        const int chosen = duel->OpponentScoreForTesters;
        // A tester's score of 0 or less counts as not set: with 0 the field shows the duel's own
        // opponent score, with 7 it shows 7.
        return chosen > 0 ? chosen : duel->OpponentScore();
    };
    const auto setBot = [duel](int score) { duel->OpponentScoreForTesters = score; };
    const auto end = [duel] { duel->Record().SetDuelStopTimestamp(TimeMachine::NowUnixSeconds()); };
    std::vector<std::string> states;
    for (const auto& [state, name] : NamesOf<DuelWindowState>) states.emplace_back(name);
    const auto state = CheatChoice("", "Initiation", std::move(states), [](const std::string& name) { return name; });
    // The dereference needs a text that names a state, so the initial "Initiation" must be such a
    // name too.
    const auto show = [duel, state] { duel->ShowWindow("Admin", *EnumFromText<DuelWindowState>(state->Value)); };
    return {
        {"PlayersDuel",
         {CheatNumber("Player VisualScore", player, {1}, setPlayer), CheatNumber("Bot VisualScore", bot, {1}, setBot),
          CheatButton(
              "Complete Event", [duel] { duel->Complete().Forget(); }, CheatAction::Hide),
          CheatButton("Complete Duel", end, CheatAction::Hide),
          CheatButton(
              "Collect Reward", [duel] { duel->CollectReward(Done()).Forget(); }, CheatAction::Hide),
          CheatRow("", {state, CheatButton("Show Window", show, CheatAction::Hide)})},
         50}};
}

}  // namespace Game
