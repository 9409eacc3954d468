/*
 * Counts a number to its target with a tween whose steps all pass through Show.
 */
#include "Core/Widgets/Components/BurstAnimator.h"

#include "Core/Basics/TextExtensions.h"

namespace Core {

DESCRIBE(BurstAnimator) {
    is.A<Component>();
    is.Stored<&BurstAnimator::_text>("Text");
    is.Stored<&BurstAnimator::_localizationModule>("LocalizationModule");
    is.Stored<&BurstAnimator::_useNumberGroups>("UseNumberGroups");
}

void BurstAnimator::Initialize(int64_t value) {
    Stop();
    Show(value);
}

Tween BurstAnimator::Animate(int64_t value, float duration) {
    Stop();
    // Show records every step in _current, so an interrupted count goes on from the visible
    // number: stopped at 40, a change to 10 counts down from 40.
    return _tweener = Change(*this, _current, value, duration, [this](int64_t step) { Show(step); });
}

void BurstAnimator::Show(int64_t value) {
    _current = value;
    // The module takes precedence, and the label is then left alone.
    if (_localizationModule) return _localizationModule->UpdateParameters({value});
    Label* label = _text ? _text.Get() : Owner().Get<Label>();
    if (label) label->Text = _useNumberGroups ? ToNumberGroups(value) : std::to_string(value);
}

}  // namespace Core
