#pragma once

#include <algorithm>
#include <cstdint>

#include "Core/Core.h"

namespace Core {

// A clock that was wrong for a day costs the player nothing. For that, whatever is stored with a time in Unix seconds
// says in its description what the time means:
//
//     is.Stored<&OfferRecord::_displayed, SinceForm>("DisplayTimestamp");
//     is.Stored<&PlayersDuelRecord::DuelStopTimestamp, UntilForm>("DuelStopTimestamp");
//
// `ClockWatch` puts right all that are in the profile. Who keeps a file of his own does so on
// `ClockEvent::TURNED_BACK`.

/// When something was. If that lies ahead, it counts as now.
struct SinceForm : JsonForm<int64_t> {};

/// When something short will be over. What a wrong clock has begun keeps the time that was left.
struct UntilForm : JsonForm<int64_t> {};

/// A clock that was far ahead, in Unix seconds.
struct WrongClock {
    int64_t Begin;  ///< what it showed at first
    int64_t Seen;   ///< and at last
    int64_t Now;    ///< the truth
};

/// A stored record in which a wrong clock changes more than its times.
class IGoesByTheClock {
public:
    virtual ~IGoesByTheClock() = default;

    /// The clock has gone on by hours or days at once: he was away, or it is wrong now.
    virtual void OnLeap(int64_t /*from*/, int64_t /*to*/) {}

    /// Another clock counts from now on, whichever of the two is right. The one before has shown `last` at last.
    virtual void OnOtherClock(int64_t /*last*/, int64_t /*now*/) {}

    /// The clock was wrong. The marked times are put right afterwards.
    virtual void PutRight(const WrongClock& /*clock*/) {}
};

/// Calls the function for the times of an object that have this form.
template<class Form, class Function> void ForEachTime(const ClassInfo& info, void* object, const Function& function) {
    const auto look = [&](const ClassInfo& part, void* owner) {
        for (const MemberInfo& member : part.members) {
            if (member.form == TypeOf<Form>()) function(*static_cast<int64_t*>(member.address(owner)));
        }
    };
    info.ForEachFromTheTop(look, object);
}

/// Whatever was, in a value and all that is stored in it, was at this moment at the latest. False when nothing changed.
template<class T> bool LeaveFuture(T& value, int64_t now) {
    bool hasChanged = false;
    Engine::Detail::ForEachIn(value, [&](const ClassInfo& info, void* object) {
        ForEachTime<SinceForm>(info, object, [&](int64_t& time) {
            hasChanged |= time > now;
            time = std::min(time, now);
        });
    });
    return hasChanged;
}

}  // namespace Core
