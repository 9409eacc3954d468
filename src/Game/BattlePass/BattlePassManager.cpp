/*
 * Builds a model for each configured battle pass once the profile has loaded, and lets levels,
 * home, requirement checks and the bank work with these models. The list of passes is filled once
 * by that event, and later queries filter it by whether a pass is active at that moment. Selling
 * from the bank goes through the model's own purchase, so the manager keeps no state about
 * tickets.
 */
#include "Game/BattlePass/BattlePassManager.h"

#include <algorithm>

#include "Game/BattlePass/BattlePassWidget.h"

namespace Game {

DESCRIBE(BattlePassRequirement) {
    is.A<Requirement<bool>>();
    is.Marked(Polymorph{});
    is.Stored<&BattlePassRequirement::BattlepassID>("BattlepassID");
}
DESCRIBE(BattlePassPurchasedRequirement) {
    is.A<BattlePassRequirement>();
    is.Marked(Polymorph{});
}
DESCRIBE(BattlePassManager) {
    is.A<ILevelFollower>();
    is.A<IWidgetSource>();
    is.A<IBankProcessor>();
    is.Marked(Service{});
    is.Injected<&BattlePassManager::_config, &BattlePassManager::_container, &BattlePassManager::_purchases,
                &BattlePassManager::_bank, &BattlePassManager::_home>();
    is.InjectedBy<&BattlePassManager::AnswerConditions>();
    is.On<&BattlePassManager::InitializeBattlePass>(ProfileEventSignal::LOADED);
}

void BattlePassManager::InitializeBattlePass() {
    // The pointer is converted to one to a const config, since this is the type that
    // BattlePassModel declares in MadeFrom.
    for (const auto& config : _config->BattlePasses)
        _passes.push_back(_container->Make<BattlePassModel>(std::shared_ptr<const BattlePassConfig>(config)));
}

std::vector<std::shared_ptr<BattlePassModel>> BattlePassManager::ActiveBattlePasses() const {
    std::vector<std::shared_ptr<BattlePassModel>> active;
    std::ranges::copy_if(_passes, std::back_inserter(active), &BattlePassModel::IsActive);
    return active;
}

// ---- Levels, home and requirements ----------------------------------------------------------------------------------

Packs BattlePassManager::GetRewardForLevel(int) const {
    Packs tokens;
    for (const auto& pass : ActiveBattlePasses()) {
        // A completed road needs no more tokens. With two active passes of which one is completed,
        // a won level gives a single token pack.
        if (!pass->Completed()) tokens.push_back(ConsumablePack(pass->Config().TokenItem, 1));
    }
    return tokens;
}

BattlePassManager::Widgets BattlePassManager::GetWidgets() const {
    Widgets widgets;
    for (const auto& pass : ActiveBattlePasses()) {
        if (!pass->Config().Widget.empty()) widgets.push_back(std::make_shared<BattlePassWidgetModel>(pass));
    }
    return widgets;
}

const BattlePassModel* BattlePassManager::FindActive(const std::string& id) const {
    // An unknown ID and an inactive pass both give nullptr, so requirements on them are answered
    // with false. The model stays owned by _passes.
    const auto pass = std::ranges::find(_passes, id, &BattlePassModel::ID);
    return pass != _passes.end() && (*pass)->IsActive() ? pass->get() : nullptr;
}

void BattlePassManager::AnswerConditions(RequirementChecker* checker) {
    checker->Answer<BattlePassRequirement>(
        [this](const auto& condition) { return FindActive(condition.BattlepassID) != nullptr; });
    checker->Answer<BattlePassPurchasedRequirement>([this](const auto& condition) {
        const BattlePassModel* pass = FindActive(condition.BattlepassID);
        return pass && pass->IsPaid();
    });
}

// ---- The item in the bank -------------------------------------------------------------------------------------------

std::vector<std::shared_ptr<BankItemModel>> BattlePassManager::Generate(const std::vector<std::shared_ptr<BankItem>>&) {
    std::vector<std::shared_ptr<BankItemModel>> models;
    for (const auto& pass : ActiveBattlePasses()) {
        // The ticket is not offered to players who have it, after the countdown has run out, or
        // without a configured bank item.
        if (pass->IsPaid() || pass->Countdown() == 0 || !pass->Config().BankItem) continue;
        const auto model = std::make_shared<BankItemModel>();
        model->Item = pass->Config().BankItem;
        model->Reward = pass->Config().Product.Reward;
        // The lambdas hold their own copy of the shared pointer, because the list that the loop
        // runs over is gone when the bank calls them. The price is looked up on each call.
        model->Price = [this, pass] { return _purchases->GetPrice(pass->Config().Product); };
        model->Process = [this, pass](std::string, std::string) { return Sell(pass); };
        models.push_back(model);
    }
    return models;
}

/// Sells the golden ticket. At home, the window of the pass opens afterwards, because its paid treats can be collected
/// now.
Task<BankResult> BattlePassManager::Sell(std::shared_ptr<BattlePassModel> pass) const {
    // The time can run out between Generate and the sale. Purchase then returns false, and the
    // result is Failure.
    if (pass->Countdown() == 0) _bank->Leave();  // the end of the pass is shown at home
    // This is also true without a new payment, if the player has the ticket already or only had to
    // collect a stored one.
    if (!co_await pass->Purchase("bank")) co_return BankResult::Failure;
    // Checked after the wait, since the purchase can take long. If the pass has ended meanwhile,
    // the bank is left but ShowBattlePassScreen opens nothing.
    if (_home->IsCurrent()) {
        _bank->Leave();
        pass->ShowBattlePassScreen("bank");
    }
    co_return BankResult::Success;
}

}  // namespace Game
