#pragma once

#include <string>
#include <vector>

#include "Core/Core.h"
#include "Engine/Assets/Assets.h"

namespace Core {

/// Stores the player's consent for the adverts, and knows where it is required. Its implementation grants
/// `SetupID::Consent` once it can answer.
class IConsentProvider {
public:
    virtual ~IConsentProvider() = default;
    virtual bool IsConsentRequired() const = 0;  ///< in the player's country
    virtual bool HasUserConsent() const = 0;
    virtual void SetUserConsent(bool isGiven) = 0;
    virtual bool AppTracking() const { return false; }  ///< whether the operating system asks the player, too

    /// Asks the player with a form of its own, if it has one. The result is whether they consented there.
    virtual Task<bool> ShowConsent() = 0;
};

/// The player's consent to analytics and adverts.
class IConsentManager {
public:
    virtual ~IConsentManager() = default;
    virtual bool IsConsentRequired() const = 0;
    virtual void ShowPrivacy() = 0;  ///< opens the privacy policy in the browser
    virtual void ShowConsent() = 0;  ///< asks the player again
};

/// The settings in "settings/consent".
class ConsentSettings final : public DataAsset {
    DESCRIBED(ConsentSettings)
public:
    std::string LegalURL;                ///< the publisher's privacy policy; if empty, the page in `assets/privacy`
    std::vector<std::string> Countries;  ///< where players must be asked, such as "DE"
};

}  // namespace Core
