#pragma once

#include <map>

#include "Core/Start/Automation.h"
#include "Game/Adverts/AdvertConfig.h"
#include "Game/Adverts/AdvertTracker.h"

namespace Game {

/// Keeps adverts loaded before anybody wants to see them, and brings each answer of the network to the placement that
/// plays. Only one fills the screen at a time.
class AdvertProvider final : public Object {
    DESCRIBED(AdvertProvider)
public:
    /// Starts to load, unless the unit is the old one.
    void Setup(AdvertType type, const AdUnit& unit);
    bool IsReady(AdvertType type, const AdUnit& unit) const;

    /// False while another advert fills the screen. The placement hears of its advert until that is hidden.
    bool Attach(std::shared_ptr<AdvertPlacement> placement);
    void Play(const AdvertPlacement& placement, bool isMuted);

    void ShowBanner(std::shared_ptr<AdvertPlacement> placement);
    void HideBanner(const AdUnit& unit);
    int BannerHeight() const;

private:
    struct Format {
        AdUnit unit;
        int failures = 0;  // in a row
    };
    void Join(IAdvertNetwork* network);
    bool IsInitialized() const;
    void Load(AdvertType type);
    Task<> LoadLater(AdvertType type, int failures);
    void OnCallback(AdvertCallback what, AdvertData advert);
    void OnLoad(AdvertCallback what, AdvertData& advert);

    IAdvertNetwork* _network = nullptr;
    AdvertTracker* _tracker = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    IAutomationEnvironment* _environment = nullptr;
    std::map<AdvertType, Format> _formats;
    std::map<std::string, std::string> _reviewIDs;  // by creative
    std::shared_ptr<AdvertPlacement> _placement;    // fills the screen
    std::shared_ptr<AdvertPlacement> _banner;
    Handle _callbacks;
};

}  // namespace Game
