#pragma once

#include <atomic>
#include <exception>
#include <filesystem>
#include <memory>
#include <thread>

#include "Core/Basics/Cheats/CheatList.h"
#include "Core/Basics/Pool/ValueChangedTrigger.h"
#include "Core/Player/Profile/UserProfile.h"
#include "Engine/Container/Container.h"
#include "Engine/Device/Files.h"

namespace Core {

class ProfileEventSignal {
public:
    /// From now on, every module finds its records.
    static constexpr std::string_view LOADED = "ProfileEventSignal.LOADED";
};

/// The player's saved state. It is there once `SetupID::Profile` is granted.
///
/// A save copies it on the main thread and writes it beside the game, one at a time. The file that
/// stood before stays as a backup. What could not be written is tried again until it can.
class ProfileManager final : public Object, public ICheatProvider, public ILateTickable {
    DESCRIBED(ProfileManager)
public:
    static constexpr const char* BACKUP_NAME = "Profile.json.backup";

    ~ProfileManager() override;

    /// Null takes the profile away again, so that nothing of it is saved.
    void Initialize(std::shared_ptr<UserProfile> profile);
    UserProfile& Profile() const;

    /// The record of this class, made when it is asked for the first time. It stays for the whole run.
    template<class Record> Record& Get() { return static_cast<Record&>(Profile().Get(ClassOf<Record>())); }

    /// Saves soon, or now. Changed records are saved without it, about two seconds later.
    void Save(bool force);

    /// Saves soon, and ends when all that was changed until now lies on the disk.
    Task<> SaveSafely();

    const std::string& UserID() const { return Profile().UserID(); }
    const std::string& UserSeed() const { return Profile().UserSeed(); }
    int64_t SaveID() const { return Profile().SaveID(); }
    const Version& InstallVersion() const { return Profile().InstallVersion(); }
    const Version& CurrentVersion() const { return Profile().CurrentVersion(); }
    int64_t Timestamp() const { return Profile().Timestamp(); }  ///< when it was made, in Unix seconds
    std::chrono::local_days InstallDay() const { return Profile().InstallDay(); }
    int64_t Timespend() const { return Profile().Timespend(); }  ///< seconds played
    int64_t Timelapse() const { return Profile().Timelapse(); }  ///< see `TimeMachine`
    void SetTimelapse(int64_t seconds);                          ///< from now on, and after the next start
    void LateTick() override;

    /// From then on, nothing is written; false when that was so already. For tools that replace the saved data.
    Task<bool> LockCheats();
    void UnlockCheats();  ///< the player plays on after all
    std::vector<CheatList> Cheats() override;

private:
    void OnQuit();
    void CountTime();
    void Write();
    void FinishWriting();
    void TryAgainLater();
    Task<> Wipe();

    EventDispatcher* _dispatcher = nullptr;
    std::shared_ptr<UserProfile> _profile;
    bool _isActive = false;
    int _lastSave = 0;     // the number of the newest one that was begun
    int _lastWritten = 0;  // and of the newest one that has succeeded
    bool _isPending = false;
    ValueChangedTrigger<bool> _dirtiness;
    double _dirtySince = 0;
    double _retryAt = 0;
    bool _hasTold = false;
    int64_t _countedTime = 0;  // seconds of this run that are in the play time

    // The thread's own while it writes.
    struct {
        DataFolder* folder = nullptr;
        std::filesystem::path file;
        std::filesystem::path backup;
        JsonTree profile;
        bool isIndented = false;
        std::exception_ptr failure;
    } _snapshot;
    std::atomic<bool> _isWriting = false;
    std::thread _thread;
};

}  // namespace Core
