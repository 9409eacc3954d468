/*
 * Keeps the loaded profile in memory and writes it on a background thread, one write at a time.
 * `LateTick` collects the result of a finished write, then starts the next if one is pending or
 * changes have waited long enough. `Save` first makes a JSON copy on the calling thread, so the
 * game can go on changing its records meanwhile. `_isActive` decides whether anything is written.
 */
#include "Core/Player/Profile/ProfileManager.h"

#include <cerrno>

#include "Core/Basics/Constants.h"
#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Persistence.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Texts/SystemMessages.h"
#include "Engine/Device/Files.h"
#include "Engine/Loop/Loop.h"

namespace Core {

DESCRIBE(ProfileManager) {
    is.A<ILateTickable>();
    is.Marked(Service{});
    is.On<&ProfileManager::OnQuit>(ApplicationEventSignal::QUIT);
}

namespace {

constexpr double SaveInterval = 2;
constexpr double RetryInterval = 5;

double Now() { return Current<Loop>().RealTime(); }

/// Writes a copy of the profile. Runs on another thread, so it uses nothing but its arguments.
void Write(const JsonTree& profile, bool isIndented, DataFolder& folder) {
    const std::string text = Json::ToText(profile, isIndented);
    folder.Restore();
    WriteFileSafely(folder.Path() / UserProfile::FILE_NAME, Persistence::WithByteOrderMark(text),
                    folder.Path() / ProfileManager::BACKUP_NAME);
}

}  // namespace

// Null unloads the profile: `Save` and `LateTick` then do nothing, and `Profile` throws.
void ProfileManager::Initialize(std::shared_ptr<UserProfile> profile) {
    _profile = std::move(profile);
    _isActive = _profile != nullptr;
    if (!_isActive) return;
    Log::Info("[ProfileManager] Initialize: {}", _profile->UserID());
}

UserProfile& ProfileManager::Profile() const {
    if (!_profile) throw std::logic_error("The profile is not loaded yet");
    return *_profile;
}

void ProfileManager::Save(bool force) {
    if (!_profile) return;
    // Even a forced save doesn't wait for a running write; `LateTick` starts it later.
    if (!force || IsSaving()) {
        _isPending = true;
        return;
    }
    FinishSaving();
    // Must precede the copy, which would otherwise lack the latest play time.
    CountTime();
    ProfileRecord::Reset();
    _isPending = false;
    _dirtiness = {};
    // The marks are cleared even while saving is locked, or `LateTick` would call this every
    // frame.
    if (!_isActive) return;
    ++_lastSave;
    std::function<void()> write;
    try {
        const auto copy = std::make_shared<JsonTree>(JsonForm<UserProfile>::Write(*_profile, {}));
        write = [copy, isIndented = Current<Constants>().Debug, folder = &Current<DataFolder>()] {
            Write(*copy, isIndented, *folder);
        };
        _saving = std::async(std::launch::async, write);
    } catch (const std::exception& error) {
        Log::Error("[ProfileManager] Can't create thread to save Profile: {}", error.what());
        // Without `write`, making the copy failed, so there is nothing to write yet.
        if (!write) return TryAgainLater();
        // The future keeps an exception of this write too, so `FinishSaving` handles it as usual.
        _saving = std::async(std::launch::deferred, write);
        _saving.wait();  // writes on this thread
    }
}

void ProfileManager::SaveOrExplain() {
    _hasWarnedPlayer = false;
    Save(true);
}

Task<> ProfileManager::SaveSafely() {
    // If save 4 is running, this is 5. Should 5 fail, its retry as 6 also ends the wait.
    const int nextSave = _lastSave + 1;  // a save in progress does not contain the latest changes
    Save(false);
    co_await WaitUntil([this, nextSave] { return _lastWritten >= nextSave; });
}

void ProfileManager::CountTime() {
    const auto now = static_cast<int64_t>(Now());
    // Whole seconds on both sides lose no fractions: counts at 10.9 and 12.1 add 12 - 10 = 2.
    _profile->SetTimespend(_profile->Timespend() + now - std::exchange(_countedTime, now));
}

bool ProfileManager::IsSaving() const {
    return _saving.valid() && _saving.wait_for(std::chrono::seconds(0)) == std::future_status::timeout;
}

/// Waits for the save in progress, if any, and handles its failure. The player is notified once per run and after
/// `SaveOrExplain`, since only they can solve the problem, and their progress is not saved until they do.
void ProfileManager::FinishSaving() {
    if (!_saving.valid()) return;
    try {
        _saving.get();
        _lastWritten = _lastSave;
        return;
    } catch (const std::system_error& error) {
        Persistence::LogException(error);
        // `std::errc` has no name for an exhausted quota, hence the raw code.
        const bool isFull = error.code() == std::errc::no_space_on_device || error.code().value() == EDQUOT;
        if (!std::exchange(_hasWarnedPlayer, true))
            ShowErrorMessage(isFull ? "failure.no-room" : "failure.not-saved").Forget();
    } catch (const std::exception& error) { Persistence::LogException(error); }
    TryAgainLater();
}

void ProfileManager::TryAgainLater() {
    _isPending = true;
    _retryAt = Now() + RetryInterval;
}

void ProfileManager::SetTimelapse(int64_t seconds) {
    TimeMachine::SetTimelapse(seconds);
    Profile().SetTimelapse(seconds);
}

void ProfileManager::LateTick() {
    if (!_profile) return;
    const bool isDirty = ProfileRecord::Dirty();
    // Precedes the early returns, so changes made during a write start their interval at once.
    if (_dirtiness.Changed(isDirty)) _dirtySince = Now();
    if (IsSaving()) return;
    FinishSaving();
    if (Now() < _retryAt) return;
    if (_isPending || (isDirty && Now() - _dirtySince > SaveInterval)) Save(true);
}

void ProfileManager::OnQuit() {
    FinishSaving();  // a save in progress does not contain the latest changes
    Save(true);
    // Blocks until the final write has ended, since no later tick may collect it.
    FinishSaving();
}

Task<bool> ProfileManager::LockCheats() {
    // Saving stops before the wait, so no new write can start during it.
    if (!std::exchange(_isActive, false)) co_return false;
    co_await WaitUntil([this] { return !IsSaving(); });
    co_return true;
}

void ProfileManager::UnlockCheats() {
    _isActive = true;
    // Changes whose marks were cleared during the lock are written now.
    Save(false);
}

}  // namespace Core
