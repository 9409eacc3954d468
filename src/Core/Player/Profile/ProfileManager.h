#pragma once

#include <atomic>
#include <exception>
#include <filesystem>
#include <memory>
#include <thread>

#include "Core/Basics/Cheats/CheatList.h"
#include "Core/Player/Profile/IProfileManager.h"
#include "Engine/Container/Container.h"

namespace Core {

/// Owns the profile. A save copies it on the main thread and writes it beside the game, one at a time. The file that
/// stood before stays as a backup. What could not be written is tried again until it can.
class ProfileManager final : public Object, public IProfileManager, public ICheatProvider, public ILateTickable {
    DESCRIBED(ProfileManager)
public:
    static constexpr const char* BACKUP_NAME = "Profile.json.backup";

    ~ProfileManager() override;

    /// Null takes the profile away again, so that nothing of it is saved.
    void Initialize(std::shared_ptr<UserProfile> profile);
    UserProfile& Profile() const;

    const std::string& UserID() const override { return Profile().UserID(); }
    const std::string& UserSeed() const override { return Profile().UserSeed(); }
    int64_t SaveID() const override { return Profile().SaveID(); }
    const Version& InstallVersion() const override { return Profile().InstallVersion(); }
    const Version& CurrentVersion() const override { return Profile().CurrentVersion(); }
    int64_t Timestamp() const override { return Profile().Timestamp(); }
    int64_t Timespend() const override { return Profile().Timespend(); }
    int64_t Timelapse() const override { return Profile().Timelapse(); }
    void SetTimelapse(int64_t seconds) override { Profile().SetTimelapse(seconds); }
    void Save(bool force) override;
    void LateTick() override;

    /// From then on, nothing is written; false when that was so already. For tools that replace the saved data.
    Task<bool> LockCheats();
    std::vector<CheatList> Cheats() override;

    using IProfileManager::Get;

protected:
    ProfileRecord& Get(const ClassInfo& info) override { return Profile().Get(info); }

private:
    void OnQuit();
    void CountTime();
    void Write();
    void FinishWriting();
    void TryAgainLater();
    Task<> Wipe();

    std::shared_ptr<UserProfile> _profile;
    bool _isActive = false;
    bool _isPending = false;
    bool _wasDirty = false;
    double _dirtySince = 0;
    double _retryAt = 0;
    bool _hasTold = false;
    int64_t _countedTime = 0;  // seconds of this run that are in the play time

    // The thread's own while it writes.
    struct {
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
