/*
 * Loads the facts about the build from an asset and answers questions about the device.
 * `BuildConstants::Get` reaches the asset through a shared `Loaded` object. `OnLoaded` then
 * completes the stored members with a default version and with the stamp file beside the program.
 * The device functions ask engine services at each call and keep no state here.
 */
#include "Core/Basics/Constants.h"

#include <fstream>

#include "Core/Basics/Version.h"
#include "Engine/Basics/Strings.h"
#include "Engine/Device/Device.h"

namespace Core {

namespace {

/// A version as text, checked when it is read: an invalid one would make every player's profile unreadable.
struct VersionText : JsonForm<std::string> {
    static void Read(const JsonTree& json, std::string& text, const JsonMode& mode) {
        JsonForm<std::string>::Read(json, text, mode);
        Version version;
        // The parsed version is discarded; parsing serves only as the check. Empty text passes,
        // because `OnLoaded` replaces it with "0.0".
        if (!text.empty()) JsonForm<Version>::Read(json, version, mode);
    }
};

}  // namespace

DESCRIBE(BuildConstants) {
    is.A<DataAsset>();
    is.Stored<&BuildConstants::Title>("Title");
    is.Stored<&BuildConstants::ApplicationID>("ApplicationID");
    is.Stored<&BuildConstants::ApplicationIDDev>("ApplicationIDDev");
    is.Stored<&BuildConstants::ApplicationName>("ApplicationName");
    is.Stored<&BuildConstants::ApplicationVersion, VersionText>("ApplicationVersion");
    is.Stored<&BuildConstants::BundleVersionCode>("BundleVersionCode");
    is.Stored<&BuildConstants::StaticUrl>("StaticUrl");
    is.Stored<&BuildConstants::StaticUrlDev>("StaticUrlDev");
    is.Stored<&BuildConstants::BuildFile>("BuildFile");
    is.Stored<&BuildConstants::BuildTime>("BuildTime");
    is.Stored<&BuildConstants::Commit>("Commit");
}

void BuildConstants::OnLoaded() {
    if (ApplicationVersion.empty()) ApplicationVersion = "0.0";
    std::error_code failure;
    // For a program `/opt/game`, this opens `/opt/game.stamp`. The error code keeps a failed link
    // lookup from throwing.
    std::ifstream stamp(std::filesystem::read_symlink("/proc/self/exe", failure).replace_extension(".stamp"));
    // Reads two words separated by whitespace, so the time itself must not contain a space.
    // Without a readable file, both members keep their stored values.
    stamp >> BuildTime >> Commit;
}

// Holds the shared pointer, so that the reference returned by `Get` stays valid as long as this
// object lives.
struct BuildConstants::Loaded {
    std::shared_ptr<const BuildConstants> Asset = Current<Assets>().Load<const BuildConstants>("settings/build");
};

const BuildConstants& BuildConstants::Get() { return *Current<Loaded>().Asset; }

std::string Device::Platform() { return Current<DeviceFacts>().platform; }
bool Device::Standalone() {
    const std::string platform = Platform();
    return platform == WIN || platform == MAC || platform == LNX || platform == WSA;
}
bool Device::IsNetworkReachable() { return Current<Network>().IsReachable(); }

std::string Device::UserID() {
    constexpr const char* Key = "System.Device.ID";
    Preferences& preferences = Current<Preferences>();
    // A blank stored ID counts as missing and is replaced. Otherwise the ID stays the same between
    // calls.
    if (IsBlank(preferences.GetText(Key))) preferences.Set(Key, Current<Chance>().NewGuid());
    return preferences.GetText(Key);
}

}  // namespace Core
