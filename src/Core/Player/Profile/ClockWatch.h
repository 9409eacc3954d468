#pragma once

#include "Core/Basics/Time/StoredTimes.h"
#include "Core/Player/Profile/ProfileManager.h"

namespace Core {

class ClockEvent {
public:
    /// The clock was turned back. Listeners set their stored times of past events to the current time if they now lie
    /// in the future. Those in the profile are corrected already.
    static constexpr std::string_view TURNED_BACK = "ClockEvent.TURNED_BACK";

    /// The clock turned out to have been ahead by hours or days. Its effects on the profile are corrected already.
    static constexpr std::string_view CORRECTED = "ClockEvent.CORRECTED";
};

/// A period that the clock skipped, in Unix seconds: the player was away, or the clock was wrong afterwards.
struct ClockLeap {
    DESCRIBED_STRUCT(ClockLeap)
    int64_t From = 0;
    int64_t To = 0;
};

/// The history of the device's clock, in Unix seconds.
class ClockRecord final : public ProfileRecord {
    DESCRIBED(ClockRecord)
public:
    /// Whether the clock is behind by 20 hours or more, and it is not known yet whether it is wrong now or was wrong
    /// before. Meanwhile, features start nothing that happens only once.
    bool IsClockUncertain() const {
        constexpr int64_t UncertainThreshold = 20 * TimeMachine::HOUR_IN_S;
        return _latestTime - TimeMachine::NowUnixSeconds() >= UncertainThreshold;
    }

private:
    friend class ClockWatch;
    static constexpr int64_t FarBehindThreshold = 3 * TimeMachine::HOUR_IN_S;  // more than a change to summer time
    bool IsFarBehind(int64_t time) const { return _latestTime - time >= FarBehindThreshold; }

    int64_t _latestTime = 0;  // the latest time that the clock has shown since it was last corrected
    int64_t _timeAtLastTick = 0;
    int64_t _behindSince = 0;       // the time that it showed when it fell behind `_latestTime`; 0 if it is not behind
    std::vector<ClockLeap> _leaps;  // newest last
};

/// Detects when the device's clock is turned back, both at the start and while the game runs, and corrects the times
/// stored in the profile.
///
/// Times of past events that now lie in the future are set to the current time at once. Other effects are undone only
/// once it is certain that the clock was ahead before, rather than behind now. This is certain if it had skipped the
/// time that it shows now. Otherwise it may be wrong now: a phone that ran out of power starts with a date long past,
/// and soon corrects itself. So a clock that is behind by 20 hours or more is only believed after a day. A smaller
/// difference needs no correction, since the clock soon catches up.
class ClockWatch final : public Object, public ITickable {
    DESCRIBED(ClockWatch)
public:
    void Tick() override;

private:
    void Begin();
    std::optional<WrongClock> FindError(int64_t now);
    void CorrectTimes(const WrongClock& clock);
    void OnTurnedBack(int64_t now);
    void RecordLeap(int64_t from, int64_t to);
    template<class Function> void ForEachObject(const Function& function) const;
    template<class Function> void ForEachListener(const Function& function) const;

    EventDispatcher* _dispatcher = nullptr;
    ProfileManager* _profile = nullptr;
    ClockRecord* _record = nullptr;
};

}  // namespace Core
