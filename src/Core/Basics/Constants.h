#pragma once

#include <string>
#include <string_view>

#include "Core/Core.h"
#include "Engine/Assets/Assets.h"

namespace Core {

enum class BuildType { Development, Production, Admin };

/// The kind of this build. Tests may change it.
struct Constants {
#ifdef ADMIN_BUILD
    bool Admin = true;  ///< includes the tools for designers and testers
#else
    bool Admin = false;
#endif
    Core::BuildType BuildType = Admin ? Core::BuildType::Admin : Core::BuildType::Production;
    bool Release = true;
    bool Analytics = true;
    bool Editor = false;
    bool Debug = false;  ///< enables more checks and logs, and makes saves readable
    bool DebugLocales = false;
};

/// Facts about the build, from "settings/build".
class BuildConstants final : public DataAsset {
    DESCRIBED(BuildConstants)
public:
    std::string Title;
    std::string ApplicationID;
    std::string ApplicationIDDev;  ///< for development builds
    std::string ApplicationName;
    std::string ApplicationVersion;  ///< two to four numbers, separated by dots; "0.0" if it is left empty
    int BundleVersionCode = 1;
    std::string StaticUrl;  ///< address of files that the game only reads
    std::string StaticUrlDev;
    std::string BuildFile;
    std::string BuildTime;  ///< this and `Commit` are read from a file that the build writes beside the program
    std::string Commit;     ///< empty if the build had no git

    static const BuildConstants& Get();

private:
    void OnLoaded() override;
    struct Loaded;
};

/// The device, as servers and files identify it.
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

    /// Returns a random ID that is created at the first start and then stored.
    static std::string UserID();
    static std::string VendorID() { return UserID(); }

    /// The IDs by which attribution and advertising services identify the device. Empty until the services provide
    /// them.
    static std::string& AttributionID() { return Current<Identifiers>().Attribution; }
    static std::string& AdvertID() { return Current<Identifiers>().Advert; }

private:
    struct Identifiers {
        std::string Attribution;
        std::string Advert;
    };
};

}  // namespace Core
