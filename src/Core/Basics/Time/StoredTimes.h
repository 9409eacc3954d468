#pragma once

#include <algorithm>
#include <cstdint>

#include "Core/Core.h"

namespace Core {

// Stored times in Unix seconds are corrected when the device's clock has been wrong, so that the player loses nothing.
// For this, the description of the class says what each time means:
//
//     is.Stored<&OfferRecord::_displayed, SinceForm>("DisplayTimestamp");
//     is.Stored<&PlayersDuelRecord::_duelStopTimestamp, UntilForm>("DuelStopTimestamp");
//
// `ClockWatch` corrects all such times in the profile. Services with files of their own correct theirs on
// `ClockEvent::TURNED_BACK`.

/// The time of a past event. If it is in the future, it is set to the current time.
struct SinceForm : JsonForm<int64_t> {};

/// The end of something that lasts minutes or hours, like a boost. If a wrong clock has set it, the remaining time is
/// kept when the clock is corrected.
struct UntilForm : JsonForm<int64_t> {};

/// A clock that was far ahead. All times are in Unix seconds.
struct WrongClock {
    int64_t EarliestWrong;  ///< the earliest wrong time that it showed; `Now` if that is unknown
    int64_t LatestWrong;    ///< the latest wrong time that it showed
    int64_t Now;            ///< the correct time
};

/// An interface for stored records in which a wrong clock affects more than the marked times.
class IClockListener {
public:
    virtual ~IClockListener() = default;

    /// Called when the clock has leapt ahead by hours or days. Either the player was away, or the clock is wrong now.
    virtual void OnClockLeaptAhead(int64_t /*from*/, int64_t /*to*/) {}

    /// Called when the clock falls hours behind the latest time that it has shown, and when it catches up again. It may
    /// have been wrong before, or be wrong now.
    virtual void OnClockFellBehindOrCaughtUp(int64_t /*before*/, int64_t /*now*/) {}

    /// Called when it is certain that the clock was ahead and is correct now, and once for a profile that has no clock
    /// history yet. The marked times are corrected afterwards.
    virtual void CorrectTimes(const WrongClock& /*clock*/) {}
};

/// Calls the function for all times of an object that are stored with this form.
template<class Form, class Function> void ForEachTime(const ClassInfo& info, void* object, const Function& function) {
    const auto visit = [&](const ClassInfo& part, void* owner) {
        for (const MemberInfo& member : part.members) {
            if (member.form == TypeOf<Form>()) function(*static_cast<int64_t*>(member.address(owner)));
        }
    };
    info.ForEachFromTheTop(visit, object);
}

/// Sets all `SinceForm` times after `now` to `now`, in a value and in all objects stored in it. Returns whether
/// anything has changed.
template<class T> bool ClampTimesToNow(T& value, int64_t now) {
    bool hasChanged = false;
    ForEachStoredIn(value, [&](const ClassInfo& info, void* object) {
        ForEachTime<SinceForm>(info, object, [&](int64_t& time) {
            hasChanged |= time > now;
            time = std::min(time, now);
        });
    });
    return hasChanged;
}

}  // namespace Core
