#pragma once

#include "Core/Basics/ZUV.h"
#include "Core/Screens/Rewards/RewardScreen.h"
#include "Core/Screens/Windows/Alert.h"
#include "Game/Adverts/AdvertManager.h"
#include "Game/Offers/OfferConfig.h"
#include "Game/Store/PurchaseManager.h"

namespace Game {

class OfferWidgetModel;
class OfferWindowModel;

/// The result of an attempt to buy a product of an offer. What was bought is shown to the player at once.
struct OfferPurchase {
    enum Result { Success, Failure, Cancel };
    std::shared_ptr<const OfferProduct> Product;
    std::string Payload;  ///< identifies the reward that is stored for it
    std::string Source;
    Game::OfferPurchase::Result Result = Failure;
    Task<> Collected = Done();  ///< completes when the player has collected the reward
};

/// A running offer. It is produced, displayed, bought from and fulfilled. Its record is kept across restarts of the
/// game.
///
/// What the player buys is stored as a reward at once, and shown even if the view that sold it has been closed. If the
/// payment arrives after the request has ended, `RewardManager::EnqueueStored` shows the reward.
///
/// If the remote configuration changes meanwhile, the changes apply to the next offer.
class OfferModel : public Object, public IInventoryHandler, public IEventListener {
    DESCRIBED(OfferModel)
public:
    OfferModel(const OfferConfig* config, std::shared_ptr<OfferRecord> record,
               std::shared_ptr<const OfferParams> params)
        : _config(config), _record(std::move(record)), _params(std::move(params)) {}

    const OfferConfig& Config() const { return *_config; }
    const SimpleOfferVisual& Visual() const { return *_visual; }
    OfferRecord& Record() const { return *_record; }
    const OfferParams* Params() const { return _params.get(); }  ///< null for most offers
    std::string Type() const;
    std::string ID() const override { return Type() + "_" + std::to_string(_record->Number()); }
    int Priority() const override { return 0; }

    const OfferSegment* Segment() const;  ///< the segment of this player
    std::string SegmentID() const;
    std::vector<std::shared_ptr<OfferProduct>> AvailableProducts() const;  ///< that can still be bought

    int64_t Countdown() const;  ///< remaining seconds; -1 if it has no end
    bool IsExpired() const;
    bool IsPurchased() const;

    /// Starts or resumes the offer. Returns false if no segment is meant for this player.
    bool Initialize(const std::string& source);
    Task<OfferPurchase> Purchase(std::shared_ptr<const OfferProduct> product, std::string source);

    /// Ends the offer. Further calls do not change the result.
    void Fulfill(OfferStatus status, const std::string& source);
    void Destroy() { _completion.TryCancel(); }  ///< stops it without a result, so that it can be resumed
    Task<> Completion() const { return _completion.GetTask(); }
    void Dispose();  ///< called when it is no longer displayed

    std::shared_ptr<OfferWidgetModel> GetWidget();
    bool CanDisplay() const;
    std::shared_ptr<OfferWindowModel> Display(const std::string& source);  ///< null if it cannot be displayed

    /// Whether its products are visible to the player. Without a window, they are sold in the widget, which is visible
    /// as long as the offer runs.
    bool IsDisplayed() const { return _window || (_visual->Window.empty() && !Completion().HasEnded()); }
    void TrackDisplay(const std::string& source) const { Track("offer_display", {{"source", source}}); }

    bool Handle(const Game::Purchase& purchase) override;
    bool IsListenerActive() const override { return _record->Status() != OfferStatus::Unknown; }
    bool IsListenerKilled() const override { return Completion().HasEnded(); }

protected:
    using Parameters = OrderedDictionary<std::string, JsonTree>;
    /// Sends an analytics event about this offer. The given parameters are added to the common ones.
    virtual void Track(const std::string& event, const Parameters& parameters) const;
    virtual Task<> DisplayPurchase(OfferPurchase purchase) const;  ///< the reward has already been stored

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
    std::optional<int64_t> End() const { return _timing->EndOf(_record->ProduceTimestamp(), _createdAt); }

    const OfferConfig* _config;
    const std::shared_ptr<const OfferTiming> _timing = _config->Timing();
    const std::shared_ptr<const SegmentationOfferBalance> _balance = _config->Balance();
    const std::shared_ptr<const SimpleOfferVisual> _visual = _config->Visual();
    std::shared_ptr<OfferRecord> _record;
    const std::shared_ptr<const OfferParams> _params;
    const int64_t _createdAt = TimeMachine::NowUnixSeconds();
    std::vector<std::shared_ptr<AdvertPlacement>> _placements;  // of products for adverts
    TaskSource<> _completion;
    std::shared_ptr<OfferWindowModel> _window;  // while it is open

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
