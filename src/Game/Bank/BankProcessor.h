#pragma once

#include "Core/Player/Rewards/RewardManager.h"
#include "Core/Screens/Rewards/RewardScreen.h"
#include "Core/Screens/Windows/Alert.h"
#include "Game/Bank/BankManager.h"

namespace Game {

/// The base class of processors. They store the reward at the moment of payment. `Present` then shows the reward and
/// grants it.
class BankProcessor : public Object, public IBankProcessor {
    DESCRIBED(BankProcessor)
protected:
    Task<> Present(RewardModel reward, RewardTexts texts = PurchaseTexts()) const {
        const auto present = [this, texts](RewardModel model) { return _presenter->Present(std::move(model), texts); };
        return _rewards->Collect(std::move(reward), present);
    }
    void ShowAlert(const char* text) const { _alerts->ShowAlert(std::make_shared<AlertModel>(text)).Forget(); }

    RewardManager* _rewards = nullptr;

private:
    RewardPresenter* _presenter = nullptr;
    AlertManager* _alerts = nullptr;
};

}  // namespace Game
