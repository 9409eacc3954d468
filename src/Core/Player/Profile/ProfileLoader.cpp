#include "Core/Player/Profile/ProfileLoader.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Device/Constants.h"
#include "Core/Basics/Files/Persistence.h"
#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Json/RemoveBroken.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Device/Device.h"

namespace Core {

DESCRIBE(ProfileLoader) {
    is.A<ISetupable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {SetupID::Profile}});
    is.Injected<&ProfileLoader::_dispatcher, &ProfileLoader::_manager>();
    is.Injected<&ProfileLoader::_diagnostics>(Optional);
    is.Injected<&ProfileLoader::_initializers, &ProfileLoader::_migrations>();
}

class ProfileInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(ProfileInstaller)
    void InstallBindings(Container& container) override {
        container.BindAll<IProfileInitializer>();
        container.BindAll<IDataMigration>();
    }
};
DESCRIBE(ProfileInstaller) { is.A<IProjectInstaller>(); }

Task<bool> ProfileLoader::Setup() {
    std::shared_ptr<UserProfile> profile;
    try {
        profile = Load();
        if (profile)
            _manager->Initialize(profile);
        else
            profile = Create();
    } catch (const ForceWipeProgressException& error) {
        Log::Error(error.what());
        profile = Create();
        profile->SetInstallVersion(error.Version);
    }
    TimeMachine::SetTimelapse(profile->Timelapse());
    _manager->Save(false);
    if (_diagnostics) {
        _diagnostics->SetTags({{"Game.UserID", profile->UserID()},
                               {"Game.UserSeed", profile->UserSeed()},
                               {"Game.InstallVersion", profile->InstallVersion().ToString()}});
    }
    _dispatcher->Dispatch(SignalEvent(ProfileEventSignal::LOADED));
    co_return true;
}

Task<bool> ProfileLoader::Replace(JsonTree profile) {
    Read(profile, true);
    if (!co_await _manager->LockCheats()) co_return false;
    if (!Persistence::Save(UserProfile::FILE_NAME, Json::ToText(profile, true))) {
        _manager->UnlockCheats();
        throw std::runtime_error("The profile can't be written");
    }
    for (int number = 1; Persistence::Exists(KeptName(number)); ++number) Persistence::Delete(KeptName(number));
    co_return true;
}

std::string ProfileLoader::KeptName(int number) { return Persistence::KeptName(UserProfile::FILE_NAME, number); }
void ProfileLoader::KeepAside(const char* name) { Persistence::KeepAside(name, UserProfile::FILE_NAME); }

/// A file that the system lets nobody read may be whole, so nobody begins anew because of it. The backup is hardly
/// older: he plays on from there, and what he wins then is never put aside for the other one.
std::shared_ptr<UserProfile> ProfileLoader::Load() const {
    std::shared_ptr<UserProfile> profile;
    std::exception_ptr unreadable;
    for (const char* name : {UserProfile::FILE_NAME, ProfileManager::BACKUP_NAME}) {
        try {
            const auto text = ReadFile(Persistence::FullPath(name));
            if (text) profile = Read(ParseJson(*text), true);
        } catch (const ForceWipeProgressException&) { throw; } catch (const std::system_error& error) {
            Log::Error(fmt::format("[Profile] {} can't be read: {}", name, error.what()));
            unreadable = std::current_exception();
        } catch (const std::exception& error) {
            Log::Error(fmt::format("[Profile] {} is damaged: {}", name, error.what()));
            KeepAside(name);
        }
        if (!profile) continue;
        if (unreadable) Persistence::Move(UserProfile::FILE_NAME, UNREADABLE_NAME, true);
        if (const auto returned = FindKept(profile->Timespend(), true)) {
            KeepAside(name);
            return returned;
        }
        return profile;
    }
    if (unreadable) std::rethrow_exception(unreadable);
    profile = FindKept(-1, true);
    return profile ? profile : FindKept(-1, false);
}

/// Of the files that were kept aside, the one with the longest play time, when it is longer than this. A migration that
/// failed in an earlier version may work in this one.
std::shared_ptr<UserProfile> ProfileLoader::FindKept(int64_t timespend, bool isWhole) const {
    std::shared_ptr<UserProfile> best;
    for (int number = 1; Persistence::Exists(KeptName(number)); ++number) {
        try {
            const auto profile = Read(ParseJson(ReadFile(Persistence::FullPath(KeptName(number))).value()), isWhole);
            if (profile->Timespend() <= timespend) continue;
            timespend = profile->Timespend();
            best = profile;
        } catch (const std::exception& error) {
            if (timespend < 0 && dynamic_cast<const std::system_error*>(&error)) throw;  // it may be all he has
            Log::Info(fmt::format("[Profile] {} can't be read: {}", KeptName(number), error.what()));
        }
    }
    return best;
}

/// Brings a profile up to this version. What can't be read makes it fail, unless some of it may be missing.
std::shared_ptr<UserProfile> ProfileLoader::Read(JsonTree json, bool isWhole) const {
    constexpr const char* VersionKey = "CurrentVersion";
    Log::Info("[Migration] Json Migration Started");
    Version stored(Device::Version());
    try {
        if (!json.is_object() || !json.contains(VersionKey))
            throw JsonException("[Migration] Json Migration: CurrentVersion does NOT exist");
        JsonForm<Version>::Read(json[VersionKey], stored, {});
        if (isWhole && !json["Records"].is_object()) throw JsonException("There are no records in this profile");
    } catch (const JsonException&) {
        if (isWhole || !json.is_object() || !json.contains("Records")) throw;
        json[VersionKey] = stored.ToString();  // a damage is likelier than an update
    }

    std::vector<IDataMigration*> migrations = _migrations;
    std::ranges::sort(migrations, {}, [](const IDataMigration* migration) { return migration->Version(); });
    for (IDataMigration* migration : migrations) {
        if (migration->Version() <= stored) continue;
        Log::Info(fmt::format("[Migration] Json Migration: Migrate for {}", migration->Version().ToString()));
        migration->MigrateJson(json);
    }
    Log::Info("[Migration] Json Migration Complete");

    std::shared_ptr<UserProfile> profile;
    while (!profile) {
        try {
            const auto fresh = std::make_shared<UserProfile>();
            JsonForm<UserProfile>::Read(json, *fresh, {.rejectsBrokenRecords = isWhole});
            profile = fresh;
        } catch (const JsonException& error) {
            if (isWhole || !RemoveBroken(json, error.Path())) throw;
            Log::Error(fmt::format("[Profile] {} is lost: {}", error.Path(), error.Message()));
        }
    }
    Log::Info(
        fmt::format("[Migration] Data Migration Started. Current version: {}", profile->CurrentVersion().ToString()));
    for (IDataMigration* migration : migrations) {
        if (migration->Version() > profile->CurrentVersion()) migration->Migrate(*profile);
    }
    const Version current(Device::Version());
    if (profile->CurrentVersion() < current) {
        Log::Info(fmt::format("[Migration] Data Migration: {} -> {}", profile->CurrentVersion().ToString(),
                              current.ToString()));
        profile->SetCurrentVersion(current);
    }
    Log::Info("[Migration] Data Migration Complete");
    return profile;
}

std::shared_ptr<UserProfile> ProfileLoader::Create() const {
    const auto profile =
        std::make_shared<UserProfile>(Current<Preferences>().GetText(UserProfile::ID_KEY, Device::UserID()));
    _manager->Initialize(profile);
    try {
        for (IProfileInitializer* initializer : _initializers) initializer->Initialize();
    } catch (...) {
        _manager->Initialize(nullptr);  // a player who lacks his first coins must not be saved
        throw;
    }
    return profile;
}

}  // namespace Core
