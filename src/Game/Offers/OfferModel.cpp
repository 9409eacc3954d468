/*
 * Runs one offer on top of its stored record, from choosing a segment to fulfilment. Initialize
 * has to succeed first, because the segment it stores decides the products, limits and advert
 * placements used later. Purchase sends a product down one of three paths, for money, items or an
 * advert; a success is saved in the record and fulfils the offer once a limit is reached. Display
 * opens a window, and Observe follows it until it is hidden. The record holds what must outlast
 * this object, while the window, placements and completion belong to this run.
 */
#include "Game/Offers/OfferModel.h"

#include <algorithm>

#include "Core/Basics/Constants.h"
#include "Core/Basics/TextExtensions.h"
#include "Game/Offers/OfferWindow.h"

namespace Game {

DESCRIBE(OfferModel) {
    is.MadeFrom<const OfferConfig*, std::shared_ptr<OfferRecord>, std::shared_ptr<const OfferParams>>();
    is.Injected<&OfferModel::_checker, &OfferModel::_purchases, &OfferModel::_rewards, &OfferModel::_presenter,
                &OfferModel::_items, &OfferModel::_windows, &OfferModel::_alerts, &OfferModel::_adverts,
                &OfferModel::_statistics>();
}

// A configuration named "StarterConfig" gives the type "Starter", and its third offer the ID
// "Starter_3". Renaming a configuration therefore also changes the offer's ID and its analytics.
std::string OfferModel::Type() const { return Replace(_config->Name(), "Config", ""); }

// ---- Products and time ---------------------------------------------------------------------------------------------

const OfferSegment* OfferModel::Segment() const {
    // Looks the segment up by the stored GUID and does not check requirements again, so a player
    // stays in the segment chosen at the start. The result is null before Initialize, or if the
    // balance has no segment with that GUID.
    for (const auto& segment : _balance->Segmentation) {
        if (segment->GUID == _record->SegmentGUID()) return segment.get();
    }
    return nullptr;
}

std::string OfferModel::SegmentID() const {
    const OfferSegment* segment = Segment();
    // Track calls this for each event, so it has to give a name even without a segment.
    return segment ? _balance->NameOf(*segment) : "Unknown";
}

std::vector<std::shared_ptr<OfferProduct>> OfferModel::AvailableProducts() const {
    const OfferSegment* segment = Segment();
    auto products = segment ? segment->Products() : std::vector<std::shared_ptr<OfferProduct>>();
    // A limit of 0 means unlimited. With a limit of 2, the product drops out after its second
    // purchase. The list is a copy, so the segment itself keeps all its products.
    std::erase_if(products, [this](const auto& product) {
        return product->Limit > 0 && _record->CountPurchases(product->ID) >= product->Limit;
    });
    return products;
}

bool OfferModel::IsPurchased() const {
    const OfferSegment* segment = Segment();
    // True if no product is left, or if the purchases of all products together reach the segment's
    // limit: with a limit of 3, buying one product twice and another once is enough. Without a
    // segment there are no products, so the first condition already holds and the null pointer is
    // not read.
    return AvailableProducts().empty() || (segment->Limit > 0 && std::ssize(_record->Purchases()) >= segment->Limit);
}

int64_t OfferModel::Countdown() const {
    const auto end = End();
    // Clamped to 0, because -1 stands for an offer without an end. With an end at 1000 and the
    // clock at 1030, the result is 0 and not -30.
    return end ? std::max(*end - TimeMachine::NowUnixSeconds(), int64_t{0}) : -1;
}

bool OfferModel::IsExpired() const { return End() && Countdown() == 0; }

// ---- Lifecycle -----------------------------------------------------------------------------------------------------

bool OfferModel::Initialize(const std::string& source) {
    // A resumed offer keeps its segment. Otherwise the first segment whose requirements are met
    // wins, so their order in the balance matters. If none fits, the record is left unchanged.
    if (!Segment()) {
        const auto segment = std::ranges::find_if(
            _balance->Segmentation, [this](const auto& one) { return _checker->Check(one->Requirements); });
        if (segment == _balance->Segmentation.end()) {
            Log::Error("[Offer] {} - Initialize - segment NOT determined!", ID());
            return false;
        }
        _record->SetSegmentGUID((*segment)->GUID);
    }
    // Only a new record has this status. A resumed offer skips the block, so its time does not
    // start again and "offer_produce" is not sent twice.
    if (_record->Status() == OfferStatus::Unknown) {
        Log::Info("[Offer] {} - Produce with status {} - {}", ID(), EnumToText(OfferStatus::Initial), source);
        _record->SetProduceTimestamp(TimeMachine::NowUnixSeconds());
        _record->SetStatus(OfferStatus::Initial);
        Track("offer_produce", {{"source", source}});
    }
    Log::Info("[Offer] {} - Initialize with {} ({}) segment - {}", ID(), SegmentID(), _record->SegmentGUID(), source);
    MakePlacements();
    return true;
}

void OfferModel::MakePlacements() {
    // Needs a segment, as the pointer is not checked. Initialize therefore calls this after
    // storing one.
    for (const auto& product : Segment()->Products()) {
        if (!product->ForAdvert()) continue;
        // Without a placement, the product stays on sale, but WatchFor reports a failure for it.
        if (auto placement = _adverts->Make(*product->ForAdvert()))
            _placements.push_back(std::move(placement));
        else
            Log::Warning("[Offer] {} - Advert is DISABLED!", ID());
    }
    for (const auto& placement : _placements) placement->Begin();
}

std::shared_ptr<AdvertPlacement> OfferModel::PlacementOf(const OfferProduct& product) const {
    // Compares addresses, so the placement has to be made from the very configuration object that
    // the product holds. Products that are not sold for adverts match nothing, since the address
    // of a configuration is not null.
    const auto placement =
        std::ranges::find_if(_placements, [&](const auto& one) { return &one->Config() == product.ForAdvert(); });
    return placement == _placements.end() ? nullptr : *placement;
}

void OfferModel::Dispose() {
    Log::Info("[Offer] {} - Dispose!", ID());
    // The list is emptied first, so a second call ends nothing twice.
    for (const auto& placement : std::exchange(_placements, {})) placement->End();
}

/// If the time ran out while the game was closed, stores the actual end and not the current time.
void OfferModel::Fulfill(OfferStatus status, const std::string& source) {
    if (!_record->IsFulfill()) {
        Log::Info("[Offer] {} - Fulfill with status {} - {}", ID(), EnumToText(status), source);
        const auto end = End();
        // With an end at 1000 and the game opened at 5000, a timeout is stored as 1000.
        // OfferRecord::CorrectTimes later compares this value with the corrected clock to tell
        // whether the offer had really run out.
        _record->SetFulfillTimestamp(status == OfferStatus::Timeout && end ? *end : TimeMachine::NowUnixSeconds());
        _record->SetStatus(status);
        Track("offer_fulfill", {{"source", source}});
    }
    // Outside the condition, so that an offer whose record was already fulfilled completes too.
    _completion.TrySet();
}

// ---- Buying --------------------------------------------------------------------------------------------------------

Task<OfferPurchase> OfferModel::Purchase(std::shared_ptr<const OfferProduct> product, std::string source) {
    Track("offer_purchase_begin", {{"item", product->ID}, {"source", source}});
    OfferPurchase purchase;
    // A product with several prices is sold for money first, then for items. One with neither is
    // treated as an advert product.
    if (product->ForMoney())
        purchase = co_await BuyForMoney(product, source);
    else if (product->ForItems())
        purchase = BuyForItems(product, source);
    else
        purchase = co_await WatchFor(product, source);
    if (purchase.Result == OfferPurchase::Success) {
        OnPurchaseSuccess(purchase);
        // Not awaited: the caller gets the purchase while the reward is still being shown, and can
        // wait for Collected itself.
        purchase.Collected = DisplayPurchase(purchase);
    } else {
        const bool isCancelled = purchase.Result == OfferPurchase::Cancel;
        Track(isCancelled ? "offer_purchase_cancel" : "offer_purchase_failure",
              {{"item", product->ID}, {"source", source}});
        OnPurchaseFailure(purchase);
    }
    co_return purchase;
}

/// Buys a product for real money. `PurchaseManager` has already stored its reward.
Task<OfferPurchase> OfferModel::BuyForMoney(std::shared_ptr<const OfferProduct> product, std::string source) {
    const PurchaseStatistic statistic{.Campaign = ID(),
                                      .Category = PurchaseCategory::OFFER,
                                      .Type = Type(),
                                      .Item = product->ID,
                                      .Segment = SegmentID()};
    const PurchaseResult result = co_await _purchases->Purchase(ID(), *product->ForMoney(), statistic);
    if (result.Status == PurchaseStatus::Success)
        Log::Info("[Offer] {} purchase success: {}", ID(), product->ID);
    else
        Log::Warning("[Offer] {} purchase failure: {} with reason: {}", ID(), product->ID,
                     result.Status == PurchaseStatus::Timeout ? "timeout" : EnumToText(result.Reason));
    // Only a failure with this reason counts as cancelled. A timeout has a status of its own and
    // is reported as a failure.
    const bool isCancelled =
        result.Status == PurchaseStatus::Failure && result.Reason == PurchaseFailureReason::UserCancelled;
    co_return OfferPurchase{product, result.Purchase.Payload, source,
                            result.Status == PurchaseStatus::Success ? OfferPurchase::Success
                            : isCancelled                            ? OfferPurchase::Cancel
                                                                     : OfferPurchase::Failure};
}

/// Buys a product for items. The price is taken and the reward stored in one step, so that neither can happen alone.
OfferPurchase OfferModel::BuyForItems(const std::shared_ptr<const OfferProduct>& product, const std::string& source) {
    Packs price;
    // The price is applied as a change of the player's items, so a pack of 100 becomes -100.
    for (const Pack& pack : *product->ForItems()) price.push_back(pack.Negate());
    const Transaction transaction(price, source);
    // Nothing may suspend between Apply and Store, which is why this is a plain function and not a
    // coroutine. A wait in between could leave the price taken and the reward missing.
    const bool isPaid = _items->Apply(transaction);
    if (isPaid) {
        Log::Info("[Offer] {} purchase success: {}", ID(), product->ID);
        // Stored under the payload of the payment. DisplayPurchase passes the same payload to
        // collect exactly this reward.
        _rewards->Store({.Payload = transaction.Payload,
                         .Rewards = {product->Reward()},
                         .Source = "purchase_offer",
                         .IsPaid = true});
    } else {
        Log::Info("[Offer] {} purchase failure: {} with reason: no enough currency", ID(), product->ID);
    }
    return {product, transaction.Payload, source, isPaid ? OfferPurchase::Success : OfferPurchase::Failure};
}

/// Plays an advert, and stores the reward as soon as the player has watched it.
Task<OfferPurchase> OfferModel::WatchFor(std::shared_ptr<const OfferProduct> product, std::string source) {
    const auto placement = PlacementOf(*product);
    // Without a placement, this is false at once and no advert is awaited.
    const bool isSeen = placement && co_await placement->Watch() == AdvertResult::Success;
    const std::string payload = NewPayload();
    if (isSeen) _rewards->Store({payload, {product->Reward()}, "purchase_offer", {}});
    co_return OfferPurchase{product, payload, source, isSeen ? OfferPurchase::Success : OfferPurchase::Failure};
}

void OfferModel::OnPurchaseSuccess(const OfferPurchase& purchase) {
    Track("offer_purchase_success",
          {{"item", purchase.Product->ID}, {"payload", purchase.Payload}, {"source", purchase.Source}});
    // Saved before the check, because IsPurchased counts the saved purchases. With a segment limit
    // of 1, the first purchase makes the count 1 and fulfils the offer.
    _record->SavePurchase(purchase.Product->ID);
    if (IsPurchased()) Fulfill(OfferStatus::Success, purchase.Source);
}

void OfferModel::OnPurchaseFailure(const OfferPurchase& purchase) {
    if (purchase.Product->ForItems())  // for other products, the player has already seen the reason
        _alerts->ShowAlert(std::make_shared<AlertModel>("purchase.too-expensive")).Forget();
}

Task<> OfferModel::DisplayPurchase(OfferPurchase purchase) const {
    // Captures the presenter and not this model, so the reward can still be presented after the
    // offer is gone.
    const auto present = [presenter = _presenter](RewardModel reward) {
        return presenter->Present(std::move(reward),
                                  {.Header = "purchase.success.title", .Description = "purchase.succesful.text"});
    };
    return _rewards->Collect({purchase.Payload, {purchase.Product->Reward()}, "purchase_offer", {}}, present);
}

/// Handles a purchase that was paid after its request had ended. Closes the window, in which the player could otherwise
/// pay again. Ignores purchases from before this offer: these belong to an earlier one with the same ID, whose record
/// no longer exists.
bool OfferModel::Handle(const Game::Purchase& purchase) {
    const OfferSegment* segment = Segment();
    // The purchase time is in milliseconds, the record's in seconds. A purchase at 5,200 ms falls
    // in second 5 and is accepted for an offer produced in that second.
    if (!segment || purchase.Timestamp / TimeMachine::SECOND_IN_MS < _record->ProduceTimestamp()) return false;
    for (const auto& product : segment->Products()) {
        if (!product->ForMoney() || product->ForMoney()->ID != purchase.Product.ID) continue;
        // The source tells these purchases apart in analytics from those made through Purchase.
        OnPurchaseSuccess({product, purchase.Payload, PurchaseCategory::INVENTORY, OfferPurchase::Success});
        if (_window) _windows->Hide(*_window);
        return true;
    }
    return false;
}

// ---- Display -------------------------------------------------------------------------------------------------------

std::shared_ptr<OfferWidgetModel> OfferModel::GetWidget() {
    if (_visual->Widget.empty() || !IsVisible()) return nullptr;
    return std::make_shared<OfferWidgetModel>(Shared(*this));
}

bool OfferModel::CanDisplay() const { return !_record->IsFulfill() && !_visual->Window.empty() && IsVisible(); }

std::shared_ptr<OfferWindowModel> OfferModel::Display(const std::string& source) {
    // If a window is open, that one is returned and no second one is shown. If the offer cannot be
    // displayed, _window is null here, and so is the result.
    if (_window || !CanDisplay()) return _window;
    const auto window = std::make_shared<OfferWindowModel>(Shared(*this), source);
    _windows->Show(window);
    Observe(window, source).Forget();
    return window;
}

Task<> OfferModel::Observe(std::shared_ptr<OfferWindowModel> window, std::string source) {
    _window = window;
    // Clears the window on every way out, including an exception. If it stayed set, IsDisplayed
    // would remain true, and OfferManager::Reregister would wait for this offer without end.
    const Finally forget([this] { _window = nullptr; });
    co_await window->ShowCompletion();
    _record->SetDisplayTimestamp(TimeMachine::NowUnixSeconds());
    // Products that have reached their limit are left out, so their adverts are not reported as
    // displayed.
    for (const auto& product : AvailableProducts()) {
        if (const auto placement = PlacementOf(*product)) placement->Display();
    }
    TrackDisplay(source);
    co_await window->HideCompletion();
    // Stored again on closing, so that the time since the last display, which OfferProfile::Clean
    // uses, counts from the end of the display.
    _record->SetDisplayTimestamp(TimeMachine::NowUnixSeconds());
}

// ---- Statistics ----------------------------------------------------------------------------------------------------

void OfferModel::Track(const std::string& event, const Parameters& parameters) const {
    // Params may be null; the cast then gives null as well, and the campaign is sent as the text
    // "null".
    const auto* liveops = dynamic_cast<const ILiveopsOfferParams*>(Params());
    // The segment and status are read at the time of the call, so changes to the record have to
    // come before Track if the event is to show them. The null entries are filled by those callers
    // that have a value.
    Parameters all{{"offer_id", ID()},
                   {"offer_type", Type()},
                   {"campaign", liveops ? liveops->Campaign() : "null"},
                   {"segment", SegmentID()},
                   {"item", nullptr},
                   {"payload", nullptr},
                   {"status", EnumToText(_record->Status())},
                   {"source", nullptr}};
    _statistics->LogEvent(event, all.Merge(parameters).Cleanup());
}

}  // namespace Game
