#pragma once

#include <functional>
#include <optional>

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

/// A bar that glides to its value, from 0 to 1. Its fill covers that part of what it lies in.
///
///     { "template": "interface/bar-large", "components": { "ProgressBar": { "Value": 0.3 } } }
class ProgressBar final : public Component {
    DESCRIBED(ProgressBar)
public:
    using Progress = std::function<void(float value)>;

    float Value() const { return _value; }

    /// Shows a value at once.
    void SetValue(float value);

    /// Glides to a value, in the bar's own time unless another one is given. Whoever waits for an earlier change that
    /// is still going on waits no longer.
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
    float _speed = 1;         // of the whole bar, in a second
    RangeFloat _range{0, 1};  // what its fill covers of the place when it is empty, and when it is full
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
