#include "Core/Services/Consent/GDPRManager.h"

#include "Core/Basics/Constants.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Services/Consent/GDPRWindow.h"
#include "Engine/Basics/Strings.h"
#include "Engine/Native/Native.h"

namespace Core {

DESCRIBE(ConsentSettings) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/consent"});
    is.Stored<&ConsentSettings::LegalURL>("LegalURL");
    is.Stored<&ConsentSettings::Countries>("Countries");
}
DESCRIBE(GDPRProfile) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&GDPRProfile::_state>("State");
}
DESCRIBE(GDPRManager) {
    is.A<IConsentManager>();
    is.A<ISetupable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {SetupID::GDPR},
                             .Dependency = {SetupID::Profile, SetupID::Consent, SetupID::Localization}});
    is.Injected<&GDPRManager::_profile, &GDPRManager::_windows, &GDPRManager::_alerts, &GDPRManager::_texts,
                &GDPRManager::_settings>();
    is.Injected<&GDPRManager::_provider>(Optional);
    is.On<&GDPRManager::RemoveConsent>(ApplicationEventSignal::CLEANUP);
}

Task<bool> GDPRManager::Setup() {
    const ConsentState state = Record().State();
    if (state == ConsentState::DoesNotApply || state == ConsentState::Accepted) co_return true;
    if (_provider && !_provider->IsConsentRequired()) co_return true;
    const bool isGiven = _provider && _provider->HasUserConsent();
    if (!isGiven && !co_await Ask()) co_return false;
    Accept();
    co_return true;
}

void GDPRManager::Accept() {
    if (_provider) _provider->SetUserConsent(true);
    Record().SetState(ConsentState::Accepted);
}

/// Completes after the window has closed, so that the next screen does not interrupt it.
Task<bool> GDPRManager::Ask() {
    Log::Info("[Consent] Ingame - Show Window");
    const auto window = _windows->Show(std::make_shared<GDPRWindowModel>());
    const bool isAccepted = co_await window->Wait();
    co_await WaitUntil([window] { return window->HideCompletion().HasEnded(); });
    co_return isAccepted;
}

/// Asks with the provider's form. If that fails or brings no consent, asks with the game's own window.
Task<> GDPRManager::AskAgain() {
    bool isGiven = false;
    try {
        isGiven = _provider && _provider->IsConsentRequired() && co_await _provider->ShowConsent();
    } catch (const std::exception&) { Log::Exception(std::current_exception()); }
    if (isGiven || co_await Ask()) Accept();
}

void GDPRManager::RemoveConsent() {
    if (_provider) _provider->SetUserConsent(false);
}

bool GDPRManager::IsConsentRequired() const { return Device::Mobile() && _provider && _provider->IsConsentRequired(); }

/// Opens the privacy policy. If that fails, copies its address, so that the player can open it elsewhere.
Task<> GDPRManager::OpenPrivacy() {
    Native& native = Current<Native>();
    const std::string& url = _settings->LegalURL;
    const std::string page = url.empty() ? PrivacyPage() : url;
    if (co_await (url.empty() ? native.OpenFile(page) : native.OpenAddress(page))) co_return;
    native.SetClipboard(page);
    co_await _alerts->ShowAlert(std::make_shared<AlertOverlayModel>("accept.terms.no-browser"));
}

/// Returns the path of the page that comes with the game, in the player's language or otherwise in English.
std::string GDPRManager::PrivacyPage() const {
    const std::string folder = "privacy/";
    const Assets& assets = Current<Assets>();
    const Assets::Entry* page = assets.Find(folder + ToLower(EnumToText(_texts->Locale())));
    if (!page) page = assets.Find(folder + "en");
    return page ? page->file.string() : "";
}

}  // namespace Core
