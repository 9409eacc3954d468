#pragma once

#include "Core/Flow/Triggers/Trigger.h"
#include "Core/Screens/UIModules/UIModule.h"
#include "Game/Adverts/AdvertConfig.h"
#include "Game/Offers/OfferRecord.h"
#include "Game/Store/Product.h"

namespace Game {

class OfferController;
class OfferModel;

/// What an offer is made with beside its configuration. Derive from it for more.
class OfferParams {
public:
    virtual ~OfferParams() = default;
};

/// On those of an offer that belongs to a campaign: for statistics.
class ILiveopsOfferParams {
public:
    virtual ~ILiveopsOfferParams() = default;
    virtual std::string Campaign() const = 0;
};

// ---- What is sold --------------------------------------------------------------------------------------------------

/// A place for adverts that lasts as long as an offer.
class OfferPlacementConfig final : public AdvertPlacementConfig {
    DESCRIBED(OfferPlacementConfig)
public:
    Core::Reward Reward;
};

class OfferProduct : public Object {
    DESCRIBED(OfferProduct)
public:
    std::string ID;
    int Limit = 1;  ///< so often it can be bought; 0 for again and again
    virtual const Core::Reward& Reward() const = 0;

    // What it is sold for; the others are null.
    virtual const Game::Product* ForMoney() const { return nullptr; }
    virtual const Packs* ForItems() const { return nullptr; }
    virtual const OfferPlacementConfig* ForAdvert() const { return nullptr; }
};

/// For real money.
class OfferProductIAP final : public OfferProduct {
    DESCRIBED(OfferProductIAP)
public:
    Game::Product Product;
    const Core::Reward& Reward() const override { return Product.Reward; }
    const Game::Product* ForMoney() const override { return &Product; }
};

/// For the player's own items, or for nothing.
class OfferProductPack : public OfferProduct {
    DESCRIBED(OfferProductPack)
public:
    Packs Price;
    const Core::Reward& Reward() const override { return _reward; }
    const Packs* ForItems() const override { return &Price; }

private:
    Core::Reward _reward;
};

/// For watching an advert.
class OfferProductAdvert final : public OfferProduct {
    DESCRIBED(OfferProductAdvert)
public:
    const Core::Reward& Reward() const override { return _placement->Reward; }
    const OfferPlacementConfig* ForAdvert() const override { return _placement.get(); }

private:
    std::shared_ptr<OfferPlacementConfig> _placement = std::make_shared<OfferPlacementConfig>();
};

/// A present in a row of things that are bought.
class OfferProductBonus final : public OfferProductPack {
    DESCRIBED(OfferProductBonus)
};

// ---- To whom -------------------------------------------------------------------------------------------------------

/// What one kind of player is offered.
class OfferSegment : public Object {
    DESCRIBED(OfferSegment)
public:
    std::string ID;    ///< for statistics; one without gets it from its conditions
    std::string GUID;  ///< how saves know it
    int Limit = -1;    ///< so many purchases end the offer; less than 1 for as many as there are products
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

// ---- The four parts of a configuration, each of which can be replaced from afar ------------------------------------

/// When it ends.
class OfferTiming : public RemoteConfig<OfferTiming> {
    DESCRIBED(OfferTiming)
public:
    /// In Unix seconds, for an offer that was produced and then went on with a start of the game; nothing for one that
    /// lasts.
    virtual std::optional<int64_t> EndOf(int64_t produced, int64_t wentOn) const = 0;
};
class DurationOfferTiming final : public OfferTiming {
    DESCRIBED(DurationOfferTiming)
public:
    int64_t Duration = 0;  ///< seconds
    std::optional<int64_t> EndOf(int64_t produced, int64_t wentOn) const override;
};
/// The next time that the player's clock shows this. Who was away then has it once more.
class TimeOfDayOfferTiming final : public OfferTiming {
    DESCRIBED(TimeOfDayOfferTiming)
public:
    int Hour = 0;
    int Minute = 0;
    std::optional<int64_t> EndOf(int64_t produced, int64_t wentOn) const override;
};

/// When it comes, and when it is shown.
class OfferSettings : public RemoteConfig<OfferSettings> {
    DESCRIBED(OfferSettings)
public:
    int Priority = 0;  ///< who asks for any offer gets that of the lowest
    virtual std::shared_ptr<OfferController> MakeController(Container& container, const OfferConfig& config,
                                                            std::shared_ptr<const OfferParams> params) const = 0;
};

/// What is sold to whom: the first segment whose conditions hold.
class SegmentationOfferBalance : public RemoteConfig<SegmentationOfferBalance> {
    DESCRIBED(SegmentationOfferBalance)
public:
    std::vector<std::shared_ptr<OfferSegment>> Segmentation;
    std::string NameOf(const OfferSegment& segment) const;
};

/// How it looks.
class SimpleOfferVisual : public RemoteConfig<SimpleOfferVisual> {
    DESCRIBED(SimpleOfferVisual)
public:
    int Priority = 0;  ///< higher ones come first among the widgets
    std::string Widget;
    std::string Window;               ///< templates; an offer may have neither
    std::string RootID;               ///< the widget's slot; "offers" for none
    bool ShowInCore = false;          ///< the widget belongs to levels, and not to home
    Core::Requirements Requirements;  ///< to be seen at all
};

/// One offer that the game can make again and again. Derive from it for one with rules of its own.
class OfferConfig : public AddressableConfigAsset<OfferReference> {
    DESCRIBED(OfferConfig)
public:
    OfferRetention Retention = OfferRetention::KeepD30;
    std::shared_ptr<const OfferTiming> Timing() const { return _timing->Get(); }
    std::shared_ptr<const OfferSettings> Settings() const { return _settings->Get(); }
    std::shared_ptr<const SegmentationOfferBalance> Balance() const { return _balance->Get(); }
    std::shared_ptr<const SimpleOfferVisual> Visual() const { return _visual->Get(); }

    /// "special" for "offers/special"
    std::string Name() const { return Reference().AssetName(); }

    /// Takes the values that the repository has for it; true when something changed.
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

/// Of offers that leave each other time, and could begin together, the last one here comes first: so does the newest
/// of equal actions in the queue.
class OfferCatalog final : public DataAsset {
    DESCRIBED(OfferCatalog)
public:
    std::vector<std::shared_ptr<const OfferConfig>> Offers;
};

}  // namespace Game
