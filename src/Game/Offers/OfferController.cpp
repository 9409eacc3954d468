/*
 * Runs one offer from its production to its end. Produce makes the model and starts two tasks:
 * Process keeps it in _model and announces its stages, while EndOnTime ends it when its time is
 * up. Stop and Cleanup end it early by destroying the model. Offers that have to wait for their
 * turn go through queue actions, which check the state again when they run.
 */
#include "Game/Offers/OfferController.h"

#include <algorithm>

#include "Core/Screens/HUD/HUD.h"
#include "Game/Offers/OfferManager.h"
#include "Game/Offers/OfferWindow.h"

namespace Game {

DESCRIBE(OfferController) {
    is.Injected<&OfferController::_container, &OfferController::_dispatcher, &OfferController::_profile,
                &OfferController::_purchases, &OfferController::_inventory, &OfferController::_queue>();
}

// ---- Lifecycle -----------------------------------------------------------------------------------------------------

/// Fetches the products from the store, and resumes an offer that was running when the game was closed.
void OfferController::Initialize() {
    // Covers all segments, not just the one that this player will get.
    std::vector<Product> products;
    for (const auto& segment : Config->Balance()->Segmentation) {
        for (const auto& product : segment->Products()) {
            if (product->ForMoney()) products.push_back(*product->ForMoney());
        }
    }
    // Not awaited, so resuming an offer below does not wait for the store.
    _purchases->Fetch(std::move(products)).Forget();
    OnInstall();
    const auto& offers = Profile().Offers();
    const auto running = std::ranges::find_if(offers, [this](const auto& record) {
        return record->Reference() == Config->Reference() && !record->IsFulfill();
    });
    if (running != offers.end()) Produce("Register", *running);
}

std::shared_ptr<OfferModel> OfferController::Produce(const std::string& source, std::shared_ptr<OfferRecord> record) {
    if (_model) return _model;
    // Must be noted before the next line fills in the record.
    const bool isNew = !record;
    if (isNew) record = Profile().Create(Config->Reference(), Config->Retention);
    const std::shared_ptr<OfferModel> model = Config->MakeModel(*_container, record, Params);
    if (!model->Initialize(source)) {
        // A record made just now is removed again, but a saved one is kept even though it could
        // not be resumed.
        if (isNew) Profile().Erase(*record);
        return nullptr;
    }
    // Comes before EndOnTime, which fulfils an expired offer on its first pass without waiting.
    // The return below also relies on Process having set _model.
    Process(model).Forget();
    EndOnTime(model).Forget();
    OnProduce(source, isNew);
    return _model;
}

// Holds its own pointer to the model, which is still needed after _model has been cleared.
Task<> OfferController::Process(std::shared_ptr<OfferModel> model) {
    _model = model;
    OnProcessStart();
    _dispatcher->Dispatch(OfferEvent(OfferEvent::PRODUCE, model));
    _dispatcher->Dispatch(Event(HUDEvent::REFRESH));
    _inventory->AddHandler(*model);
    try {
        co_await model->Completion();
        // Skipped if the completion is canceled; the steps after the catch run in both cases.
        _dispatcher->Dispatch(OfferEvent(OfferEvent::FULFILL, model));
    } catch (const Canceled&) {}
    _inventory->RemoveHandler(*model);
    OnProcessFinal();
    // Cleared before the refresh, so listeners find no running offer. A new one may start from
    // here on, even while the window of the old one is still open.
    _model = nullptr;
    _dispatcher->Dispatch(Event(HUDEvent::REFRESH));
    // The model must not be disposed while it is displayed.
    co_await WaitUntil([model] { return !model->IsDisplayed(); });
    model->Dispose();
    _dispatcher->Dispatch(OfferEvent(OfferEvent::FULFILL_END, model));
}

// Watches the given model instead of _model, so it cannot end a successor by mistake. The timeout
// branch has no delay and relies on Fulfill to end the completion.
Task<> OfferController::EndOnTime(std::shared_ptr<OfferModel> model) const {
    while (!model->Completion().HasEnded()) {
        if (model->IsExpired())
            model->Fulfill(OfferStatus::Timeout, "Observe");
        else
            co_await Delay(1);
    }
}

// Leaves the record unfulfilled in the profile, where Initialize of the next controller finds it.
// The local copy keeps the model alive for the event, as Process may clear _model meanwhile.
void OfferController::Stop() {
    if (const auto model = _model) {
        model->Destroy();
        _dispatcher->Dispatch(OfferEvent(OfferEvent::DESTROY, model));
    }
    OnDispose();
    Log::Info("[Offer] {} controller is disposed!", Config->Name());
}

void OfferController::Cleanup() {
    const auto model = _model;
    if (!model) return;
    model->Destroy();
    // Without this, the next Initialize would resume the offer.
    Profile().Erase(model->Record());
    _dispatcher->Dispatch(OfferEvent(OfferEvent::DESTROY, model));
}

// ---- Queue actions -------------------------------------------------------------------------------------------------

// These actions find their controller when they run, since it may be replaced while they wait.

class ProduceOfferAction final : public QueueAction {
    DESCRIBED(ProduceOfferAction)
public:
    ProduceOfferAction(OfferReference reference, std::string source)
        : _reference(std::move(reference)), _source(std::move(source)) {}

private:
    Task<> Execute(CancelToken) override {
        const auto controller = _offers->Find(_reference);
        // Checked again, as the offer may have been produced while the action waited.
        if (controller && controller->CanProduce()) controller->Produce(_source);
        return Done();
    }
    const OfferReference _reference;
    const std::string _source;
    OfferManager* _offers = nullptr;
};
DESCRIBE(ProduceOfferAction) {
    is.A<QueueAction>();
    is.Injected<&ProduceOfferAction::_offers>();
}

/// Runs until the window of the offer is closed, so that no other pop-up covers it.
class DisplayOfferAction final : public QueueAction {
    DESCRIBED(DisplayOfferAction)
public:
    // Copies what identifies the offer instead of holding the model, so a waiting action does not
    // keep an ended offer alive.
    DisplayOfferAction(const OfferModel& offer, std::string source)
        : _reference(offer.Config().Reference()),
          _id(offer.ID()),
          _lastSeen(offer.Record().DisplayTimestamp()),
          _source(std::move(source)) {}

private:
    Task<> Execute(CancelToken token) override {
        const auto controller = _offers->Find(_reference);
        const auto offer = controller ? controller->Model() : nullptr;
        // The ID differs if the offer ended and was produced anew in the meantime; the new
        // instance is not shown by this action.
        if (!offer || offer->ID() != _id || !controller->CanDisplay()) co_return;
        if (offer->Record().DisplayTimestamp() != _lastSeen) co_return;  // the player has opened it meanwhile
        if (const auto window = offer->Display(_source)) co_await window->HideCompletion().Until(std::move(token));
    }
    const OfferReference _reference;
    const std::string _id;
    const int64_t _lastSeen;
    const std::string _source;
    OfferManager* _offers = nullptr;
};
DESCRIBE(DisplayOfferAction) {
    is.A<QueueAction>();
    is.Injected<&DisplayOfferAction::_offers>();
}

// Takes two names for the same action, one for each way of running it, so that the two can be told
// apart.
void OfferController::Post(const char* queued, const char* atOnce, QueueMode mode,
                           std::shared_ptr<QueueAction> action) const {
    if (mode == QueueMode::Queued)
        _queue->Enqueue(queued, std::move(action));
    else
        _queue->Execute(atOnce, std::move(action));
}

void OfferController::ProduceLater(const std::string& source, QueueMode mode) {
    if (_model) return;
    Post("OfferEnqueueProduce", "OfferRuntimeProduce", mode,
         std::make_shared<ProduceOfferAction>(Config->Reference(), source));
}

void OfferController::DisplayLater(const std::string& source, QueueMode mode) {
    // There must be a running offer now, because the action remembers its ID and when it was last
    // displayed.
    if (!_model) return;
    Post("OfferEnqueueDisplay", "OfferRuntimeDisplay", mode, std::make_shared<DisplayOfferAction>(*_model, source));
}

}  // namespace Game
