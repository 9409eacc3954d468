#pragma once

#include "Core/Screens/HUD/HUD.h"
#include "Game/Bank/BankManager.h"
#include "Game/BattlePass/BattlePassModel.h"
#include "Game/Levels/LevelFeatures.h"

namespace Game {

/// Whether a pass is active, and for the derived requirement, whether the player also has its golden ticket.
class BattlePassRequirement : public Requirement<bool> {
    DESCRIBED(BattlePassRequirement)
public:
    std::string BattlepassID;
};
class BattlePassPurchasedRequirement final : public BattlePassRequirement {
    DESCRIBED(BattlePassPurchasedRequirement)
};

/// Creates all battle passes, and connects them with levels, home and the bank.
class BattlePassManager final : public Object, public ILevelFollower, public IWidgetSource, public IBankProcessor {
    DESCRIBED(BattlePassManager)
public:
    const std::vector<std::shared_ptr<BattlePassModel>>& BattlePasses() const { return _passes; }
    std::vector<std::shared_ptr<BattlePassModel>> ActiveBattlePasses() const;

    Packs GetRewardForLevel(int level) const override;
    Widgets GetWidgets() const override;
    std::vector<std::shared_ptr<BankItemModel>> Generate(const std::vector<std::shared_ptr<BankItem>>& items) override;

private:
    void InitializeBattlePass();
    void AnswerConditions(RequirementChecker* checker);
    const BattlePassModel* FindActive(const std::string& id) const;
    Task<BankResult> Sell(std::shared_ptr<BattlePassModel> pass) const;

    std::vector<std::shared_ptr<BattlePassModel>> _passes;
    BattlePassesConfig* _config = nullptr;
    Container* _container = nullptr;
    PurchaseManager* _purchases = nullptr;
    BankManager* _bank = nullptr;
    IHomeScreen* _home = nullptr;
};

}  // namespace Game
