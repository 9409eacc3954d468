#include "Core/Player/Profile/ProfileLoader.h"

#include <algorithm>

#include "Core/Basics/Constants.h"
#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Json/RemoveBroken.h"
#include "Core/Basics/Persistence.h"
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
        Log::Error("{}", error.what());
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
    for (int number = 1; Persistence::Exists(BrokenName(number)); ++number) Persistence::Delete(BrokenName(number));
    co_return true;
}

std::string ProfileLoader::BrokenName(int number) { return Persistence::BrokenName(UserProfile::FILE_NAME, number); }
void ProfileLoader::RenameBroken(const char* name) { Persistence::RenameBroken(name, UserProfile::FILE_NAME); }

namespace {

/// Returns the version that last saved a profile. If it is unreadable, throws with `isStrict`; otherwise sets it to
/// this version, since damage is likelier than an update.
Version FindVersion(JsonTree& json, bool isStrict) {
    constexpr const char* VersionKey = "CurrentVersion";
    Version version(Device::Version());
    try {
        if (!json.is_object() || !json.contains(VersionKey))
            throw JsonException("[Migration] Json Migration: CurrentVersion does NOT exist");
        JsonForm<Version>::Read(json[VersionKey], version, {});
    } catch (const JsonException&) {
        if (isStrict || !json.is_object() || !json.contains("Records")) throw;
        json[VersionKey] = version.ToString();
    }
    return version;
}

/// Parses a profile. With `isStrict`, throws if a part of it is unreadable; otherwise removes that part.
std::shared_ptr<UserProfile> Parse(JsonTree json, bool isStrict) {
    while (true) {
        try {
            const auto profile = std::make_shared<UserProfile>();
            JsonForm<UserProfile>::Read(json, *profile, {.rejectsBrokenRecords = isStrict});
            return profile;
        } catch (const JsonException& error) {
            if (isStrict || !RemoveBroken(json, error.Path())) throw;
            Log::Error("[Profile] {} can't be read and is dropped: {}", error.Path(), error.Message());
        }
    }
}

}  // namespace

/// Returns null for a new player. A file that the operating system cannot read may be intact, so it never leads to a
/// new profile. The player continues with the backup, which is hardly older, and the unreadable file is moved away, so
/// that it never replaces their later progress.
std::shared_ptr<UserProfile> ProfileLoader::Load() const {
    std::shared_ptr<UserProfile> profile;
    std::exception_ptr unreadable;
    for (const char* name : {UserProfile::FILE_NAME, ProfileManager::BACKUP_NAME}) {
        try {
            const auto text = ReadFile(Persistence::FullPath(name));
            if (text) profile = Read(ParseJson(*text), true);
        } catch (const ForceWipeProgressException&) { throw; } catch (const std::system_error& error) {
            Log::Error("[Profile] {} can't be read: {}", name, error.what());
            unreadable = std::current_exception();
        } catch (const std::exception& error) {
            Log::Error("[Profile] {} is damaged: {}", name, error.what());
            RenameBroken(name);
        }
        if (!profile) continue;
        if (unreadable) Persistence::Move(UserProfile::FILE_NAME, UNREADABLE_NAME, true);
        if (const auto recovered = FindRecoverable(profile->Timespend(), true)) {
            RenameBroken(name);
            return recovered;
        }
        return profile;
    }
    if (unreadable) std::rethrow_exception(unreadable);
    profile = FindRecoverable(-1, true);
    return profile ? profile : FindRecoverable(-1, false);
}

/// Returns the profile with the longest play time among the files kept aside, or null if none exceeds `timespend`. A
/// migration that failed in an earlier version may succeed in this one.
std::shared_ptr<UserProfile> ProfileLoader::FindRecoverable(int64_t timespend, bool isStrict) const {
    std::shared_ptr<UserProfile> best;
    for (int number = 1; Persistence::Exists(BrokenName(number)); ++number) {
        try {
            const auto profile = Read(ParseJson(ReadFile(Persistence::FullPath(BrokenName(number))).value()), isStrict);
            if (profile->Timespend() <= timespend) continue;
            timespend = profile->Timespend();
            best = profile;
        } catch (const std::exception& error) {
            if (timespend < 0 && dynamic_cast<const std::system_error*>(&error)) throw;  // it may be the only profile
            Log::Info("[Profile] {} can't be read: {}", BrokenName(number), error.what());
        }
    }
    return best;
}

/// Parses a profile as `Parse` does, and migrates it to this version.
std::shared_ptr<UserProfile> ProfileLoader::Read(JsonTree json, bool isStrict) const {
    std::vector<IDataMigration*> migrations = _migrations;
    std::ranges::sort(migrations, {}, [](const IDataMigration* migration) { return migration->Version(); });

    Log::Info("[Migration] Json Migration Started");
    const Version stored = FindVersion(json, isStrict);
    if (isStrict && !json["Records"].is_object()) throw JsonException("There are no records in this profile");
    for (IDataMigration* migration : migrations) {
        if (migration->Version() <= stored) continue;
        Log::Info("[Migration] Json Migration: Migrate for {}", migration->Version().ToString());
        migration->MigrateJson(json);
    }
    Log::Info("[Migration] Json Migration Complete");

    const std::shared_ptr<UserProfile> profile = Parse(std::move(json), isStrict);
    Log::Info("[Migration] Data Migration Started. Current version: {}", profile->CurrentVersion().ToString());
    for (IDataMigration* migration : migrations) {
        if (migration->Version() > profile->CurrentVersion()) migration->Migrate(*profile);
    }
    const Version current(Device::Version());
    if (profile->CurrentVersion() < current) {
        Log::Info("[Migration] Data Migration: {} -> {}", profile->CurrentVersion().ToString(), current.ToString());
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
        _manager->Initialize(nullptr);  // a profile without the initial items must not be saved
        throw;
    }
    return profile;
}

}  // namespace Core
