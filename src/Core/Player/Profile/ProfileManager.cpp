#include "Core/Player/Profile/ProfileManager.h"

#include <cerrno>

#include "Core/Basics/Device/Constants.h"
#include "Core/Basics/Files/Persistence.h"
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

/// Joins the thread, or detaches it if that fails: the next save could not start otherwise.
void Join(std::thread& thread) {
    try {
        if (thread.joinable()) thread.join();
    } catch (const std::system_error& error) {
        Log::Warning("[ProfileManager] SavingThread join error '{}'", error.what());
        thread.detach();
    }
}

}  // namespace

ProfileManager::~ProfileManager() { Join(_thread); }

void ProfileManager::Initialize(std::shared_ptr<UserProfile> profile) {
    _profile = std::move(profile);
    _isActive = _profile != nullptr;
    if (!_isActive) return;
    _snapshot.folder = &Current<DataFolder>();
    _snapshot.file = Persistence::FullPath(UserProfile::FILE_NAME);
    _snapshot.backup = Persistence::FullPath(BACKUP_NAME);
    Log::Info("[ProfileManager] Initialize: {}", _profile->UserID());
}

UserProfile& ProfileManager::Profile() const {
    if (!_profile) throw std::logic_error("The profile is not loaded yet");
    return *_profile;
}

void ProfileManager::Save(bool force) {
    if (!_profile) return;
    if (!force || _isWriting) {
        _isPending = true;
        return;
    }
    FinishWriting();
    CountTime();
    ProfileRecord::Reset();
    _isPending = false;
    _dirtiness = {};
    if (!_isActive) return;
    ++_lastSave;
    try {
        _snapshot.profile = JsonForm<UserProfile>::Write(*_profile, {});
        _snapshot.isIndented = Current<Constants>().Debug;
        _isWriting = true;
        _thread = std::thread(&ProfileManager::Write, this);
    } catch (const std::exception& error) {
        Log::Error("[ProfileManager] Can't create thread to save Profile: {}", error.what());
        if (_isWriting)
            Write();
        else
            TryAgainLater();
    }
}

Task<> ProfileManager::SaveSafely() {
    const int wanted = _lastSave + 1;  // a save in progress does not contain the latest changes
    Save(false);
    co_await WaitUntil([this, wanted] { return !_isWriting && _lastWritten >= wanted; });
}

void ProfileManager::CountTime() {
    const auto now = static_cast<int64_t>(Now());
    _profile->SetTimespend(_profile->Timespend() + now - std::exchange(_countedTime, now));
}

void ProfileManager::Write() {
    try {
        const std::string text = Json::ToText(_snapshot.profile, _snapshot.isIndented);
        _snapshot.folder->Restore();
        WriteFileSafely(_snapshot.file, Persistence::WithByteOrderMark(text), _snapshot.backup);
        _lastWritten = _lastSave;
    } catch (...) { _snapshot.failure = std::current_exception(); }
    _snapshot.profile = nullptr;
    _isWriting = false;
}

/// Joins the saving thread and handles its failure. The player is notified once per run, since only they can solve the
/// problem, and their progress is not saved until they do.
void ProfileManager::FinishWriting() {
    Join(_thread);
    const std::exception_ptr failure = std::exchange(_snapshot.failure, nullptr);
    if (!failure) return;
    try {
        std::rethrow_exception(failure);
    } catch (const std::system_error& error) {
        Persistence::LogException(error);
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
    if (_dirtiness.Changed(isDirty)) _dirtySince = Now();
    if (_isWriting) return;
    FinishWriting();
    if (Now() < _retryAt) return;
    if (_isPending || (isDirty && Now() - _dirtySince > SaveInterval)) Save(true);
}

void ProfileManager::OnQuit() {
    FinishWriting();  // a save in progress does not contain the latest changes
    Save(true);
    FinishWriting();
}

Task<bool> ProfileManager::LockCheats() {
    if (!std::exchange(_isActive, false)) co_return false;
    co_await WaitUntil([this] { return !_isWriting; });
    co_return true;
}

void ProfileManager::UnlockCheats() {
    _isActive = true;
    Save(false);
}

}  // namespace Core
