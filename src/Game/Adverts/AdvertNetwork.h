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

/// What the network says of one advert. What it doesn't know is empty.
struct AdvertData {
    AdvertType Type = AdvertType::Rewarded;
    std::string UnitID;
    std::string UnitName;                         ///< this and the platform are for the game to fill in
    AdvertResult Result = AdvertResult::Unknown;  ///< so is this, but for `Dismiss`: hidden before its end
    std::string Placement;
    std::string Network;
    std::string Creative;
    std::optional<std::string> ReviewCreativeId;
    std::string Format;
    double Revenue = 0;  ///< in dollars
    std::optional<AdvertError> Error;
    std::string Platform;  ///< the name of the network's program

    std::string ToString() const;
};

/// The strip that a banner takes from a side of the screen.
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
    ReceivedReward,  ///< a rewarded one was seen to its end; `Hidden` follows
    Hidden,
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

/// The program of an advert network, which loads and plays adverts. Everything it does ends with a callback, on the
/// main thread.
class IAdvertNetwork {
public:
    struct Account {
        std::string SdkKey;
        std::string UserID;
        OrderedDictionary<std::string, std::string> ExtraParameters;
        bool DoNotSell = false;  ///< what is known of the player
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

    /// A strip along the lower edge of the window, as wide as that.
    virtual void ShowBanner(const std::string& unitID, const std::string& placement) = 0;
    virtual void HideBanner(const std::string& unitID) = 0;
    virtual float BannerHeight() const = 0;  ///< on a screen of 1080 x 1920; 0 when it isn't known

    virtual bool IsConsentRequired() const = 0;
    virtual bool HasUserConsent() const = 0;
    virtual void SetUserConsent(bool isGiven) = 0;
    virtual Task<bool> ShowConsent() = 0;  ///< with a form of its own
    virtual void ShowDebugger() = 0;

    Signal<AdvertCallback, const AdvertData&> OnCallback;
};

/// Hears what adverts earn.
class IAdvertTracker {
public:
    virtual ~IAdvertTracker() = default;
    virtual void Track(const AdvertData& advert) = 0;
};

}  // namespace Game
