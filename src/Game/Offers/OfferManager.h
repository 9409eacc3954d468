#pragma once

#include "Core/Screens/HUD/HUD.h"
#include "Game/Offers/OfferController.h"

namespace Game {

/// Occasions on which the game asks for an offer.
struct OfferContext {
    static constexpr const char* HardLevelLose = "core.hard_level.lose";
    static constexpr const char* ShowNoAds = "show.no_ads";
    static bool IsThere(const std::string& context) { return context == HardLevelLose || context == ShowNoAds; }
};

/// All offers of the catalogue.
class OfferManager final : public Object, public IWidgetSource, public ICheatProvider, public IDisposable {
    DESCRIBED(OfferManager)
public:
    const std::vector<std::shared_ptr<OfferController>>& Controllers() const { return _controllers; }

    /// Lets it come in this run, and ends with whether it does: there is one controller for each configuration. Before
    /// the first state there is nobody to offer it to, and it waits for him.
    Task<bool> Register(const OfferConfig& config, std::shared_ptr<const OfferParams> params = {});
    void Unregister(const OfferConfig& config);  ///< what runs goes on when it is registered again

    /// The controller that decides now; others may come from afar. Null for an offer that isn't registered.
    std::shared_ptr<OfferController> Find(const OfferReference& reference) const;

    /// The one that runs, or null.
    std::shared_ptr<OfferModel> TryGet(const OfferReference& reference) const;

    /// Asks for an offer for an occasion. Null when there is none, or when it comes later, in its turn.
    std::shared_ptr<OfferModel> TryProduce(const std::string& context) const;

    Widgets GetWidgets() const override;
    std::vector<CheatList> Cheats() override;
    void Dispose() override { Restart(); }

private:
    void OnStateChanged(const GameStateEvent& event);
    void OnRemoteConfigUpdate();
    void OnClockPutRight();
    void OnStarted() { _profile->Get<OfferProfile>().Clean(); }
    void Restart();
    Task<> Reregister(std::shared_ptr<OfferController> controller);

    OfferCatalog* _catalog = nullptr;
    ProfileManager* _profile = nullptr;
    Container* _container = nullptr;
    IRemoteConfigRepository* _repository = nullptr;
    IGameStateHolder* _states = nullptr;
    std::vector<std::shared_ptr<OfferController>> _controllers;

    struct Early {
        std::shared_ptr<const OfferConfig> config;
        std::shared_ptr<const OfferParams> params;
        TaskSource<bool> result;
    };
    std::vector<Early> _queue;
    bool _isReady = false;
};

}  // namespace Game
