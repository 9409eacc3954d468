#pragma once

#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Services/Consent/Consent.h"

namespace Core {

enum class ConsentState { Unknown, AcceptanceRequired, DoesNotApply, Accepted };

class GDPRProfile final : public ProfileRecord {
    DESCRIBED(GDPRProfile)
public:
    ConsentState State() const { return _state; }

    /// A consent that was given stays.
    void SetState(ConsentState state) {
        if (_state != ConsentState::Accepted) Set(_state, state);
    }

private:
    ConsentState _state = ConsentState::AcceptanceRequired;
};

/// Asks a new player for his consent where that is required. The start waits for his answer, and so does everything
/// that measures or advertises.
class GDPRManager final : public Object, public IConsentManager, public ISetupable {
    DESCRIBED(GDPRManager)
public:
    Task<bool> Setup() override;
    bool IsConsentRequired() const override;
    void ShowPrivacy() override;
    void ShowConsent() override { AskAgain().Forget(); }

private:
    GDPRProfile& Record() const { return _profile->Get<GDPRProfile>(); }
    Task<bool> Ask();
    Task<> AskAgain();
    void Accept();
    void RemoveConsent();

    ProfileManager* _profile = nullptr;
    WindowManager* _windows = nullptr;
    ConsentSettings* _settings = nullptr;
    IConsentProvider* _provider = nullptr;
};

}  // namespace Core
