/*
 * Describes the stored members of the build facts, loads them on demand, and answers device
 * questions from engine services. Only the user ID is written back, to the preferences.
 */
#include "Core/Basics/Device/Constants.h"

#include "Engine/Device/Device.h"

namespace Core {

DESCRIBE(BuildConstants) {
    is.A<DataAsset>();
    is.Stored<&BuildConstants::Title>("Title");
    is.Stored<&BuildConstants::ApplicationID>("ApplicationID");
    is.Stored<&BuildConstants::ApplicationName>("ApplicationName");
    is.Stored<&BuildConstants::ApplicationVersion>("ApplicationVersion");
    is.Stored<&BuildConstants::BundleVersionCode>("BundleVersionCode");
    is.Stored<&BuildConstants::BuildTime>("BuildTime");
    is.Stored<&BuildConstants::Commit>("Commit");
}

// Owns a share of the asset; references from `Get` depend on it.
struct BuildConstants::Loaded {
    std::shared_ptr<const BuildConstants> asset = Current<Assets>().Load<const BuildConstants>("settings/build");
};

const BuildConstants& BuildConstants::Get() { return *Current<Loaded>().asset; }

std::string Device::Platform() { return Current<DeviceFacts>().platform; }
bool Device::Mobile() { return Current<DeviceFacts>().isMobile; }
bool Device::IsNetworkReachable() { return Current<Network>().IsReachable(); }

std::string Device::UserID() {
    constexpr const char* Key = "System.Device.ID";
    Preferences& preferences = Current<Preferences>();
    // An ID is made only if the key is absent, so an existing entry is never replaced, even if it
    // is empty.
    if (!preferences.Has(Key)) preferences.Set(Key, Current<Chance>().NewGuid());
    return preferences.GetText(Key);
}

}  // namespace Core
