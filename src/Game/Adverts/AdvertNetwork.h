#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Engine/Basics/Signal.h"
#include "Engine/Graphics/Display.h"
#include "Game/Adverts/Adverts.h"

namespace Game {

struct AdvertError {
    enum Code { NetworkError = -1000, NetworkTimeout = -1001, NoNetwork = -1009, NoFill = 204 };
    int Code = 0;
    std::string Message;
};

/// What the network reports about an advert. Unknown values are empty.
struct AdvertData {
    AdvertType Type = AdvertType::Rewarded;
    std::string UnitID;
    std::string UnitName;  ///< set by the game

    /// Set by the game. The network only sets `Dismiss`, if the player has closed the advert early.
    AdvertResult Result = AdvertResult::Unknown;
    std::string Placement;
    std::string Network;
    std::string Creative;
    std::optional<std::string> ReviewCreativeId;
    std::string Format;
    double Revenue = 0;  ///< in US dollars
    std::optional<AdvertError> Error;
    std::string Platform;  ///< the name of the network's SDK; set by the game

    std::string ToString() const;
};

/// The strip on one side of the screen that a banner occupies.
struct BannerRect {
    using BannerPosition = Display::Side;
    int Size = 0;  ///< in pixels
    BannerPosition Position = BannerPosition::Top;
};

enum class AdvertCallback {
    Loaded,
    LoadFailed,
    Displayed,
    DisplayFailed,
    Clicked,
    ReceivedReward,  ///< a rewarded advert was watched to its end; may come after `Hidden`
    Hidden,          ///< the advert was closed, early or after its end
    RevenuePaid,
    ReviewCreativeIdGenerated
};

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::AdvertCallback> = Engine::Names<Game::AdvertCallback>({
    {Game::AdvertCallback::Loaded, "Loaded"},
    {Game::AdvertCallback::LoadFailed, "LoadFailed"},
    {Game::AdvertCallback::Displayed, "Displayed"},
    {Game::AdvertCallback::DisplayFailed, "DisplayFailed"},
    {Game::AdvertCallback::Clicked, "Clicked"},
    {Game::AdvertCallback::ReceivedReward, "ReceivedReward"},
    {Game::AdvertCallback::Hidden, "Hidden"},
    {Game::AdvertCallback::RevenuePaid, "RevenuePaid"},
    {Game::AdvertCallback::ReviewCreativeIdGenerated, "ReviewCreativeIdGenerated"},
});

namespace Game {

/// The SDK of an advert network, which loads and plays adverts. It reports the outcome of every request with a callback
/// on the main thread.
class IAdvertNetwork {
public:
    struct Account {
        std::string SdkKey;
        std::string UserID;
        OrderedDictionary<std::string, std::string> ExtraParameters;
        bool DoNotSell = false;  ///< whether the player's data must not be sold
        bool VerboseLogging = false;
        std::vector<std::string> DisabledAdUnits;
    };
    virtual ~IAdvertNetwork() = default;
    virtual std::string Name() const = 0;
    virtual Task<> Initialize(Account account) = 0;
    virtual bool IsInitialized() const = 0;

    virtual void Load(AdvertType type, const std::string& unitID) = 0;
    virtual bool IsReady(AdvertType type, const std::string& unitID) const = 0;
    virtual void Show(AdvertType type, const std::string& unitID, const std::string& placement, bool isMuted) = 0;

    /// Shows a banner along the lower edge of the window, in the window's full width.
    virtual void ShowBanner(const std::string& unitID, const std::string& placement) = 0;
    virtual void HideBanner(const std::string& unitID) = 0;
    virtual float BannerHeight() const = 0;  ///< for a screen of 1080 x 1920; 0 if unknown

    virtual bool IsConsentRequired() const = 0;
    virtual bool HasUserConsent() const = 0;
    virtual void SetUserConsent(bool isGiven) = 0;
    virtual Task<bool> ShowConsent() = 0;  ///< opens the network's own form; returns whether consent was given
    virtual void ShowDebugger() = 0;

    Signal<AdvertCallback, const AdvertData&> OnCallback;
};

/// Receives the revenue of adverts.
class IAdvertTracker {
public:
    virtual ~IAdvertTracker() = default;
    virtual void Track(const AdvertData& advert) = 0;
};

}  // namespace Game
