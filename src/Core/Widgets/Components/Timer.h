#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "Core/Basics/Time/Time.h"
#include "Core/Core.h"
#include "Core/Texts/LocalizationModule.h"
#include "Engine/Basics/Signal.h"
#include "Engine/Text/Label.h"

namespace Core {

/// Shows a countdown in a label. It is updated every second of the game's clock, with an audible tick in the last ten
/// seconds.
///
///     _timer->Countdown(offer.SecondsLeft());
///     _ended = _timer->TimerComplete.Listen([this](Timer&) { Close(); });
class Timer final : public Component {
    DESCRIBED(Timer)
public:
    using Formatter = std::function<std::string(int64_t seconds)>;

    Timer& Countdown(int64_t seconds, Formatter formatter = Time::WidgetFormat);

    /// Counts down by a function that returns the remaining seconds.
    Timer& Countdown(std::function<int64_t()> secondsLeft, Formatter formatter = Time::WidgetFormat);

    /// Shows a duration without counting down.
    void SetIdle(int64_t duration, Formatter formatter = Time::WidgetFormat);

    /// Stops the countdown. The label keeps its text.
    void Reset() { _countdown = nullptr; }

    Signal<Timer&> TimerUpdate;    ///< raised when the number of seconds changes
    Signal<Timer&> TimerComplete;  ///< raised at 0, and again whenever the timer is enabled after that

    void OnLateUpdate() override;
    void OnDisabled() override;

private:
    void Show(int64_t seconds);

    Link<Label> _target;               // by default, the one on the same object
    Link<LocalizationModule> _locale;  // if it has a key, its text is shown at 0
    std::function<int64_t()> _countdown;
    Formatter _formatter;
    std::optional<int64_t> _shownSeconds;
    bool _completed = false;
};

}  // namespace Core
