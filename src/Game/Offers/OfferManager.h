#pragma once

#include "Core/Screens/HUD/HUD.h"
#include "Game/Offers/OfferController.h"

namespace Game {

/// Occasions on which the game requests an offer.
struct OfferContext {
    static constexpr const char* HardLevelLose = "core.hard_level.lose";
    static constexpr const char* ShowNoAds = "show.no_ads";
    static bool Exists(const std::string& context) { return context == HardLevelLose || context == ShowNoAds; }
};

/// Manages the offers of the catalogue.
class OfferManager final : public Object, public IWidgetSource, public IDisposable {
    DESCRIBED(OfferManager)
public:
    const std::vector<std::shared_ptr<OfferController>>& Controllers() const { return _controllers; }

    /// Registers an offer for this run of the game. Returns false if it is registered already, as each configuration
    /// has only one controller. If the game has not entered its first state yet, waits until it does.
    Task<bool> Register(const OfferConfig& config, std::shared_ptr<const OfferParams> params = {});
    void Unregister(const OfferConfig& config);  ///< a running offer is resumed when it is registered again

    /// Returns the current controller, or null if the offer is not registered. A new remote configuration replaces the
    /// controller.
    std::shared_ptr<OfferController> Find(const OfferReference& reference) const;

    /// Returns the running offer, or null.
    std::shared_ptr<OfferModel> TryGet(const OfferReference& reference) const;

    /// Produces an offer for an occasion. Returns null if there is none, or if it has to wait in the queue.
    std::shared_ptr<OfferModel> TryProduce(const std::string& context) const;

    Widgets GetWidgets() const override;
    void Dispose() override { Restart(); }

private:
    void OnStateChanged(const GameStateEvent& event);
    void OnRemoteConfigUpdate();
    void OnClockCorrected();
    void OnStarted() { _profile->Get<OfferProfile>().Clean(); }
    void Restart();
    Task<> Reregister(std::shared_ptr<OfferController> controller);

    OfferCatalog* _catalog = nullptr;
    ProfileManager* _profile = nullptr;
    Container* _container = nullptr;
    IRemoteConfigRepository* _repository = nullptr;
    IGameStateHolder* _states = nullptr;
    std::vector<std::shared_ptr<OfferController>> _controllers;

    struct PendingRegistration {
        std::shared_ptr<const OfferConfig> Config;
        std::shared_ptr<const OfferParams> Params;
        TaskSource<bool> Result;
    };
    std::vector<PendingRegistration> _queue;
    bool _isReady = false;
};

}  // namespace Game
