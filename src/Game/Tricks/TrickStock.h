#pragma once

#include "Core/Player/Items/ItemManager.h"
#include "Core/Sound/IAudioManager.h"
#include "Game/Play/Tricks.h"

namespace Game {

/// The item of a trick, its price for players who have none, and the level that unlocks it.
struct TrickConfig {
    DESCRIBED_STRUCT(TrickConfig)
    TrickType Type = TrickType::Undo;
    ItemReference Item;
    Pack Price;
    int UnlockLevel = 1;
    AudioReference UseSound;
};

class TricksConfig final : public DataAsset {
    DESCRIBED(TricksConfig)
public:
    const TrickConfig& Get(TrickType type) const;
    const TrickConfig& Get(const ItemReference& item) const;
    const TrickConfig* TryGet(const ItemReference& item) const;

private:
    std::vector<TrickConfig> _tricks;
};

/// The tricks that the player owns, and the purchase of new ones.
class ITrickStock {
public:
    virtual ~ITrickStock() = default;
    virtual int Count(TrickType trick) const = 0;
    virtual bool CanPay(TrickType trick) const = 0;
    virtual void Add(TrickType trick, int amount, std::string source) = 0;  ///< removes some if the amount is negative
    virtual void Pay(TrickType trick, std::string source) = 0;
    virtual void ShowBank(std::string source) = 0;
    virtual void PlayUseSound(TrickType trick) = 0;
};

}  // namespace Game
