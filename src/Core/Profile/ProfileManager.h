#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "Core/Profile/UserProfile.h"
#include "Core/Setup/SetupManager.h"

namespace Core {

class ProfileEventSignal {
public:
    /// From now on, every module finds its records.
    static constexpr std::string_view LOADED = "ProfileEventSignal.LOADED";
};

/// The player's saved state.
class IProfileManager {
public:
    virtual ~IProfileManager() = default;
    virtual const std::string& UserID() const = 0;
    virtual const std::string& UserSeed() const = 0;
    virtual const Version& InstallVersion() const = 0;
    virtual const Version& CurrentVersion() const = 0;
    virtual int64_t Timestamp() const = 0;  ///< when it was made, in Unix seconds
    virtual int64_t Timespend() const = 0;  ///< seconds played
    virtual void SetTimelapse(int64_t seconds) = 0;

    template<class Record>
    Record& Get() {
        return static_cast<Record&>(Get(Record::Class()));
    }

    /// Saves soon, or now. Changed records are saved without it, about two seconds later.
    virtual void Save(bool force) = 0;

protected:
    virtual ProfileRecord& Get(const ClassInfo& info) = 0;
};

/// Prepares a new player's profile.
class IProfileInitializer {
public:
    virtual ~IProfileInitializer() = default;
    virtual void Initialize() = 0;
};

/// Brings an older profile up to a version.
class IDataMigration {
public:
    virtual ~IDataMigration() = default;
    virtual Core::Version Version() const = 0;
    virtual void Migrate(UserProfile& profile) = 0;
};

/// Thrown by a migration that can only begin anew.
class ForceWipeProgressException final : public std::runtime_error {
public:
    explicit ForceWipeProgressException(Core::Version version)
        : runtime_error("Migration: force wipe for " + version.ToString()), Version(std::move(version)) {}
    const Core::Version Version;
};

/// Owns the profile. A save copies it on the main thread and writes it beside the game, one at a time. The file that
/// stood before stays as a backup.
class ProfileManager final : public Object, public IProfileManager, public ILateTickable {
    DESCRIBED(ProfileManager)
public:
    static constexpr const char* BACKUP_NAME = "Profile.json.backup";

    ~ProfileManager() override;

    void Initialize(std::shared_ptr<UserProfile> profile);
    UserProfile* Profile() const { return _profile.get(); }

    const std::string& UserID() const override { return _profile->UserID(); }
    const std::string& UserSeed() const override { return _profile->UserSeed(); }
    const Version& InstallVersion() const override { return _profile->InstallVersion(); }
    const Version& CurrentVersion() const override { return _profile->CurrentVersion(); }
    int64_t Timestamp() const override { return _profile->Timestamp(); }
    int64_t Timespend() const override { return _profile->Timespend(); }
    void SetTimelapse(int64_t seconds) override;
    void Save(bool force) override;

    void LateTick() override;

    /// Nothing is written any more; false when that was so already. For tools that replace the saved data.
    Task<bool> LockCheats();

protected:
    using IProfileManager::Get;
    ProfileRecord& Get(const ClassInfo& info) override { return _profile->Get(info); }

private:
    void OnQuit();
    void Join();
    void NoticeFailure();

    std::shared_ptr<UserProfile> _profile;
    std::thread _thread;
    std::atomic<bool> _isWriting = false;
    std::atomic<bool> _hasFailed = false;
    std::string _failure;  // the thread's, until `_hasFailed`
    bool _isPending = false;
    bool _isActive = false;
    bool _wasDirty = false;
    double _dirtySince = 0;
    double _retryAt = 0;
    int64_t _countedTime = 0;  // seconds of this run that are in the play time
};

/// Reads the profile at the start, or makes a new one for a new player.
class ProfileLoader final : public Object, public ISetupable {
    DESCRIBED(ProfileLoader)
public:
    static constexpr const char* DAMAGED_NAME = "Profile.json.bad";

    Task<bool> Setup() override;

private:
    std::shared_ptr<UserProfile> LoadOrCreate();
    std::shared_ptr<UserProfile> Read(const std::string& text) const;
    std::shared_ptr<UserProfile> Create();
    void Migrate(UserProfile& profile) const;

    EventDispatcher* _dispatcher = nullptr;
    ProfileManager* _manager = nullptr;
    IDiagnostics* _diagnostics = nullptr;
    std::vector<IProfileInitializer*> _initializers;
    std::vector<IDataMigration*> _migrations;
};

}  // namespace Core
