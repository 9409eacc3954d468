/*
 * Keeps the player's answer as a number in Preferences and looks up their country in the settings.
 * Setup completes at once, because nothing has to load first, and so grants what GDPRManager
 * depends on before it asks.
 */
#include <algorithm>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Services/Consent/Consent.h"
#include "Engine/Device/Device.h"

namespace Core {

DESCRIBE(ConsentSettings) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/consent"});
    is.Stored<&ConsentSettings::LegalURL>("LegalURL");
    is.Stored<&ConsentSettings::Countries>("Countries");
}

/// Answers for the adverts as long as there are none.
class ConsentProvider final : public Object, public IConsentProvider, public ISetupable {
    DESCRIBED(ConsentProvider)
    static constexpr const char* KEY = "System.Consent";

    bool IsConsentRequired() const override {
        // The country must match an entry exactly: with "DE" in the list, "de" is not found. An
        // empty list requires consent nowhere.
        return std::ranges::find(_settings->Countries, Current<DeviceFacts>().country) != _settings->Countries.end();
    }
    bool HasUserConsent() const override { return Current<Preferences>().GetNumber(KEY) != 0; }
    void SetUserConsent(bool isGiven) override { Current<Preferences>().Set(KEY, int64_t{isGiven}); }
    // Without a form the result is false, so GDPRManager::AskAgain goes on to the game's own
    // window.
    Task<bool> ShowConsent() override { return Done(false); }
    Task<bool> Setup() override { return Done(true); }

    ConsentSettings* _settings = nullptr;
};
DESCRIBE(ConsentProvider) {
    is.A<IConsentProvider>();
    is.A<ISetupable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {SetupID::Consent}});
    is.Injected<&ConsentProvider::_settings>();
}

}  // namespace Core
