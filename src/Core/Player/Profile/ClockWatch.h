#pragma once

#include "Core/Basics/Time/StoredTimes.h"
#include "Core/Player/Profile/ProfileManager.h"

namespace Core {

class ClockEvent {
public:
    /// What lies ahead counts as now. The profile's times have been put right already.
    static constexpr std::string_view TURNED_BACK = "ClockEvent.TURNED_BACK";

    /// The clock was wrong by days, and the profile is as if it had never been.
    static constexpr std::string_view PUT_RIGHT = "ClockEvent.PUT_RIGHT";
};

/// He wasn't there in between, or the clock was wrong from then on.
struct ClockLeap {
    DESCRIBED_STRUCT(ClockLeap)
    int64_t From = 0;
    int64_t To = 0;
};

/// What the player's clock has shown, in Unix seconds.
class ClockRecord final : public ProfileRecord {
    DESCRIBED(ClockRecord)
public:
    /// It is behind by a day or more, and nobody knows yet whether it is wrong now or was wrong before. Nothing begins
    /// that comes only once.
    bool IsInDoubt() const {
        constexpr int64_t LongestJourney = 20 * TimeMachine::HOUR_IN_S;
        return _seen - TimeMachine::NowUnixSeconds() >= LongestJourney;
    }

private:
    friend class ClockWatch;
    static constexpr int64_t Much = 3 * TimeMachine::HOUR_IN_S;  // more than summer time makes
    bool IsFarBehind(int64_t time) const { return _seen - time >= Much; }

    int64_t _seen = 0;              // the latest moment that was right, as far as anybody knows
    int64_t _last = 0;              // what it has shown last
    int64_t _behindSince = 0;       // by the clock that is behind; 0 when it isn't
    std::vector<ClockLeap> _leaps;  // the newest last
};

/// Notices that the clock shows less than it did, when the game starts and while it runs, and puts right what is
/// stored.
///
/// Whatever lies ahead counts as now, at once. For more, the clock must have been wrong: it was if it had leapt over
/// the moment that it shows now. Otherwise it may be wrong now: a telephone that was without power begins long ago, and
/// soon knows better. So a clock that is behind by days is believed when it stays so for a day, and hours pass by
/// themselves.
class ClockWatch final : public Object, public ITickable {
    DESCRIBED(ClockWatch)
public:
    void Tick() override;

private:
    void Begin();
    std::optional<WrongClock> FindError(int64_t now);
    void PutRight(const WrongClock& clock);
    void TurnBack(int64_t now);
    void NoteLeap(int64_t from, int64_t to);
    template<class Function> void ForEachObject(const Function& function) const;
    template<class Function> void Tell(const Function& function) const;

    EventDispatcher* _dispatcher = nullptr;
    ProfileManager* _profile = nullptr;
    ClockRecord* _record = nullptr;
};

}  // namespace Core
