/*
 * Asks a function for the remaining seconds in each late update and rewrites the label only when
 * the number changes. _shownSeconds holds the number on display and _completed whether its 0 was
 * reported; a new countdown or disabling clears both, so the next update shows and reports afresh.
 */
#include "Core/Widgets/Components/Timer.h"

#include <algorithm>

#include "Core/Basics/Time/TimeMachine.h"
#include "Core/Sound/IAudioManager.h"

namespace Core {

DESCRIBE(Timer) {
    is.A<Component>();
    is.Stored<&Timer::_target>("Target");
    is.Stored<&Timer::_locale>("Locale");
}

Timer& Timer::Countdown(int64_t seconds, Formatter formatter) {
    const int64_t deadline = TimeMachine::NowUnixSeconds() + seconds;
    return Countdown([deadline] { return deadline - TimeMachine::NowUnixSeconds(); }, std::move(formatter));
}

Timer& Timer::Countdown(std::function<int64_t()> secondsLeft, Formatter formatter) {
    _countdown = std::move(secondsLeft);
    _formatter = std::move(formatter);
    _shownSeconds.reset();
    _completed = false;
    return *this;
}

void Timer::SetIdle(int64_t duration, Formatter formatter) {
    _countdown = nullptr;
    _formatter = std::move(formatter);
    Show(duration);
}

void Timer::OnLateUpdate() {
    constexpr int64_t LastSeconds = 10;
    if (!_countdown) return;
    // Past the deadline the function returns negative numbers, which would keep changing and never
    // rest at 0.
    const int64_t secondsLeft = std::max<int64_t>(_countdown(), 0);
    // An empty _shownSeconds differs from every number, so the first update shows even 0.
    if (secondsLeft != _shownSeconds) {
        Show(secondsLeft);
        if (secondsLeft > 0 && secondsLeft <= LastSeconds) PlayAudio("audio/countdown-tick");
        _completed = false;
        TimerUpdate(*this);
    }
    if (_shownSeconds != 0 || _completed) return;  // a listener may have started another countdown
    _completed = true;
    TimerComplete(*this);
}

void Timer::OnDisabled() {
    _shownSeconds.reset();
    _completed = false;
}

void Timer::Show(int64_t seconds) {
    _shownSeconds = seconds;
    if (seconds == 0 && _locale && !_locale->Key().empty()) return _locale->Localize();
    if (Label* label = _target ? _target.Get() : Owner().Get<Label>()) label->Text = _formatter(seconds);
}

}  // namespace Core
