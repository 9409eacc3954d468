#pragma once

#include <map>

#include "Core/Sound/IAudioManager.h"
#include "Core/Start/Automation.h"
#include "Game/Adverts/AdvertConfig.h"
#include "Game/Adverts/AdvertTracker.h"

namespace Game {

/// Who has an advert played, and hears what becomes of it.
class IAdvertPlacement {
public:
    virtual ~IAdvertPlacement() = default;
    virtual const std::string& ID() const = 0;
    virtual AdvertType Type() const = 0;
    virtual const AdUnit& Unit() const = 0;
    virtual void OnCallback(AdvertCallback what, const AdvertData& advert) = 0;
};

/// Keeps adverts loaded before anybody wants to see them, and brings each answer of the network to the placement that
/// plays. Only one fills the screen at a time. Nobody waits for ever for a network that keeps silent.
class AdvertProvider final : public Object {
    DESCRIBED(AdvertProvider)
public:
    /// Starts to load, unless the unit is the old one. A banner is made anew.
    void Setup(AdvertType type, const AdUnit& unit);
    bool IsReady(AdvertType type, const AdUnit& unit) const;

    bool IsPlaying() const { return _film.placement != nullptr; }  ///< an advert fills the screen

    /// False while another advert fills the screen. The placement hears of its advert until that is hidden.
    bool Attach(std::shared_ptr<IAdvertPlacement> placement);
    void Detach(const IAdvertPlacement& placement);  ///< its advert can't play
    void Play(const IAdvertPlacement& placement);

    void ShowBanner(std::shared_ptr<IAdvertPlacement> placement);
    void HideBanner(const AdUnit& unit);
    BannerRect GetBannerRect(const AdUnit& unit) const;

    // ---- For testers ----

    void ShowMediationDebugger() const;
    Task<> ShowCMP() const;  ///< the network's own question for consent

private:
    struct Format {
        AdUnit unit;
        int failures = 0;  // in a row
        int loads = 0;
        bool isLoading = false;
    };
    /// What fills the screen.
    struct Film {
        std::shared_ptr<IAdvertPlacement> placement;
        double end = 0;                    // by then the network has said what comes next
        bool isSeen = false;               // to its end
        std::optional<AdvertData> hidden;  // as one that was left, unless its reward is still on its way
    };
    void Join(IAdvertNetwork* network);
    bool IsInitialized() const;
    void Load(AdvertType type);
    Task<> LoadLater(AdvertType type);
    Task<> AwaitLoad(AdvertType type);
    Task<> AwaitFilm(std::shared_ptr<IAdvertPlacement> placement);
    void OnCallback(AdvertCallback what, AdvertData advert);
    void OnLoad(AdvertCallback what, AdvertData& advert);
    void OnFilm(AdvertCallback what, const AdvertData& advert);

    IAdvertNetwork* _network = nullptr;
    AdvertTracker* _tracker = nullptr;
    IAudioManager* _audio = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    IAutomationEnvironment* _environment = nullptr;
    std::map<AdvertType, Format> _formats;
    std::map<std::string, std::string> _reviewIDs;  // by creative
    Film _film;
    std::shared_ptr<IAdvertPlacement> _banner;
    Handle _callbacks;
};

}  // namespace Game
