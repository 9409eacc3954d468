#pragma once

#include <map>

#include "Core/Sound/IAudioManager.h"
#include "Core/Start/Automation.h"
#include "Game/Adverts/AdvertConfig.h"
#include "Game/Adverts/AdvertTracker.h"

namespace Game {

/// Requests adverts, and receives the callbacks about them.
class IAdvertPlacement {
public:
    virtual ~IAdvertPlacement() = default;
    virtual const std::string& ID() const = 0;
    virtual AdvertType Type() const = 0;
    virtual const AdUnit& Unit() const = 0;
    virtual void OnCallback(AdvertCallback what, const AdvertData& advert) = 0;
};

/// Loads adverts in advance, plays them, and passes the network's callbacks on to the placement that is playing. Only
/// one advert at a time fills the screen. Requests that the network does not answer fail after a time limit.
class AdvertProvider final : public Object {
    DESCRIBED(AdvertProvider)
public:
    /// Sets the ad unit of a type and loads an advert. Does nothing if the unit is unchanged, except for banners, which
    /// are always loaded again.
    void Setup(AdvertType type, const AdUnit& unit);
    bool IsReady(AdvertType type, const AdUnit& unit) const;

    bool IsPlaying() const { return _active.Placement != nullptr; }  ///< whether an advert fills the screen

    /// Lets a placement use the screen, and notifies it of its advert's callbacks until the advert is hidden. Returns
    /// false while another advert fills the screen.
    bool Attach(std::shared_ptr<IAdvertPlacement> placement);
    void Detach(const IAdvertPlacement& placement);  ///< releases the screen if the advert cannot play
    void Play(const IAdvertPlacement& placement);

    void ShowBanner(std::shared_ptr<IAdvertPlacement> placement);
    void HideBanner(const AdUnit& unit);
    BannerRect GetBannerRect(const AdUnit& unit) const;

    // ---- For testers ----

    void ShowMediationDebugger() const;
    Task<> ShowCMP() const;  ///< opens the network's own consent form

private:
    /// The adverts of one type.
    struct Format {
        AdUnit Unit;
        int Failures = 0;  // failed loads in a row
        int Loads = 0;     // number of all loads so far
        bool IsLoading = false;
    };
    /// The advert that fills the screen.
    struct ActiveAdvert {
        std::shared_ptr<IAdvertPlacement> Placement;
        double Deadline = 0;               // for the next callback, by `Loop::UnscaledTime`
        bool IsRewarded = false;           // the player has watched it to its end
        std::optional<AdvertData> Hidden;  // a `Hidden` that is held back, since the reward may still follow
    };
    void SetNetwork(IAdvertNetwork* network);
    bool IsInitialized() const;
    void Load(AdvertType type);
    Task<> LoadLater(AdvertType type);
    Task<> AwaitLoad(AdvertType type);
    Task<> EnforceDeadline(std::shared_ptr<IAdvertPlacement> placement);
    void OnCallback(AdvertCallback what, AdvertData advert);
    void OnLoad(AdvertCallback what, AdvertData& advert);
    void OnActiveAdvert(AdvertCallback what, const AdvertData& advert);

    IAdvertNetwork* _network = nullptr;
    AdvertTracker* _tracker = nullptr;
    IAudioManager* _audio = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    IAutomationEnvironment* _environment = nullptr;
    std::map<AdvertType, Format> _formats;
    std::map<std::string, std::string> _reviewIDs;  // by creative
    ActiveAdvert _active;
    std::shared_ptr<IAdvertPlacement> _banner;
    Handle _callbacks;
};

}  // namespace Game
