#include "Core/Player/Profile/ClockWatch.h"

#include <algorithm>
#include <limits>

#include "Core/Basics/Time/Time.h"

namespace Core {

DESCRIBE(ClockLeap) {
    is.Stored<&ClockLeap::From>("From");
    is.Stored<&ClockLeap::To>("To");
}
DESCRIBE(ClockRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Marked(IgnoreJsonErrors{});
    is.Stored<&ClockRecord::_latestTime>("Seen");
    is.Stored<&ClockRecord::_timeAtLastTick>("Last");
    is.Stored<&ClockRecord::_behindSince>("BehindSince");
    is.Stored<&ClockRecord::_leaps>("Leaps");
}
DESCRIBE(ClockWatch) {
    is.A<ITickable>();
    is.Marked(Service{});
    is.Injected<&ClockWatch::_dispatcher, &ClockWatch::_profile>();
    is.On<&ClockWatch::Begin>(ProfileEventSignal::LOADED, std::numeric_limits<int>::min());  // before all others
}

/// Starts to watch the clock. The times in a profile without a clock history may be wrong, so they are corrected first.
void ClockWatch::Begin() {
    _record = &_profile->Get<ClockRecord>();
    if (_record->_timeAtLastTick == 0) {
        const int64_t now = TimeMachine::NowUnixSeconds();
        ForEachListener([=](IClockListener& record) {
            record.CorrectTimes({.EarliestWrong = now, .LatestWrong = now, .Now = now});
        });
        _record->_timeAtLastTick = std::numeric_limits<int64_t>::max();  // `Tick` then calls `OnTurnedBack`
    }
    Tick();
}

/// Updates the clock history without marking the profile as changed, since it would be saved all the time otherwise.
/// The history is saved together with the next change, so no time in a saved profile is later than its history.
void ClockWatch::Tick() {
    if (!_record) return;
    const int64_t now = TimeMachine::NowUnixSeconds();
    const int64_t last = std::exchange(_record->_timeAtLastTick, now);
    if (now == last) return;

    const bool fallsBehindOrCatchesUp =
        _record->_latestTime > 0 && _record->IsFarBehind(now) != _record->IsFarBehind(last);
    if (fallsBehindOrCatchesUp)
        ForEachListener([=](IClockListener& record) { record.OnClockFellBehindOrCaughtUp(last, now); });
    const auto error = FindError(now);
    if (error) CorrectTimes(*error);
    if (now < last) OnTurnedBack(now);
    if (error) _dispatcher->Dispatch(SignalEvent(ClockEvent::CORRECTED));

    if (now < _record->_latestTime) return;
    _record->_behindSince = 0;
    const int64_t previous = std::exchange(_record->_latestTime, now);
    const bool isLeap = previous > 0 && now - previous >= ClockRecord::FarBehindThreshold;
    if (isLeap && !fallsBehindOrCatchesUp) RecordLeap(previous, now);
}

/// Returns the error of the clock if it is now known to have been ahead.
std::optional<WrongClock> ClockWatch::FindError(int64_t now) {
    constexpr int64_t MinPlausibleTime = 1'672'531'200;  // start of 2023, before the game's first players
    if (!_record->IsFarBehind(now)) return {};
    auto& leaps = _record->_leaps;
    const auto skipped = std::ranges::find_if(leaps, [now](const ClockLeap& leap) {
        return leap.From - ClockRecord::FarBehindThreshold <= now && now < leap.To;
    });
    if (skipped != leaps.end()) {  // the clock has skipped the time that it shows now
        const ClockLeap leap = *skipped;
        leaps.erase(skipped, leaps.end());
        if (now - leap.From >= ClockRecord::FarBehindThreshold) leaps.push_back({leap.From, now});
        return WrongClock{.EarliestWrong = leap.To, .LatestWrong = _record->_latestTime, .Now = now};
    }
    if (!_record->IsClockUncertain() || now < MinPlausibleTime) return {};
    int64_t& behindSince = _record->_behindSince;
    if (behindSince == 0 || now < behindSince) behindSince = now;
    if (now - behindSince < TimeMachine::DAY_IN_S) return {};  // it may still correct itself
    std::erase_if(leaps, [now](const ClockLeap& leap) { return leap.To > now; });
    return WrongClock{.EarliestWrong = now, .LatestWrong = _record->_latestTime, .Now = now};
}

void ClockWatch::CorrectTimes(const WrongClock& clock) {
    Log::Info("[Clock] The device clock was ahead by {}; correcting stored times",
              Time::WidgetFormat(clock.LatestWrong - clock.Now));
    ForEachListener([&](IClockListener& record) { record.CorrectTimes(clock); });
    ForEachObject([&](const ClassInfo& info, void* object) {
        ForEachTime<UntilForm>(info, object, [&](int64_t& end) {
            if (end >= clock.EarliestWrong) end = clock.Now + std::max<int64_t>(end - clock.LatestWrong, 0);
        });
    });
    UserProfile& profile = _profile->Profile();
    profile.SetTimestamp(std::min(profile.Timestamp(), clock.Now));
    _record->_latestTime = clock.Now;
    ProfileRecord::SetDirty();
}

/// Sets times of past events that now lie in the future to the current time.
void ClockWatch::OnTurnedBack(int64_t now) {
    for (ProfileRecord* record : _profile->Profile().Find<ProfileRecord>()) ClampTimesToNow(*record, now);
    ProfileRecord::SetDirty();
    _dispatcher->Dispatch(SignalEvent(ClockEvent::TURNED_BACK));
}

void ClockWatch::RecordLeap(int64_t from, int64_t to) {
    constexpr size_t MaxLeaps = 20;
    auto& leaps = _record->_leaps;
    leaps.push_back({from, to});
    if (leaps.size() > MaxLeaps) leaps.erase(leaps.begin());
    ForEachListener([=](IClockListener& record) { record.OnClockLeaptAhead(from, to); });
    ProfileRecord::SetDirty();
}

/// Calls the function for every record and every object stored in it.
template<class Function> void ClockWatch::ForEachObject(const Function& function) const {
    for (ProfileRecord* record : _profile->Profile().Find<ProfileRecord>())
        record->GetClass().ForEachStored(record->Address(), function);
}

template<class Function> void ClockWatch::ForEachListener(const Function& function) const {
    ForEachObject([&](const ClassInfo& info, void* object) {
        if (void* record = info.Cast(object, TypeOf<IClockListener>())) function(*static_cast<IClockListener*>(record));
    });
}

}  // namespace Core
