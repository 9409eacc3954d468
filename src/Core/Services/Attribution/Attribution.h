#pragma once

#include <functional>
#include <optional>
#include <string>

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Engine/Basics/JsonTree.h"

namespace Core {

/// The advertising campaign that brought the player to the game, as far as it is known.
struct Attribution {
    std::string DeviceID;
    std::optional<std::string> AdGroup;
    std::optional<std::string> Network;
    std::optional<std::string> Campaign;
    std::optional<std::string> Creative;
    std::optional<std::string> CostType;
    std::optional<double> CostAmount;
    std::optional<std::string> CostCurrency;
    std::optional<std::string> TrackerName;
    std::optional<std::string> TrackerToken;
    std::optional<std::string> ClickLabel;

    std::string ToString() const;  ///< one line per value
};

/// The revenue of an advert.
struct AdRevenue {
    double Revenue = 0;  ///< in US dollars
    std::string Network;
    std::string Unit;
    std::string Placement;
};

/// Reports events and revenue to the attribution service, which assigns them to advertising campaigns. Inject it as
/// `Optional`, since the game must work without it.
class IAttributionManager {
public:
    using Parameters = OrderedDictionary<std::string, std::string>;

    virtual ~IAttributionManager() = default;
    virtual void Track(const std::string& event, const Parameters& parameters) = 0;
    virtual void TrackPurchase(const std::string& event, double revenue, const std::string& currency) = 0;
    virtual void TrackAdRevenue(const AdRevenue& revenue) = 0;
};

/// The platform's attribution service. It may call the listener on any thread.
class IAttributionService {
public:
    struct Settings {
        std::string AppToken;
        bool IsSandbox = false;  ///< logs everything, not only errors
        bool LaunchDeferredDeeplink = true;
        bool EventBufferingEnabled = false;
        bool SendInBackground = false;
        std::string UrlStrategy;
        IAttributionManager::Parameters SessionParameters;
    };
    struct Listener {
        std::function<void(Attribution)> OnAttributionChanged;
        std::function<void(bool isSuccess, std::string message)> OnSession;  ///< the session has started, or failed to
        std::function<void(bool isSuccess, std::string message)> OnEvent;    ///< an event was sent, or failed
        std::function<void(std::string link)> OnDeeplink;
    };
    struct Event {
        std::string Token;
        IAttributionManager::Parameters Parameters;
        std::optional<double> Revenue;
        std::string Currency;
    };

    virtual ~IAttributionService() = default;
    virtual void Start(Settings settings, Listener listener) = 0;
    virtual void Track(const Event& event) = 0;
    virtual void TrackAdRevenue(const AdRevenue& revenue) = 0;
    virtual std::string DeviceID() const = 0;
    virtual std::optional<Attribution> GetAttribution() const = 0;
    virtual void RequestAdvertID(std::function<void(std::string)> answer) = 0;
};

}  // namespace Core
