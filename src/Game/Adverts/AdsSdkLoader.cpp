/*
 * Starts the advert network during the game's setup and answers consent questions on its behalf.
 * Setup passes the account, the player's ID and the disabled ad units to the network, then waits
 * for it or for a timeout, whichever comes first. The consent methods hold no state of their own
 * and forward to the same network object.
 */
#include <ranges>

#include "Core/Basics/Constants.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Services/Consent/Consent.h"
#include "Engine/Device/Device.h"
#include "Game/Adverts/AdvertNetwork.h"
#include "Game/Adverts/AdvertRepository.h"

namespace Game {

/// The game's account with the advert network, and further parameters for the network's SDK.
class AdsSdkSettings final : public DataAsset {
    DESCRIBED(AdsSdkSettings)
public:
    std::string SDKKey;
    OrderedDictionary<std::string, std::string> ExtraParameters;
};
DESCRIBE(AdsSdkSettings) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/ads-sdk"});
    is.Stored<&AdsSdkSettings::SDKKey>("SDKKey");
    is.Stored<&AdsSdkSettings::ExtraParameters>("ExtraParameters");
}

/// Starts the advert network, which also manages the player's consent to adverts.
class AdsSdkLoader final : public Object, public IConsentProvider, public ISetupable {
    DESCRIBED(AdsSdkLoader)
    /// Waits for the network, but only for a limited time, so that the game always starts. No advert is ready before
    /// the network is.
    Task<bool> Setup() override {
        constexpr double Timeout = 10;
        Log::Info("[Advert] Starting the network");
        try {
            // The arguments are collected inside the try block, so an exception from reading them
            // is logged too and the setup goes on.
            const Task<> start = _network->Initialize({.SdkKey = _settings->SDKKey,
                                                       .UserID = _profile->UserID(),
                                                       .ExtraParameters = _settings->ExtraParameters,
                                                       .VerboseLogging = Current<Constants>().Admin,
                                                       .DisabledAdUnits = DisabledAdUnits()});
            // Ends with the first of the two. Nothing here stops the start after the 10 seconds,
            // so the network may still become ready later.
            co_await WhenAny({start, UnscaledDelay(Timeout)});
        } catch (const std::exception&) { Log::Exception(std::current_exception()); }
        // Asks the network itself, because the wait above doesn't tell which of the two has ended.
        Log::Info("[Advert] The network {}", _network->IsInitialized() ? "is ready" : "doesn't respond");
        co_return true;
    }
    // Splits the stored list at its commas: "a,b" gives two units and an empty text none. Blanks
    // are not trimmed, so "a, b" yields a second unit that begins with a blank.
    static std::vector<std::string> DisabledAdUnits() {
        std::vector<std::string> units;
        for (const auto unit : std::views::split(Current<Preferences>().GetText(AdvertRepository::DISABLED_KEY), ','))
            units.emplace_back(unit.begin(), unit.end());
        return units;
    }

    bool IsConsentRequired() const override { return _network->IsConsentRequired(); }
    bool HasUserConsent() const override { return _network->HasUserConsent(); }
    void SetUserConsent(bool isGiven) override { _network->SetUserConsent(isGiven); }
    Task<bool> ShowConsent() override {
        const bool isGiven = co_await _network->ShowConsent();
        Log::Info("[Advert] Answer to the network's consent dialog: {}", isGiven ? "consent" : "no consent");
        co_return isGiven;
    }

    // These are set by the Injected line below, and Setup uses them without a check.
    IAdvertNetwork* _network = nullptr;
    AdsSdkSettings* _settings = nullptr;
    ProfileManager* _profile = nullptr;
};
DESCRIBE(AdsSdkLoader) {
    is.A<IConsentProvider>();
    is.A<ISetupable>();
    is.Marked(Service{});
    // The profile must be set up first, because Setup reads the player's ID from it.
    is.Marked(SetupAttribute{.Grant = {SetupID::Consent, SetupID::Advert}, .Dependency = {SetupID::Profile}});
    is.Injected<&AdsSdkLoader::_network, &AdsSdkLoader::_settings, &AdsSdkLoader::_profile>();
}

}  // namespace Game
