#include <ranges>

#include "Core/Basics/Device/Constants.h"
#include "Core/Services/Consent/Consent.h"
#include "Engine/Device/Device.h"
#include "Game/Adverts/AdvertManager.h"

namespace Game {

/// Starts the advert network, which also knows whether the player consents to being advertised to.
class AdsSdkLoader final : public Object, public IConsentProvider, public ISetupable {
    DESCRIBED(AdsSdkLoader)
    /// The game doesn't wait for ever: as long as the network is not ready, no advert is.
    Task<bool> Setup() override {
        constexpr double Patience = 10;
        Log::Info("[Advert] The network starts");
        co_await WhenAny(
            {_network->Initialize({_settings->SDKKey, Device::UserID(), DisabledAdUnits()}), UnscaledDelay(Patience)});
        Log::Info(_network->IsInitialized() ? "[Advert] The network is ready" : "[Advert] The network keeps silent");
        co_return true;
    }
    static std::vector<std::string> DisabledAdUnits() {
        std::vector<std::string> units;
        for (const auto unit : std::views::split(Current<Preferences>().GetText(AdvertManager::DISABLED_KEY), ','))
            units.emplace_back(unit.begin(), unit.end());
        return units;
    }

    bool IsConsentRequired() const override { return _network->IsConsentRequired(); }
    bool HasUserConsent() const override { return _network->HasUserConsent(); }
    void SetUserConsent(bool isGiven) override { _network->SetUserConsent(isGiven); }
    Task<bool> ShowConsent() override { return _network->ShowConsent(); }

    IAdvertNetwork* _network = nullptr;
    AdvertSettings* _settings = nullptr;
};
DESCRIBE(AdsSdkLoader) {
    is.A<IConsentProvider>();
    is.A<ISetupable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {SetupID::Consent, SetupID::Advert}, .Dependency = {SetupID::Profile}});
    is.Injected<&AdsSdkLoader::_network, &AdsSdkLoader::_settings>();
}

}  // namespace Game
