#pragma once

#include "Game/Offers/OfferConfig.h"

namespace Game {

/// An offer that each won level adds coins to. Once the piggy bank is full, the player can buy it to get them.
class PiggyBankOfferConfig final : public OfferConfig {
    DESCRIBED(PiggyBankOfferConfig)
public:
    int MaxPiggyBankAmount = 1000;
    int WinIncrementAmount = 50;
    std::shared_ptr<OfferModel> MakeModel(Container& container, std::shared_ptr<OfferRecord> record,
                                          std::shared_ptr<const OfferParams> params) const override;
};

class PiggyBankOfferData final : public OfferData {
    DESCRIBED(PiggyBankOfferData)
public:
    int CollectedCoins() const { return _collectedCoins; }
    void SetCollectedCoins(int coins) { Set(_collectedCoins, coins); }
    bool IsSeenFull() const { return _isSeenFull; }
    void SetSeenFull() { Set(_isSeenFull, true); }

private:
    int _collectedCoins = 0;
    bool _isSeenFull = false;
};

}  // namespace Game
