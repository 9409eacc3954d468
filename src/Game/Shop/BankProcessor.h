#pragma once

#include "Core/Player/Rewards/RewardManager.h"
#include "Core/Screens/Rewards/RewardScreen.h"
#include "Core/Screens/Windows/Alert.h"
#include "Game/Shop/BankManager.h"

namespace Game {

/// What all have in common: the reward is stored in the moment in which it is paid for, and then shown.
class BankProcessor : public Object, public IBankProcessor {
    DESCRIBED(BankProcessor)
protected:
    Task<> Present(RewardModel reward, RewardTexts texts = PurchaseTexts()) const {
        const auto present = [this, texts](RewardModel model) { return _presenter->Present(std::move(model), texts); };
        return _rewards->Collect(std::move(reward), present);
    }
    void Refuse(const char* text) const { _alerts->ShowAlert(std::make_shared<AlertModel>(text)).Forget(); }

    RewardManager* _rewards = nullptr;

private:
    RewardPresenter* _presenter = nullptr;
    AlertManager* _alerts = nullptr;
};

}  // namespace Game
