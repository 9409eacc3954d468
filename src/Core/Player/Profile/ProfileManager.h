#pragma once

#include <future>
#include <memory>

#include "Core/Basics/Pool/ValueChangedTrigger.h"
#include "Core/Player/Profile/UserProfile.h"
#include "Engine/Container/Container.h"

namespace Core {

class ProfileEventSignal {
public:
    /// The profile is loaded, and its records are available.
    static constexpr std::string_view LOADED = "ProfileEventSignal.LOADED";
};

/// The player's saved state. Available once `SetupID::Profile` is granted.
///
/// A save copies the profile on the main thread and writes the copy on another thread, one save at a time. The previous
/// file is kept as a backup. A failed save is repeated until it succeeds.
class ProfileManager final : public Object, public ILateTickable {
    DESCRIBED(ProfileManager)
public:
    static constexpr const char* BACKUP_NAME = "Profile.json.backup";

    /// Sets the profile. Null removes it, so that nothing of it is saved.
    void Initialize(std::shared_ptr<UserProfile> profile);
    UserProfile& Profile() const;

    /// Returns the record of this class. It is created on first use, and the reference stays valid for the whole run.
    template<class Record> Record& Get() { return static_cast<Record&>(Profile().Get(ClassOf<Record>())); }

    /// Saves at the end of the frame, or with `force`, at once. If another save is running, this one follows it.
    /// Changed records are also saved without a call, about two seconds after the change.
    void Save(bool force);

    /// Saves at once. If that fails, tells the player the reason, even if they were told before.
    void SaveOrExplain();

    bool IsSaving() const;  ///< whether a save is being written

    /// Saves soon, and completes once all changes made before the call are on disk.
    Task<> SaveSafely();

    const std::string& UserID() const { return Profile().UserID(); }
    const std::string& UserSeed() const { return Profile().UserSeed(); }
    int64_t SaveID() const { return Profile().SaveID(); }
    const Version& InstallVersion() const { return Profile().InstallVersion(); }
    const Version& CurrentVersion() const { return Profile().CurrentVersion(); }
    int64_t Timestamp() const { return Profile().Timestamp(); }  ///< creation time in Unix seconds
    std::chrono::local_days InstallDay() const { return Profile().InstallDay(); }
    int64_t Timespend() const { return Profile().Timespend(); }  ///< play time in seconds
    int64_t Timelapse() const { return Profile().Timelapse(); }  ///< see `TimeMachine`
    void SetTimelapse(int64_t seconds);                          ///< applies at once and after restarts
    void LateTick() override;

    /// Stops saving, so that tools can replace the saved data. Completes once no save is running. The result is false
    /// if saving was stopped already.
    Task<bool> LockCheats();
    void UnlockCheats();  ///< resumes saving

private:
    void OnQuit();
    void CountTime();
    void FinishSaving();
    void TryAgainLater();

    std::shared_ptr<UserProfile> _profile;
    bool _isActive = false;
    int _lastSave = 0;          // number of the latest save that was started
    int _lastWritten = 0;       // number of the latest save that succeeded
    std::future<void> _saving;  // result of the latest save until `FinishSaving` handles it
    bool _isPending = false;
    ValueChangedTrigger<bool> _dirtiness;
    double _dirtySince = 0;
    double _retryAt = 0;
    bool _hasWarnedPlayer = false;
    int64_t _countedTime = 0;  // seconds of this run that are already included in the play time
};

}  // namespace Core
