/*
 * Offers cheats for testing angry guests, with one column for each guest. The buttons work on the
 * same AngryGuestModel as the game and mostly use its normal methods, after bringing tokens or
 * record into the state that these methods require.
 */
#include <algorithm>

#include "Core/Basics/CheatList.h"
#include "Game/AngryGuest/AngryGuestManager.h"

namespace Game {

class AngryGuestCheats final : public Object, public ICheatProvider {
    DESCRIBED(AngryGuestCheats)
    std::vector<CheatList> Cheats() override;
    CheatItems CheatsOf(const std::shared_ptr<AngryGuestModel>& guest) const;

    AngryGuestManager* _manager = nullptr;
    ItemManager* _items = nullptr;
};
DESCRIBE(AngryGuestCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&AngryGuestCheats::_manager, &AngryGuestCheats::_items>();
}

CheatItems AngryGuestCheats::CheatsOf(const std::shared_ptr<AngryGuestModel>& guest) const {
    // Each action holds its own shared pointer to the guest, so the model stays alive as long as
    // the cheat does.
    const auto button = [](const char* label, std::function<void()> act) {
        return CheatButton(label, std::move(act), CheatAction::Hide);
    };
    // Clears the old record first, so that the visit starts without completed stages or attempts.
    const auto start = [guest] {
        guest->Record().Clear();
        guest->Start();
    };
    // The other cheats need a running visit.
    if (!guest->IsActive()) return {button("Start", start)};
    // A negative number takes tokens away.
    const auto add = [this, guest](int tokens) {
        _items->Apply({{ConsumablePack(guest->Config().TokenItem, tokens)}, TransactionSource::ADMIN});
    };
    const auto wins = [guest] { return guest->Record().CompletedStages(); };
    // A negative count would push the target below its initial value: with the defaults, -1 would
    // give 5 - 3 = 2.
    const auto setWins = [guest](int stages) { guest->Record().SetCompletedStages(std::max(stages, 0)); };
    // ResetChallenge does nothing for a completed order. Removing the tokens first makes the stage
    // fall back to the stored one, so that the reset works.
    const auto reset = [add, guest] {
        if (guest->Stage() == AngryGuestStage::Completed) add(-guest->PointsAmount());
        guest->ResetChallenge();
    };
    // AcceptChallenge only works on an announced order, which the reset provides.
    const auto accept = [reset, guest] {
        reset();
        guest->AcceptChallenge();
    };
    // Adds just the missing tokens, for example 3 when 5 of 8 are there. CompleteChallenge then
    // finds a completed order, even if it had expired or was never accepted.
    const auto complete = [add, guest] {
        if (guest->Stage() != AngryGuestStage::Completed) add(guest->TargetPoints() - guest->PointsAmount());
        guest->CompleteChallenge().Forget();
    };
    return {CheatAmount(
                "ADD TOKENS", [guest] { return guest->PointsAmount(); }, {1}, add),
            CheatNumber("WIN COUNT", wins, {1}, setWins),
            button("Complete", [guest] { guest->Complete().Forget(); }),
            button("Accept Stage", accept),
            button("Complete Stage", complete),
            button("Reset Stage", reset),
            button("Time To End", [guest] { guest->PassTime(guest->Countdown() - 30); }),
            button("Time To Stage End", [guest] { guest->PassTime(guest->StageCountdown() - 30); })};
}

std::vector<CheatList> AngryGuestCheats::Cheats() {
    CheatItems all;
    for (const auto& guest : _manager->AngryGuests()) all.push_back(CheatColumn(guest->Config().ID, CheatsOf(guest)));
    return {{"AG", std::move(all), 51}};
}

}  // namespace Game
