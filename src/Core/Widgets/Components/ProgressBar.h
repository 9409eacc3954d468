#pragma once

#include <functional>

#include "Core/Basics/Random/Range.h"
#include "Core/Core.h"
#include "Engine/Motion/Animator.h"
#include "Engine/Motion/Tween.h"

namespace Core {

enum class ProgressBarDirection { Horizontal, Vertical };
enum class ProgressBarMode {
    Duration,  ///< every change takes the same time
    Speed      ///< a large change takes longer
};

/// A progress bar with a value from 0 to 1, which can change gradually. The fill covers this fraction of its parent.
///
///     { "template": "interface/bar-large", "components": { "ProgressBar": { "Value": 0.3 } } }
class ProgressBar final : public Component {
    DESCRIBED(ProgressBar)
public:
    using Progress = std::function<void(float value)>;

    float Value() const { return _value; }

    /// Shows a value at once.
    void SetValue(float value);

    /// Changes the value gradually, with the bar's own duration or speed unless a duration is given. If an earlier
    /// change is still in progress, it stops and its task completes.
    Task<> UpdateValue(float value, Progress onProgress = nullptr, CancelToken token = {});
    Task<> UpdateValue(float value, float duration, Progress onProgress = nullptr, CancelToken token = {});

    void OnCreated() override { Show(_value); }

private:
    void Show(float value);
    void ReactFill(bool isFilling);

    Link<SceneObject> _fill;
    Link<Animator> _fillAnimator;  // its parameter "Fill" is true while the bar moves
    ProgressBarDirection _direction = ProgressBarDirection::Horizontal;
    ProgressBarMode _mode = ProgressBarMode::Duration;
    float _duration = 0.5f;
    float _speed = 1;         // change of the value per second
    RangeFloat _range{0, 1};  // fraction of the parent that is covered at the values 0 and 1
    float _value = 0;
    Tween _change;
};

}  // namespace Core

template<>
inline constexpr auto Engine::NamesOf<Core::ProgressBarDirection> = Engine::Names<Core::ProgressBarDirection>(
    {{Core::ProgressBarDirection::Horizontal, "Horizontal"}, {Core::ProgressBarDirection::Vertical, "Vertical"}});
template<>
inline constexpr auto Engine::NamesOf<Core::ProgressBarMode> = Engine::Names<Core::ProgressBarMode>(
    {{Core::ProgressBarMode::Duration, "Duration"}, {Core::ProgressBarMode::Speed, "Speed"}});
