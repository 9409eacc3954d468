#pragma once

#include "Core/Flow/ActionQueue/QueueAction.h"
#include "Game/Offers/OfferModel.h"

namespace Game {

class OfferEvent final : public Event {
public:
    static constexpr std::string_view PRODUCE = "OfferEvent.PRODUCE";          ///< it runs, at first or again
    static constexpr std::string_view FULFILL = "OfferEvent.FULFILL";          ///< it has ended
    static constexpr std::string_view FULFILL_END = "OfferEvent.FULFILL_END";  ///< and nothing of it is seen any more
    static constexpr std::string_view DESTROY = "OfferEvent.DESTROY";          ///< it was taken away
    OfferEvent(std::string_view type, std::shared_ptr<OfferModel> offer) : Event(type), Offer(std::move(offer)) {}
    const std::shared_ptr<OfferModel> Offer;
};

/// Decides when one offer of the catalogue comes and is shown. There is at most one of it at a time.
class OfferController : public Object {
    DESCRIBED(OfferController)
public:
    OfferController(const OfferConfig* config, std::shared_ptr<const OfferParams> params)
        : Config(config), Params(std::move(params)) {}
    const OfferConfig* const Config;
    const std::shared_ptr<const OfferParams> Params;                     ///< null for most
    const std::shared_ptr<OfferModel>& Model() const { return _model; }  ///< the one that runs, or null

    void Initialize();

    /// Lets a new one begin, or an old one go on; null when there is nothing in it for this player.
    std::shared_ptr<OfferModel> Produce(const std::string& source, std::shared_ptr<OfferRecord> record = nullptr);

    /// Whether this offer is for the occasion. Then it comes, now or in its turn.
    virtual bool TryProduce(const std::string& /*context*/) { return false; }

    void Stop();     ///< it goes on with the next controller
    void Cleanup();  ///< as if it had never been

    virtual bool CanProduce() const { return !_model; }
    virtual bool CanDisplay() const { return _model != nullptr; }

protected:
    virtual void OnInstall() {}
    virtual void OnProduce(const std::string& /*source*/, bool /*isNew*/) {}
    virtual void OnProcessStart() {}
    virtual void OnProcessFinal() {}
    virtual void OnDispose() {}

    /// Both wait for their turn, or come at once beside what is on show.
    enum class When { InTurn, AtOnce };
    void ProduceLater(const std::string& source, When when);
    void DisplayLater(const std::string& source, When when);

    OfferProfile& Profile() const { return _profile->Get<OfferProfile>(); }

private:
    Task<> Process(std::shared_ptr<OfferModel> model);
    Task<> Watch(std::shared_ptr<OfferModel> model) const;
    void Post(const char* inTurn, const char* atOnce, When when, std::shared_ptr<QueueAction> action) const;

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
