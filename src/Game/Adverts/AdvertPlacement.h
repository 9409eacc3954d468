#pragma once

#include "Core/Basics/Diagnostics.h"
#include "Core/Screens/Windows/Alert.h"
#include "Core/Services/Attribution/Attribution.h"
#include "Game/Adverts/AdvertJournal.h"
#include "Game/Adverts/AdvertProvider.h"

namespace Game {

/// A point in the game at which adverts can be shown. Most placements exist as long as the game is in one state.
class AdvertPlacement : public Object, public IAdvertPlacement, public IEventListener {
    DESCRIBED(AdvertPlacement)
public:
    AdvertPlacement(const AdvertPlacementConfig* config, std::string segment, AdUnit unit)
        : _config(Shared(*config)), _segment(std::move(segment)), _unit(std::move(unit)) {}

    const AdvertPlacementConfig& Config() const { return *_config; }
    const std::string& ID() const override { return _config->ID; }
    AdvertType Type() const override { return _config->Type(); }
    const AdUnit& Unit() const override { return _unit; }

    virtual bool IsReady() const { return Status() == AdvertResult::Success; }
    Task<AdvertResult> Watch();

    /// Records that the player is offered an advert, and keeps it available if it is ready.
    void Display() {
        KeepReady();
        LogDisplay();
    }

    /// Keeps a ready advert available until it is watched or offered again, or as long as `KeepOffer` demands. The
    /// placement's display requirements no longer matter, because recording the offer may violate them. Returns false
    /// if no advert is ready.
    bool KeepReady();
    Handle KeepOffer();  ///< see `IAdvertManager::KeepOffer`
    void LogDisplay();   ///< adds an offer to the journal and to analytics

    /// Returns a text for testers that says why the placement is not ready.
    std::string Trace() const;

    virtual void Begin() {}
    virtual void OnTick() {}  ///< called in every frame

    /// Called when the game leaves the placement's state. Stops waiting for an advert that is playing.
    virtual void End() {
        _hasEnded = true;
        _completion.TryCancel();
    }
    bool IsListenerKilled() const override { return _hasEnded; }

    void OnCallback(AdvertCallback what, const AdvertData& advert) override;

protected:
    AdvertProvider* _provider = nullptr;

private:
    AdvertResult Status() const;  ///< `Success` if an advert can play
    Task<AdvertData> Play();
    Task<> Report(AdvertData advert, float seconds);
    void Track(const std::string& event, const AdvertData& advert = {}, std::optional<float> timeWatched = {}) const;
    void CountForCampaigns() const;
    void DispatchEvent(std::string_view event) const { _dispatcher->Dispatch(AdvertEvent(event, Type(), ID())); }

    const std::shared_ptr<const AdvertPlacementConfig> _config;  // shared, since a remote one can replace it
    const std::string _segment;
    const AdUnit _unit;
    bool _isKeptReady = false;
    int _offerHandles = 0;  // number of existing handles from `KeepOffer`
    bool _isWatching = false;
    bool _hasEnded = false;
    TaskSource<AdvertData> _completion;

    EventDispatcher* _dispatcher = nullptr;
    RequirementChecker* _checker = nullptr;
    AdvertJournal* _journal = nullptr;
    AdvertTracker* _tracker = nullptr;
    AlertManager* _alerts = nullptr;
    IDiagnostics* _diagnostics = nullptr;
    ProfileManager* _profile = nullptr;
    IAttributionManager* _attribution = nullptr;
    std::vector<IAdvertTracker*> _revenueTrackers;
};

}  // namespace Game
