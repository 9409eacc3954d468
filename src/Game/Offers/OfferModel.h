#pragma once

#include "Core/Basics/Analytics/ZUV.h"
#include "Core/Screens/Rewards/RewardScreen.h"
#include "Core/Screens/Windows/Alert.h"
#include "Game/Adverts/AdvertManager.h"
#include "Game/Offers/OfferConfig.h"
#include "Game/Store/PurchaseManager.h"

namespace Game {

class OfferWidgetModel;
class OfferWindowModel;

/// How one wish to buy something of an offer has ended. What was bought is shown at once.
struct OfferPurchase {
    enum Result { Success, Failure, Cancel };
    std::shared_ptr<const OfferProduct> Product;
    std::string Payload;  ///< names the reward that is stored for it
    std::string Source;
    Game::OfferPurchase::Result Result = Failure;
    Task<> Taken = Done();  ///< the player has taken what he bought
};

/// One offer while it runs: it is produced, shown, bought from, and fulfilled. Its record outlasts restarts.
///
/// What is bought is stored as a reward at once, and shown whatever becomes of the view that has sold it. What is paid
/// when nobody waits any more comes as soon as it is its turn.
///
/// A configuration that comes from afar meanwhile is for the next one.
class OfferModel : public Object, public IInventoryHandler, public IEventListener {
    DESCRIBED(OfferModel)
public:
    OfferModel(const OfferConfig* config, std::shared_ptr<OfferRecord> record,
               std::shared_ptr<const OfferParams> params)
        : _config(config), _record(std::move(record)), _params(std::move(params)) {}

    const OfferConfig& Config() const { return *_config; }
    const SimpleOfferVisual& Visual() const { return *_visual; }
    OfferRecord& Record() const { return *_record; }
    const OfferParams* Params() const { return _params.get(); }  ///< null for most
    std::string Type() const;
    std::string ID() const override { return Type() + "_" + std::to_string(_record->Number()); }
    int Priority() const override { return 0; }

    const OfferSegment* Segment() const;  ///< what this player is offered
    std::string SegmentID() const;
    std::vector<std::shared_ptr<OfferProduct>> AvailableProducts() const;  ///< that can still be bought

    int64_t Countdown() const;  ///< seconds left; -1 for one that lasts
    bool IsExpired() const;
    bool IsPurchased() const;

    /// False when there is nothing in it for this player.
    bool Initialize(const std::string& source);
    Task<OfferPurchase> Purchase(std::shared_ptr<const OfferProduct> product, std::string source);

    /// The first end counts.
    void Fulfill(OfferStatus status, const std::string& source);
    void Destroy() { _completion.TryCancel(); }  ///< it stops here, and may go on another time
    Task<> Completion() const { return _completion.GetTask(); }
    void Dispose();  ///< nothing of it is seen any more

    std::shared_ptr<OfferWidgetModel> GetWidget();
    bool CanDisplay() const;
    std::shared_ptr<OfferWindowModel> Display(const std::string& source);  ///< null when it has no window

    /// The player sees what it offers. One without a window sells from its widget, as long as it runs.
    bool IsDisplayed() const { return _window || (_visual->Window.empty() && !Completion().HasEnded()); }
    void TrackDisplay(const std::string& source) const { Track("offer_display", {{"source", source}}); }

    bool Handle(const Game::Purchase& purchase) override;
    bool IsListenerActive() const override { return _record->Status() != OfferStatus::Unknown; }
    bool IsListenerKilled() const override { return Completion().HasEnded(); }
    virtual CheatItems Cheats();

protected:
    using Parameters = OrderedDictionary<std::string, JsonTree>;
    /// An event about this offer, with what all of them say and this.
    virtual void Track(const std::string& event, const Parameters& parameters) const;
    virtual Task<> DisplayPurchase(OfferPurchase purchase) const;  ///< it is the player's already

private:
    Task<OfferPurchase> BuyForMoney(std::shared_ptr<const OfferProduct> product, std::string source);
    OfferPurchase BuyForItems(const std::shared_ptr<const OfferProduct>& product, const std::string& source);
    Task<OfferPurchase> WatchFor(std::shared_ptr<const OfferProduct> product, std::string source);
    void OnPurchaseSuccess(const OfferPurchase& purchase);
    void OnPurchaseFailure(const OfferPurchase& purchase);
    Task<> Observe(std::shared_ptr<OfferWindowModel> window, std::string source);
    void MakePlacements();
    std::shared_ptr<AdvertPlacement> PlacementOf(const OfferProduct& product) const;
    bool IsVisible() const { return _checker->Check(_visual->Requirements); }
    std::optional<int64_t> End() const { return _timing->EndOf(_record->ProduceTimestamp(), _madeAt); }

    const OfferConfig* _config;
    const std::shared_ptr<const OfferTiming> _timing = _config->Timing();
    const std::shared_ptr<const SegmentationOfferBalance> _balance = _config->Balance();
    const std::shared_ptr<const SimpleOfferVisual> _visual = _config->Visual();
    std::shared_ptr<OfferRecord> _record;
    const std::shared_ptr<const OfferParams> _params;
    const int64_t _madeAt = TimeMachine::NowUnixSeconds();
    std::vector<std::shared_ptr<AdvertPlacement>> _placements;  // of the products that adverts pay for
    TaskSource<> _completion;
    std::shared_ptr<OfferWindowModel> _window;  // while it is on show

    RequirementChecker* _checker = nullptr;
    PurchaseManager* _purchases = nullptr;
    RewardManager* _rewards = nullptr;
    RewardPresenter* _presenter = nullptr;
    ItemManager* _items = nullptr;
    WindowManager* _windows = nullptr;
    AlertManager* _alerts = nullptr;
    AdvertManager* _adverts = nullptr;
    ZUV* _statistics = nullptr;
};

}  // namespace Game
