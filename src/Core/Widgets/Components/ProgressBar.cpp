/*
 * Moves a fill by its anchors, either at once or through a tween. Show is the single place that
 * stores the value and adjusts the fill, so a new change starts from what is visible.
 */
#include "Core/Widgets/Components/ProgressBar.h"

#include <cmath>

namespace Core {

DESCRIBE(ProgressBar) {
    is.A<Component>();
    is.Stored<&ProgressBar::_fill>("Fill");
    is.Stored<&ProgressBar::_fillAnimator>("FillAnimator");
    is.Stored<&ProgressBar::_direction>("Direction");
    is.Stored<&ProgressBar::_mode>("Mode");
    is.Stored<&ProgressBar::_duration>("Duration");
    is.Stored<&ProgressBar::_speed>("Speed");
    is.Stored<&ProgressBar::_range>("Range");
    is.Stored<&ProgressBar::_value>("Value");
}

void ProgressBar::SetValue(float value) {
    _change.Kill();
    Show(value);
}

Task<> ProgressBar::UpdateValue(float value, Progress onProgress, CancelToken token) {
    // In speed mode, going from 0.2 to 0.8 at speed 2 takes 0.6 / 2 = 0.3 seconds.
    const float duration = _mode == ProgressBarMode::Speed ? std::abs(value - _value) / _speed : _duration;
    return UpdateValue(value, duration, std::move(onProgress), std::move(token));
}

Task<> ProgressBar::UpdateValue(float value, float duration, Progress onProgress, CancelToken token) {
    // The old change is ended before the fill animator is switched on, so that its cleanup cannot
    // switch it off again.
    _change.Kill();
    ReactFill(true);
    const Tween change = Change(*this, _value, value, duration, [this, onProgress](float step) {
        Show(step);
        if (onProgress) onProgress(step);
    });
    _change = change.Ease(Ease::Linear).Until(token);
    // Runs however the wait ends, also by an exception.
    const Finally stop([&] {
        if (!_change.IsPlaying()) ReactFill(false);  // otherwise, a newer change is in progress
    });
    // Awaits its own handle, because _change may belong to a newer call by then.
    co_await change;
}

void ProgressBar::Show(float value) {
    _value = value;
    if (!_fill) return;
    // With a range from 0.2 to 1, the value 0.5 covers 0.6 of the parent.
    const float fraction = _range.Lerp(value);
    _fill->SetActive(fraction > 0);
    Transform& transform = _fill->GetTransform();
    const Vector2 max = transform.AnchorMax(), size = transform.SizeDelta(), position = transform.AnchoredPosition();
    if (_direction == ProgressBarDirection::Horizontal) {
        // The fill spans from 0 to the fraction along its direction. Size delta and position are
        // zeroed on that axis, as they would add to the anchored span; the other axis keeps its
        // layout.
        transform.SetAnchors({0, transform.AnchorMin().y}, {fraction, max.y});
        transform.SetSizeDelta({0, size.y});
        transform.SetAnchoredPosition({0, position.y});
    } else {
        transform.SetAnchors({transform.AnchorMin().x, 0}, {max.x, fraction});
        transform.SetSizeDelta({size.x, 0});
        transform.SetAnchoredPosition({position.x, 0});
    }
}

void ProgressBar::ReactFill(bool isFilling) {
    if (_fillAnimator) _fillAnimator->SetBool("Fill", isFilling);
}

}  // namespace Core
