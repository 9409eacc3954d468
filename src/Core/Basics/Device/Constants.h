#pragma once

#include <string>

#include "Core/Core.h"
#include "Engine/Assets/Assets.h"

namespace Core {

/// What this build is, and what a test may pretend.
struct Constants {
#ifdef ADMIN_BUILD
    bool Admin = true;  ///< the tools of designers and testers are there
#else
    bool Admin = false;
#endif
    bool Release = true;
    bool Analytics = true;
    bool Editor = false;
    bool Debug = false;
};

/// The facts of the build, "settings/build".
class BuildConstants final : public DataAsset {
    DESCRIBED(BuildConstants)
public:
    std::string Title;
    std::string ApplicationID;
    std::string ApplicationName;
    std::string ApplicationVersion;  ///< two to four numbers with points between them; "0.0" when it is left empty
    int BundleVersionCode = 1;
    std::string BuildTime;
    std::string Commit;

    static const BuildConstants& Get();

private:
    void OnLoaded() override {
        if (ApplicationVersion.empty()) ApplicationVersion = "0.0";
    }
    struct Loaded;
};

/// The device as servers and files know it.
class Device {
public:
    static std::string Platform();
    static bool Mobile();
    static std::string Version() { return BuildConstants::Get().ApplicationVersion; }
    static int VersionCode() { return BuildConstants::Get().BundleVersionCode; }
    static bool IsNetworkReachable();

    /// Made at the first start, and kept.
    static std::string UserID();
    static std::string VendorID() { return UserID(); }

    /// How the services of attribution and advertising know the device; empty until they say it.
    static std::string& AttributionID() { return Current<Identifiers>().attribution; }
    static std::string& AdvertID() { return Current<Identifiers>().advert; }

private:
    struct Identifiers {
        std::string attribution;
        std::string advert;
    };
};

}  // namespace Core
