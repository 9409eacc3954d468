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

/// Counts down in a label, second by second, by the game's clock.
///
///     _timer->Countdown(offer.SecondsLeft());
///     _ended = _timer->TimerComplete.Listen([this](Timer&) { Close(); });
class Timer final : public Component {
    DESCRIBED(Timer)
public:
    using Formatter = std::function<std::string(int64_t seconds)>;

    Timer& Countdown(int64_t seconds, Formatter formatter = Time::WidgetFormat);

    /// By a function that knows how many seconds are left.
    Timer& Countdown(std::function<int64_t()> secondsLeft, Formatter formatter = Time::WidgetFormat);

    /// Shows a duration that stands still.
    void SetIdle(int64_t duration, Formatter formatter = Time::WidgetFormat);

    /// Stops; the label keeps its text.
    void Reset() { _countdown = nullptr; }

    Signal<Timer&> TimerUpdate;    ///< another number is shown
    Signal<Timer&> TimerComplete;  ///< it has come to 0; again when it appears again

    void OnLateUpdate() override;
    void OnDisabled() override;

private:
    void Show(int64_t seconds);

    Link<Label> _target;               // by default the one beside it
    Link<LocalizationModule> _locale;  // its text is shown at 0
    std::function<int64_t()> _countdown;
    Formatter _formatter;
    std::optional<int64_t> _seconds;  // shown last
    bool _completed = false;
};

}  // namespace Core
