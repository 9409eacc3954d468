#pragma once

#include "Core/Flow/ActionQueue/QueueAction.h"
#include "Game/Offers/OfferModel.h"

namespace Game {

class OfferEvent final : public Event {
public:
    static constexpr std::string_view PRODUCE = "OfferEvent.PRODUCE";          ///< it has started or been resumed
    static constexpr std::string_view FULFILL = "OfferEvent.FULFILL";          ///< it has ended
    static constexpr std::string_view FULFILL_END = "OfferEvent.FULFILL_END";  ///< it is over and no longer displayed
    static constexpr std::string_view DESTROY = "OfferEvent.DESTROY";          ///< it was stopped before its end
    OfferEvent(std::string_view type, std::shared_ptr<OfferModel> offer) : Event(type), Offer(std::move(offer)) {}
    const std::shared_ptr<OfferModel> Offer;
};

/// Decides when one offer of the catalogue is produced and displayed. At most one instance of the offer runs at a time.
class OfferController : public Object {
    DESCRIBED(OfferController)
public:
    OfferController(const OfferConfig* config, std::shared_ptr<const OfferParams> params)
        : Config(config), Params(std::move(params)) {}
    const OfferConfig* const Config;
    const std::shared_ptr<const OfferParams> Params;                     ///< null for most offers
    const std::shared_ptr<OfferModel>& Model() const { return _model; }  ///< the running offer, or null

    void Initialize();

    /// Starts a new offer, or resumes that of the record. Returns null if it has no products for this player.
    std::shared_ptr<OfferModel> Produce(const std::string& source, std::shared_ptr<OfferRecord> record = nullptr);

    /// Returns whether this offer is meant for the occasion. If so, it is produced at once, or when it is next in the
    /// queue of pop-ups.
    virtual bool TryProduce(const std::string& /*context*/) { return false; }

    void Stop();     ///< the next controller resumes the offer
    void Cleanup();  ///< stops the offer and deletes its record

    virtual bool CanProduce() const { return !_model; }
    virtual bool CanDisplay() const { return _model != nullptr; }

protected:
    virtual void OnInstall() {}
    virtual void OnProduce(const std::string& /*source*/, bool /*isNew*/) {}
    virtual void OnProcessStart() {}
    virtual void OnProcessFinal() {}
    virtual void OnDispose() {}

    /// Whether the offer waits in the action queue, or appears at once beside the running action.
    enum class QueueMode { Queued, AtOnce };
    void ProduceLater(const std::string& source, QueueMode mode);
    void DisplayLater(const std::string& source, QueueMode mode);

    OfferProfile& Profile() const { return _profile->Get<OfferProfile>(); }

private:
    Task<> Process(std::shared_ptr<OfferModel> model);
    Task<> EndOnTime(std::shared_ptr<OfferModel> model) const;
    void Post(const char* queued, const char* atOnce, QueueMode mode, std::shared_ptr<QueueAction> action) const;

    const std::shared_ptr<const Object> _keepsConfig = Config->shared_from_this();
    std::shared_ptr<OfferModel> _model;
    Container* _container = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    ProfileManager* _profile = nullptr;
    PurchaseManager* _purchases = nullptr;
    InventoryManager* _inventory = nullptr;
    IActionQueue* _queue = nullptr;
};

}  // namespace Game
