#pragma once

#include <map>

#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Services/Consent/Consent.h"
#include "Core/Start/Automation.h"
#include "Game/Adverts/AdvertNetwork.h"

namespace Game {

/// Replacement for an advert network on platforms without one. It has a single advert, about the game's own street.
/// Testers can make it fail like real networks; with the switch "silent_ads" it never starts.
class PracticeAdverts final : public Object, public IAdvertNetwork {
    DESCRIBED(PracticeAdverts)
public:
    bool ShowsAdverts = true;  ///< if false, adverts count as watched as soon as they begin
    bool HasAdverts = true;
    bool Fails = false;     ///< whether adverts fail to play
    double LoadTime = 0.5;  ///< in seconds

    std::string Name() const override { return "Practice"; }
    Task<> Initialize(Account account) override;
    bool IsInitialized() const override { return _isInitialized; }
    void Load(AdvertType type, const std::string& unitID) override { SimulateLoad(type, unitID).Forget(); }
    bool IsReady(AdvertType type, const std::string& unitID) const override;
    void Show(AdvertType type, const std::string& unitID, const std::string& placement, bool isMuted) override;
    void ShowBanner(const std::string& unitID, const std::string& placement) override;
    void HideBanner(const std::string& unitID) override;
    float BannerHeight() const override { return 168; }

    bool IsConsentRequired() const override;
    bool HasUserConsent() const override;
    void SetUserConsent(bool isGiven) override;
    Task<bool> ShowConsent() override;
    void ShowDebugger() override;

private:
    Task<> SimulateLoad(AdvertType type, std::string unitID);
    Task<> Play(AdvertData advert);
    Task<bool> ShowAdvert();  ///< returns whether the player has watched it to its end

    ConsentSettings* _settings = nullptr;
    WindowManager* _windows = nullptr;
    IUIManager* _screens = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    IAutomationEnvironment* _environment = nullptr;
    bool _isInitialized = false;
    std::map<std::string, bool> _isLoaded;  // by ad unit ID
    Link<SceneObject> _banner;
};

}  // namespace Game
