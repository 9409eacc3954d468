#include "Core/Player/Profile/ProfileLoader.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Device/Constants.h"
#include "Core/Basics/Files/Persistence.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Device/Device.h"

namespace Core {

DESCRIBE(ProfileLoader) {
    is.A<ISetupable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {SetupID::Profile}});
    is.Injected<&ProfileLoader::_dispatcher>();
    is.Injected<&ProfileLoader::_manager>();
    is.Injected<&ProfileLoader::_diagnostics>(Optional);
    is.Injected<&ProfileLoader::_initializers>();
    is.Injected<&ProfileLoader::_migrations>();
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

std::shared_ptr<UserProfile> ProfileLoader::Load() const {
    std::vector<const char*> damaged;
    for (const char* name : {UserProfile::FILE_NAME, ProfileManager::BACKUP_NAME}) {
        try {
            const auto text = ReadFile(Persistence::FullPath(name));
            if (text) return Read(ParseJson(*text));
        } catch (const ForceWipeProgressException&) { throw; } catch (const std::exception& error) {
            Log::Error(fmt::format("[Profile] {} is damaged: {}", name, error.what()));
            const bool isAside =
                name == std::string_view(UserProfile::FILE_NAME) && Persistence::Move(name, DAMAGED_NAME, true);
            damaged.push_back(isAside ? DAMAGED_NAME : name);
        }
    }
    for (const char* name : damaged) {
        if (auto profile = Rescue(name)) return profile;
    }
    return nullptr;
}

/// Leaves out what can't be read, record by record. Null when there is more wrong than that.
std::shared_ptr<UserProfile> ProfileLoader::Rescue(const char* name) const {
    constexpr std::string_view Records = "Records.";
    try {
        for (JsonTree json = ParseJson(Persistence::Load(name).value_or(""));;) {
            try {
                return Read(json);
            } catch (const JsonException& error) {
                if (!error.Path().starts_with(Records)) throw;
                const std::string record = error.Path().substr(
                    Records.size(), error.Path().find_first_of(".[", Records.size()) - Records.size());
                if (json["Records"].erase(record) == 0) throw;
                Log::Error(fmt::format("[Profile] {} is lost", record));
            }
        }
    } catch (const std::exception&) { return nullptr; }
}

std::shared_ptr<UserProfile> ProfileLoader::Read(JsonTree json) const {
    if (!json.is_object() || !json.contains("CurrentVersion")) {
        throw JsonException("[Migration] Json Migration: CurrentVersion does NOT exist");
    }
    std::vector<IDataMigration*> migrations = _migrations;
    std::ranges::sort(migrations, {}, [](const IDataMigration* migration) { return migration->Version(); });

    Version stored;
    JsonForm<Version>::Read(json["CurrentVersion"], stored, {});
    for (IDataMigration* migration : migrations) {
        if (migration->Version() > stored) migration->MigrateJson(json);
    }

    const auto profile = std::make_shared<UserProfile>();
    JsonForm<UserProfile>::Read(json, *profile, {});
    for (IDataMigration* migration : migrations) {
        if (migration->Version() > profile->CurrentVersion()) migration->Migrate(*profile);
    }
    const Version current(Device::Version());
    if (profile->CurrentVersion() < current) {
        Log::Info(fmt::format("[Migration] Data Migration: {} -> {}", profile->CurrentVersion().ToString(),
                              current.ToString()));
        profile->SetCurrentVersion(current);
    }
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
