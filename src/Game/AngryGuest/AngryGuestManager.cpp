#include "Game/AngryGuest/AngryGuestManager.h"

#include <algorithm>

#include "Game/AngryGuest/AngryGuestWindows.h"

namespace Game {

DESCRIBE(AngryGuestManager) {
    is.A<ILevelFollower>();
    is.A<IWidgetSource>();
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&AngryGuestManager::_config, &AngryGuestManager::_container, &AngryGuestManager::_items>();
    is.On<&AngryGuestManager::InitializeAngryGuest>(ProfileEventSignal::LOADED);
}

void AngryGuestManager::InitializeAngryGuest() {
    for (const auto& config : _config->AngryGuests)
        _guests.push_back(_container->Make<AngryGuestModel>(std::shared_ptr<const AngryGuestConfig>(config)));
}

std::vector<std::shared_ptr<AngryGuestModel>> AngryGuestManager::ActiveAngryGuests() const {
    std::vector<std::shared_ptr<AngryGuestModel>> active;
    std::ranges::copy_if(_guests, std::back_inserter(active), &AngryGuestModel::IsActive);
    return active;
}

/// Returns a token for each guest whose order is still running.
Packs AngryGuestManager::GetRewardForLevel(int) const {
    Packs tokens;
    for (const auto& guest : ActiveAngryGuests()) {
        if (guest->Stage() == AngryGuestStage::Accepted) tokens.push_back(ConsumablePack(guest->Config().TokenItem, 1));
    }
    return tokens;
}

AngryGuestManager::Widgets AngryGuestManager::GetWidgets() const {
    Widgets widgets;
    for (const auto& guest : ActiveAngryGuests()) {
        if (!guest->Config().Widget.empty()) widgets.push_back(std::make_shared<AngryGuestWidgetModel>(guest));
    }
    return widgets;
}

// ---- For testers ---------------------------------------------------------------------------------------------------

CheatItems AngryGuestManager::CheatsOf(const std::shared_ptr<AngryGuestModel>& guest) const {
    const auto button = [](const char* label, std::function<void()> act) {
        return CheatButton(label, std::move(act), CheatAction::Hide);
    };
    if (!guest->IsActive()) return {button("Start", [guest] { guest->Record().Clear(), guest->Start(); })};
    const auto add = [this, guest](int tokens) {
        _items->Apply({{ConsumablePack(guest->Config().TokenItem, tokens)}, TransactionSource::ADMIN});
        return guest->PointsAmount();
    };
    const auto setWins = [guest](int stages) {
        guest->Record().SetCompletedStages(std::max(stages, 0));
        return guest->Record().CompletedStages();
    };
    const auto reset = [add, guest] {
        if (guest->Stage() == AngryGuestStage::Completed) add(-guest->PointsAmount());
        guest->ResetChallenge();
    };
    const auto accept = [reset, guest] {
        reset();
        guest->AcceptChallenge();
    };
    const auto complete = [add, guest] {
        if (guest->Stage() != AngryGuestStage::Completed) add(guest->TargetPoints() - guest->PointsAmount());
        guest->CompleteChallenge().Forget();
    };
    return {CheatAmount("ADD TOKENS", guest->PointsAmount(), {1}, add),
            CheatNumber("WIN COUNT", guest->Record().CompletedStages(), {1}, setWins),
            button("Complete", [guest] { guest->Complete().Forget(); }),
            button("Accept Stage", accept),
            button("Complete Stage", complete),
            button("Reset Stage", reset),
            button("Time To End", [guest] { guest->PassTime(guest->Countdown() - 30); }),
            button("Time To Stage End", [guest] { guest->PassTime(guest->StageCountdown() - 30); })};
}

std::vector<CheatList> AngryGuestManager::Cheats() {
    CheatItems all;
    for (const auto& guest : _guests) all.push_back(CheatColumn(guest->Config().ID, CheatsOf(guest)));
    return {{"AG", std::move(all), 51}};
}

}  // namespace Game
