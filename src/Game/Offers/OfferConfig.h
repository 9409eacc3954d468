#pragma once

#include "Core/Flow/Triggers/Trigger.h"
#include "Core/Screens/UIModules/UIModule.h"
#include "Game/Adverts/AdvertConfig.h"
#include "Game/Offers/OfferRecord.h"
#include "Game/Store/Product.h"

namespace Game {

class OfferController;
class OfferModel;

/// Additional parameters with which an offer is created. Derive from it to add members.
class OfferParams {
public:
    virtual ~OfferParams() = default;
};

/// Implemented by the parameters of offers that belong to a campaign, for analytics.
class ILiveopsOfferParams {
public:
    virtual ~ILiveopsOfferParams() = default;
    virtual std::string Campaign() const = 0;
};

// ---- Products ------------------------------------------------------------------------------------------------------

/// An advert placement that exists as long as its offer.
class OfferPlacementConfig final : public AdvertPlacementConfig {
    DESCRIBED(OfferPlacementConfig)
public:
    Core::Reward Reward;
};

class OfferProduct : public Object {
    DESCRIBED(OfferProduct)
public:
    std::string ID;
    int Limit = 1;  ///< number of times that it can be bought; 0 is no limit
    virtual const Core::Reward& Reward() const = 0;

    // The price. Only the function for its kind returns a value; the others return null.
    virtual const Game::Product* ForMoney() const { return nullptr; }
    virtual const Packs* ForItems() const { return nullptr; }
    virtual const OfferPlacementConfig* ForAdvert() const { return nullptr; }
};

/// A product for real money.
class OfferProductIAP final : public OfferProduct {
    DESCRIBED(OfferProductIAP)
public:
    Game::Product Product;
    const Core::Reward& Reward() const override { return Product.Reward; }
    const Game::Product* ForMoney() const override { return &Product; }
};

/// A product for the player's own items, or a free one if `Price` is empty.
class OfferProductPack : public OfferProduct {
    DESCRIBED(OfferProductPack)
public:
    Packs Price;
    const Core::Reward& Reward() const override { return _reward; }
    const Packs* ForItems() const override { return &Price; }

private:
    Core::Reward _reward;
};

/// A product for watching an advert.
class OfferProductAdvert final : public OfferProduct {
    DESCRIBED(OfferProductAdvert)
public:
    const Core::Reward& Reward() const override { return _placement->Reward; }
    const OfferPlacementConfig* ForAdvert() const override { return _placement.get(); }

private:
    std::shared_ptr<OfferPlacementConfig> _placement = std::make_shared<OfferPlacementConfig>();
};

/// A gift in a series of products that are bought.
class OfferProductBonus final : public OfferProductPack {
    DESCRIBED(OfferProductBonus)
};

// ---- Segments ------------------------------------------------------------------------------------------------------

/// The products for one group of players.
class OfferSegment : public Object {
    DESCRIBED(OfferSegment)
public:
    std::string ID;    ///< for analytics; if empty, it is derived from the requirements
    std::string GUID;  ///< identifies it in saved profiles
    int Limit = -1;    ///< number of purchases that ends the offer; if less than 1, all products must be bought
    Core::Requirements Requirements;
    virtual std::vector<std::shared_ptr<OfferProduct>> Products() const = 0;
};
class SingleProductOfferSegment final : public OfferSegment {
    DESCRIBED(SingleProductOfferSegment)
public:
    std::vector<std::shared_ptr<OfferProduct>> Products() const override {
        if (!_product) return {};
        return {_product};
    }

private:
    std::shared_ptr<OfferProduct> _product;
};
class PluralProductOfferSegment final : public OfferSegment {
    DESCRIBED(PluralProductOfferSegment)
public:
    std::vector<std::shared_ptr<OfferProduct>> Products() const override { return _products; }

private:
    std::vector<std::shared_ptr<OfferProduct>> _products;
};

// ---- The parts of a configuration, each of which a remote configuration can replace --------------------------------

/// Determines when an offer ends.
class OfferTiming : public RemoteConfig<OfferTiming> {
    DESCRIBED(OfferTiming)
public:
    /// Returns the end, or nothing if the offer has none. `produced` is when the offer began, `resumedAt` when this run
    /// of the game created or resumed it. All times are in Unix seconds.
    virtual std::optional<int64_t> EndOf(int64_t produced, int64_t resumedAt) const = 0;
};
class DurationOfferTiming final : public OfferTiming {
    DESCRIBED(DurationOfferTiming)
public:
    int64_t Duration = 0;  ///< seconds
    std::optional<int64_t> EndOf(int64_t produced, int64_t resumedAt) const override;
};
/// Ends the offer at a time of day on the player's clock. If the game is closed at that time, the offer lasts until the
/// next time after it has been resumed.
class TimeOfDayOfferTiming final : public OfferTiming {
    DESCRIBED(TimeOfDayOfferTiming)
public:
    int Hour = 0;
    int Minute = 0;
    std::optional<int64_t> EndOf(int64_t produced, int64_t resumedAt) const override;
};

/// Determines when an offer is produced and displayed.
class OfferSettings : public RemoteConfig<OfferSettings> {
    DESCRIBED(OfferSettings)
public:
    int Priority = 0;  ///< `OfferManager::TryProduce` begins with the lowest one
    virtual std::shared_ptr<OfferController> MakeController(Container& container, const OfferConfig& config,
                                                            std::shared_ptr<const OfferParams> params) const = 0;
};

/// Determines what a player is offered: the first segment whose conditions are met.
class SegmentationOfferBalance : public RemoteConfig<SegmentationOfferBalance> {
    DESCRIBED(SegmentationOfferBalance)
public:
    std::vector<std::shared_ptr<OfferSegment>> Segmentation;
    std::string NameOf(const OfferSegment& segment) const;
};

/// Determines how an offer is displayed.
class SimpleOfferVisual : public RemoteConfig<SimpleOfferVisual> {
    DESCRIBED(SimpleOfferVisual)
public:
    int Priority = 0;                 ///< widgets with a higher priority are placed first
    std::string Widget;               ///< template; may be empty
    std::string Window;               ///< template; may be empty
    std::string RootID;               ///< slot of the widget; "offers" if empty
    bool ShowInCore = false;          ///< whether the widget is shown in levels, and not at home
    Core::Requirements Requirements;  ///< unless they hold, neither widget nor window appears
};

/// An offer that the game can produce any number of times. Derive from it for an offer with rules of its own.
class OfferConfig : public AddressableConfigAsset<OfferReference> {
    DESCRIBED(OfferConfig)
public:
    OfferRetention Retention = OfferRetention::KeepD30;
    std::shared_ptr<const OfferTiming> Timing() const { return _timing->Get(); }
    std::shared_ptr<const OfferSettings> Settings() const { return _settings->Get(); }
    std::shared_ptr<const SegmentationOfferBalance> Balance() const { return _balance->Get(); }
    std::shared_ptr<const SimpleOfferVisual> Visual() const { return _visual->Get(); }

    /// The name without its folder: "special" for "offers/special".
    std::string Name() const { return Reference().AssetName(); }

    /// Applies the remote values from the repository. Returns true if anything has changed.
    bool Update(IRemoteConfigRepository* repository) const;

    virtual std::shared_ptr<OfferModel> MakeModel(Container& container, std::shared_ptr<OfferRecord> record,
                                                  std::shared_ptr<const OfferParams> params) const;
    void OnLoaded() override;

private:
    std::shared_ptr<OfferTiming> _timing;
    std::shared_ptr<OfferSettings> _settings;
    std::shared_ptr<SegmentationOfferBalance> _balance;
    std::shared_ptr<SimpleOfferVisual> _visual;
};

/// All offers. If several could begin at the same time, but their conditions require a pause between them, the first
/// one in the list begins if the queue is running an action, as after a won level, and the last one otherwise.
class OfferCatalog final : public DataAsset {
    DESCRIBED(OfferCatalog)
public:
    std::vector<std::shared_ptr<const OfferConfig>> Offers;
};

}  // namespace Game
