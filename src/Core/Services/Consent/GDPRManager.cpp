#include "Core/Services/Consent/GDPRManager.h"

#include "Core/Basics/Device/Constants.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Services/Consent/GDPRWindow.h"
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
    is.Injected<&GDPRManager::_profile, &GDPRManager::_windows, &GDPRManager::_settings>();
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

/// Ends when the window has gone, so that the next screen doesn't cut it off.
Task<bool> GDPRManager::Ask() {
    Log::Info("[Consent] Ingame - Show Window");
    const auto window = _windows->Show(std::make_shared<GDPRWindowModel>());
    const bool isAccepted = co_await window->Wait();
    co_await WaitUntil([window] { return window->HideCompletion().HasEnded(); });
    co_return isAccepted;
}

/// Where the provider's form fails, the game has one of its own.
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

void GDPRManager::ShowPrivacy() { Current<Native>().OpenAddress(_settings->LegalURL); }

}  // namespace Core
