#pragma once

#include <string>
#include <string_view>

#include "Core/Core.h"
#include "Engine/Assets/Assets.h"

namespace Core {

enum class BuildType { Development, Production, Admin };

/// What this build is, and what a test may pretend.
struct Constants {
#ifdef ADMIN_BUILD
    bool Admin = true;  ///< the tools of designers and testers are there
#else
    bool Admin = false;
#endif
    Core::BuildType BuildType = Admin ? Core::BuildType::Admin : Core::BuildType::Production;
    bool Release = true;
    bool Analytics = true;
    bool Editor = false;
    bool Debug = false;
    bool DebugLocales = false;
};

/// The facts of the build, "settings/build".
class BuildConstants final : public DataAsset {
    DESCRIBED(BuildConstants)
public:
    std::string Title;
    std::string ApplicationID;
    std::string ApplicationIDDev;  ///< of builds for development
    std::string ApplicationName;
    std::string ApplicationVersion;  ///< two to four numbers with points between them; "0.0" when it is left empty
    int BundleVersionCode = 1;
    std::string StaticUrl;  ///< where files lie that the game only reads
    std::string StaticUrlDev;
    std::string BuildFile;
    std::string BuildTime;  ///< the build writes these two into a file beside the program
    std::string Commit;     ///< empty without git

    static const BuildConstants& Get();

private:
    void OnLoaded() override;
    struct Loaded;
};

/// The device as servers and files know it.
class Device {
public:
    static constexpr std::string_view ANDROID = "Android", IOS = "iOS", AMAZON = "Amazon", UNDEFINED = "undefined",
                                      WIN = "Windows", MAC = "macOS", LNX = "Linux", WSA = "WSA", WEB = "Web";

    static std::string Platform();
    static bool Android() { return Platform() == ANDROID; }
    static bool Ios() { return Platform() == IOS; }
    static bool Amazon() { return Platform() == AMAZON; }
    static bool WindowsUniversal() { return Platform() == WSA; }
    static bool WebGL() { return Platform() == WEB; }
    static bool Mobile() { return Android() || Ios() || Amazon(); }
    static bool Standalone();
    static bool Editor() { return Current<Constants>().Editor; }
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
