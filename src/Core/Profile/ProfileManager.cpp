/*
 * Loads the player's profile during setup, keeps it in memory and writes it back on a worker
 * thread. `ProfileLoader` tries the main file, then the backup, then makes a new profile, and the
 * manager holds the result before `LOADED` is dispatched. From then on `LateTick` decides when a
 * save is due, and `Save` takes a JSON snapshot on the calling thread for one worker at a time to
 * write. The two threads share only `_isWriting`, `_hasFailed` and `_failure`.
 */
#include "Core/Profile/ProfileManager.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Device/Constants.h"
#include "Core/Files/Persistence.h"
#include "Core/Json/Json.h"
#include "Core/Startup/ProjectInstaller.h"
#include "Core/Startup/ApplicationEventSignal.h"
#include "Core/Time/TimeMachine.h"
#include "Engine/Device/Device.h"

namespace Core {

DESCRIBE(ProfileManager) {
    is.A<IProfileManager>();
    is.A<ILateTickable>();
    is.On<&ProfileManager::OnQuit>(ApplicationEventSignal::QUIT);
}

DESCRIBE(ProfileLoader) {
    is.A<ISetupable>();
    is.Marked(SetupAttribute{.Grant = {SetupID::Profile}});
    is.Injected<&ProfileLoader::_dispatcher>();
    is.Injected<&ProfileLoader::_manager>();
    // Without diagnostics the pointer stays null, so `Setup` tests it before it sets tags.
    is.Injected<&ProfileLoader::_diagnostics>(Optional);
    is.Injected<&ProfileLoader::_initializers>();
    is.Injected<&ProfileLoader::_migrations>();
}

class ProfileInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(ProfileInstaller)
    void InstallBindings(Container& container) override {
        container.Bind<ProfileManager>();
        container.Bind<ProfileLoader>().Eagerly();
        container.BindAll<IProfileInitializer>();
        container.BindAll<IDataMigration>();
    }
};
DESCRIBE(ProfileInstaller) { is.A<IProjectInstaller>(); }

namespace {

// Seconds a change waits before `LateTick` saves it, so that a burst of changes ends in one write.
constexpr double SaveInterval = 2;
constexpr double RetryInterval = 5;

/// The file that stood before becomes the backup, without ever leaving its place empty.
void Write(const std::filesystem::path& file, const std::filesystem::path& backup, const std::string& text) {
    std::error_code failure;
    const std::filesystem::path link = backup.string() + ".tmp";
    // A link left by an interrupted save would make `create_hard_link` fail, because it doesn't
    // replace an existing file.
    std::filesystem::remove(link, failure);
    std::filesystem::create_hard_link(file, link, failure);
    // On the first save there is no file to link, so this step is skipped and any older backup
    // stays as it is. None of these errors stops the write below.
    if (!failure) std::filesystem::rename(link, backup, failure);
    WriteFileSafely(file, text);
}

}  // namespace

// ---- Saving --------------------------------------------------------------------------------------------------------

ProfileManager::~ProfileManager() { Join(); }

void ProfileManager::Initialize(std::shared_ptr<UserProfile> profile) {
    _profile = std::move(profile);
    _isActive = true;
    Log::Info("[ProfileManager] Initialize: " + _profile->UserID());
}

void ProfileManager::SetTimelapse(int64_t seconds) {
    _profile->SetTimelapse(seconds);
    TimeMachine::SetTimelapse(seconds);
}

void ProfileManager::Save(bool force) {
    // An unforced request, or one that arrives during a write, is only noted. `LateTick` carries
    // it out once the worker is done.
    if (!force || _isWriting) {
        _isPending = true;
        return;
    }
    if (!_profile) return;
    // A worker that has finished is still joinable, and assigning a new thread over it would end
    // the program.
    Join();
    const auto now = static_cast<int64_t>(Current<Loop>().UnscaledTime());
    // Adds only the seconds since the last count. If 40 were counted and the loop is at 55, 15 are
    // added and 55 is remembered.
    _profile->SetTimespend(_profile->Timespend() + now - std::exchange(_countedTime, now));
    // Cleared before the snapshot is taken, so a change made after this save raises the flag again
    // and gets a save of its own.
    ProfileRecord::Reset();
    _isPending = false;
    _wasDirty = false;
    if (!_isActive) return;

    JsonTree snapshot = JsonForm<UserProfile>::Write(*_profile, {});
    const bool isIndented = Current<Constants>().Debug;
    // Must be set before the thread starts. A fast worker could otherwise clear it first, and it
    // would then stay true and block later saves.
    _isWriting = true;
    _hasFailed = false;
    // The snapshot and both paths belong to the worker, so the live profile can change while the
    // file is being written.
    _thread = std::thread([this, isIndented, snapshot = std::move(snapshot), file = Persistence::FullPath(UserProfile::FILE_NAME),
                           backup = Persistence::FullPath(BACKUP_NAME)] {
        try {
            Write(file, backup, Persistence::WithByteOrderMark(Json::ToText(snapshot, isIndented)));
        } catch (const std::exception& error) {
            // The text is stored before the flag is raised, so whoever sees the flag can read the
            // whole message.
            _failure = error.what();
            _hasFailed = true;
        }
        _isWriting = false;
    });
}

void ProfileManager::Join() {
    if (_thread.joinable()) _thread.join();
    NoticeFailure();
}

void ProfileManager::NoticeFailure() {
    // The exchange takes the flag down, so one failure is reported once and asks for one retry,
    // five seconds later at the earliest.
    if (!_hasFailed.exchange(false)) return;
    Log::Error("[ProfileManager] The profile could not be saved: " + _failure);
    _isPending = true;
    _retryAt = Current<Loop>().UnscaledTime() + RetryInterval;
}

void ProfileManager::LateTick() {
    if (!_profile) return;
    const double now = Current<Loop>().UnscaledTime();
    NoticeFailure();
    const bool isDirty = ProfileRecord::Dirty();
    // Remembers when the flag last changed. Records changed at 10.0 are saved once the time is
    // past 12.0, and further changes in between don't restart the wait.
    if (std::exchange(_wasDirty, isDirty) != isDirty) _dirtySince = now;
    if (now < _retryAt || _isWriting) return;
    if (_isPending || (isDirty && now - _dirtySince > SaveInterval)) Save(true);
}

void ProfileManager::OnQuit() {
    Join();  // a save that is still running knows nothing of the newest changes
    // After the join `_isWriting` is false, so this save starts at once instead of being noted for
    // a later tick.
    Save(true);
    Join();
}

Task<bool> ProfileManager::LockCheats() {
    // Cleared before the wait, so no new write can begin while the running one ends. A repeated
    // call returns false without waiting.
    if (!std::exchange(_isActive, false)) co_return false;
    co_await WaitUntil([this] { return !_isWriting; });
    co_return true;
}

// ---- Loading -------------------------------------------------------------------------------------------------------

Task<bool> ProfileLoader::Setup() {
    const std::shared_ptr<UserProfile> profile = LoadOrCreate();
    TimeMachine::SetTimelapse(profile->Timelapse());
    // Only notes the request; the file is written from a later `LateTick`.
    _manager->Save(false);
    if (_diagnostics) {
        _diagnostics->SetTags({{"Game.UserID", profile->UserID()}, {"Game.UserSeed", profile->UserSeed()}, {"Game.InstallVersion", profile->InstallVersion().ToString()}});
    }
    _dispatcher->Dispatch(SignalEvent(ProfileEventSignal::LOADED));
    co_return true;
}

/// Only a player without any file is new. Whoever has one gets the newest state that can be read, and a file that can't
/// be is kept aside.
std::shared_ptr<UserProfile> ProfileLoader::LoadOrCreate() {
    for (const char* name : {UserProfile::FILE_NAME, ProfileManager::BACKUP_NAME}) {
        if (!Persistence::Exists(name)) continue;
        try {
            const auto text = Persistence::Load(name);
            if (!text) throw std::runtime_error(fmt::format("{} can't be read", name));
            const std::shared_ptr<UserProfile> profile = Read(*text);
            // The manager gets the profile only after reading and migrating have succeeded, never
            // a half-read one.
            _manager->Initialize(profile);
            return profile;
        } catch (const ForceWipeProgressException& error) {
            // Must stand before the general handler, which would catch this type too and go on to
            // the backup. A forced wipe starts anew at once.
            Log::Error(error.what());
            const std::shared_ptr<UserProfile> profile = Create();
            profile->SetInstallVersion(error.Version);
            return profile;
        } catch (const std::exception& error) {
            Log::Error(fmt::format("[Profile] {} is damaged: {}", name, error.what()));
            // With the damaged file out of the way, the next save has nothing to link, so it can't
            // replace the backup with damaged data. A damaged backup stays where it is.
            if (name == std::string_view(UserProfile::FILE_NAME)) Persistence::Move(name, DAMAGED_NAME, true);
        }
    }
    return Create();
}

std::shared_ptr<UserProfile> ProfileLoader::Read(const std::string& text) const {
    const JsonTree json = Json::Parse(text);
    // Text that parses but lacks the version is treated like a damaged file, because
    // `LoadOrCreate` catches this.
    if (!json.is_object() || !json.contains("CurrentVersion")) throw std::runtime_error("[Migration] Json Migration: CurrentVersion does NOT exist");
    auto profile = std::make_shared<UserProfile>();
    JsonForm<UserProfile>::Read(json, *profile, {});
    Migrate(*profile);
    return profile;
}

void ProfileLoader::Migrate(UserProfile& profile) const {
    std::vector<IDataMigration*> migrations = _migrations;
    // Migrations run from the oldest version to the newest. A profile at 1.2 with migrations for
    // 1.1, 1.3 and 1.5 gets 1.3, then 1.5.
    std::ranges::sort(migrations, {}, [](const IDataMigration* migration) { return migration->Version(); });
    for (IDataMigration* migration : migrations) {
        if (migration->Version() > profile.CurrentVersion()) migration->Migrate(profile);
    }
    const Version version(Device::Version());
    // A profile from a newer build keeps its version; it is never lowered.
    if (profile.CurrentVersion() >= version) return;
    Log::Info(fmt::format("[Migration] Data Migration: {} -> {}", profile.CurrentVersion().ToString(), version.ToString()));
    profile.SetCurrentVersion(version);
}

std::shared_ptr<UserProfile> ProfileLoader::Create() {
    const auto profile = std::make_shared<UserProfile>(Current<Preferences>().GetText(UserProfile::ID_KEY, Device::UserID()));
    // Initializers receive no profile as an argument, so the manager must hold it before they run.
    _manager->Initialize(profile);
    for (IProfileInitializer* initializer : _initializers) initializer->Initialize();
    return profile;
}

}  // namespace Core
