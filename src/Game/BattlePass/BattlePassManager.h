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

/// Creates all battle passes, and connects them with levels, home, the bank and cheats.
class BattlePassManager final : public Object,
                                public ILevelFollower,
                                public IWidgetSource,
                                public IBankProcessor,
                                public ICheatProvider {
    DESCRIBED(BattlePassManager)
public:
    const std::vector<std::shared_ptr<BattlePassModel>>& BattlePasses() const { return _passes; }
    std::vector<std::shared_ptr<BattlePassModel>> ActiveBattlePasses() const;

    Packs GetRewardForLevel(int level) const override;
    Widgets GetWidgets() const override;
    std::vector<std::shared_ptr<BankItemModel>> Generate(const std::vector<std::shared_ptr<BankItem>>& items) override;
    std::vector<CheatList> Cheats() override;

private:
    void InitializeBattlePass();
    void AnswerConditions(RequirementChecker* checker);
    const BattlePassModel* FindActive(const std::string& id) const;
    Task<BankResult> Sell(std::shared_ptr<BattlePassModel> pass) const;
    CheatItems CheatsOf(const std::shared_ptr<BattlePassModel>& pass) const;

    std::vector<std::shared_ptr<BattlePassModel>> _passes;
    BattlePassesConfig* _config = nullptr;
    Container* _container = nullptr;
    ProfileManager* _profile = nullptr;
    ItemManager* _items = nullptr;
    PurchaseManager* _purchases = nullptr;
    BankManager* _bank = nullptr;
    IHomeScreen* _home = nullptr;
};

}  // namespace Game
