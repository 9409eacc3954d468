#pragma once

#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Screens/Windows/Alert.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Services/Consent/Consent.h"
#include "Core/Texts/ILocalizationManager.h"

namespace Core {

enum class ConsentState { Unknown, AcceptanceRequired, DoesNotApply, Accepted };

class GDPRProfile final : public ProfileRecord {
    DESCRIBED(GDPRProfile)
public:
    ConsentState State() const { return _state; }

    /// Has no effect once the player has consented.
    void SetState(ConsentState state) {
        if (_state != ConsentState::Accepted) Set(_state, state);
    }

private:
    ConsentState _state = ConsentState::AcceptanceRequired;
};

/// Asks new players for their consent where it is required. The start of the game waits for the answer, and so do
/// analytics and adverts.
class GDPRManager final : public Object, public IConsentManager, public ISetupable {
    DESCRIBED(GDPRManager)
public:
    Task<bool> Setup() override;
    bool IsConsentRequired() const override;
    void ShowPrivacy() override { OpenPrivacy().Forget(); }
    void ShowConsent() override { AskAgain().Forget(); }

private:
    GDPRProfile& Record() const { return _profile->Get<GDPRProfile>(); }
    Task<bool> Ask();
    Task<> AskAgain();
    void Accept();
    Task<> OpenPrivacy();
    std::string PrivacyPage() const;
    void RemoveConsent();

    ProfileManager* _profile = nullptr;
    WindowManager* _windows = nullptr;
    AlertManager* _alerts = nullptr;
    ILocalizationManager* _texts = nullptr;
    ConsentSettings* _settings = nullptr;
    IConsentProvider* _provider = nullptr;
};

}  // namespace Core
