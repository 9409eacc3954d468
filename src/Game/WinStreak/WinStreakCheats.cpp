/*
 * Builds a page of cheats for the win streak: restart it, add tokens, jump to its end or close to
 * it, and open its window. The buttons hold the streak itself, shared when the page is built, so
 * they go on using that one even if the manager creates another later.
 */
#include "Core/Basics/CheatList.h"
#include "Game/WinStreak/WinStreakManager.h"

namespace Game {

class WinStreakCheats final : public Object, public ICheatProvider {
    DESCRIBED(WinStreakCheats)
    std::vector<CheatList> Cheats() override;

    WinStreakManager* _manager = nullptr;
    ItemManager* _items = nullptr;
};
DESCRIBE(WinStreakCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&WinStreakCheats::_manager, &WinStreakCheats::_items>();
}

std::vector<CheatList> WinStreakCheats::Cheats() {
    const auto streak = Shared(_manager->Streak());
    const auto restart = [streak] {
        streak->Record().Clear();
        streak->Launch(TimeMachine::NowUnixSeconds());
        streak->Start();  // regardless of its requirements
    };
    const auto add = [this, streak](int tokens) {
        _items->Apply({{ConsumablePack(streak->Config().Token, tokens)}, TransactionSource::ADMIN});
    };
    // Skips all but the given rest of the countdown: with 500 seconds to go and 30 wanted, 470
    // pass. The countdown is read at the click, not when the page is built.
    const auto passTimeUntil = [streak](int64_t secondsLeft) {
        return [streak, secondsLeft] { streak->PassTime(streak->Countdown() - secondsLeft); };
    };
    return {{"WinStreak",
             {CheatButton("ReStart", restart, CheatAction::Hide),
              CheatAmount(
                  "ADD TOKENS", [streak] { return streak->CurrentTokens(); }, {1, 5}, add),
              CheatButton("Shift Time To Finish", passTimeUntil(30), CheatAction::Hide),
              CheatButton("Finish", passTimeUntil(0), CheatAction::Hide),
              CheatButton(
                  "Main Window", [streak] { streak->ShowWindow(); }, CheatAction::Hide)},
             50}};
}

}  // namespace Game
