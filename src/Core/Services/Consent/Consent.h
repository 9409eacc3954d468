#pragma once

#include <string>
#include <vector>

#include "Core/Core.h"
#include "Engine/Assets/Assets.h"

namespace Core {

/// Who must know whether the player consents: the adverts. It grants `SetupID::Consent` when it can answer.
class IConsentProvider {
public:
    virtual ~IConsentProvider() = default;
    virtual bool IsConsentRequired() const = 0;  ///< where the player is
    virtual bool HasUserConsent() const = 0;
    virtual void SetUserConsent(bool isGiven) = 0;
    virtual bool AppTracking() const { return false; }  ///< the system asks him as well

    /// Asks with a form of its own, if it has one. Ends with whether he has consented there.
    virtual Task<bool> ShowConsent() = 0;
};

/// The player's consent to being measured and advertised to.
class IConsentManager {
public:
    virtual ~IConsentManager() = default;
    virtual bool IsConsentRequired() const = 0;
    virtual void ShowPrivacy() = 0;  ///< the privacy policy, in his browser
    virtual void ShowConsent() = 0;  ///< asks him once more
};

/// "settings/consent"
class ConsentSettings final : public DataAsset {
    DESCRIBED(ConsentSettings)
public:
    std::string LegalURL;                ///< the privacy policy
    std::vector<std::string> Countries;  ///< whose players must be asked: "DE"
};

}  // namespace Core
