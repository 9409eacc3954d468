#pragma once

#include "Core/Basics/Diagnostics/Diagnostics.h"
#include "Core/Screens/Windows/Alert.h"
#include "Core/Services/Attribution/Attribution.h"
#include "Game/Adverts/AdvertJournal.h"
#include "Game/Adverts/AdvertProvider.h"

namespace Game {

/// A place where an advert may play, as long as the game is in one state.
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

    /// The player is offered it. What is ready then stays so until he watches it, or is offered it anew.
    void Display() {
        Promise();
        NoteDisplay();
    }
    bool Promise();  ///< false when it isn't ready
    void NoteDisplay();

    /// Why it isn't ready, for testers.
    std::string Trace() const;

    virtual void Begin() {}
    virtual void OnTick() {}  ///< in every frame

    /// The game leaves its state, and the place with it.
    virtual void End() {
        _hasEnded = true;
        _completion.TryCancel();
    }
    bool IsListenerKilled() const override { return _hasEnded; }

    void OnCallback(AdvertCallback what, const AdvertData& advert) override;

protected:
    AdvertProvider* _provider = nullptr;

private:
    AdvertResult Status() const;  ///< `Success` when it can play
    Task<AdvertData> Play();
    Task<> Report(AdvertData advert, float seconds);
    void Track(const std::string& event, const AdvertData& advert = {}, std::optional<float> timeWatched = {}) const;
    void CountForCampaigns() const;
    void Tell(std::string_view event) const { _dispatcher->Dispatch(AdvertEvent(event, Type(), ID())); }

    const std::shared_ptr<const AdvertPlacementConfig> _config;  // a remote one may take its place meanwhile
    const std::string _segment;
    const AdUnit _unit;
    bool _isPromised = false;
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
