/*
 * Listens to the press state of a button while enabled, and turns it into sounds and an animator
 * trigger. The button and animator are looked up again on each enabling, and the breathing
 * parameter is refreshed on every update.
 */
#include "Core/Widgets/Components/ButtonAnimator.h"

#include "Core/Basics/Collections/Collections.h"

namespace Core {

DESCRIBE(ButtonAnimator) {
    is.A<Component>();
    is.Stored<&ButtonAnimator::_soundUp>("SoundUp");
    is.Stored<&ButtonAnimator::_soundDown>("SoundDown");
    is.Stored<&ButtonAnimator::_breathing>("Breathing");
}

static bool Breathes(const Animator& animator) {
    // Only "Breathing" is checked; an animator without a controller does not count.
    const auto& controller = animator.Controller();
    return controller && Contains(controller->parameters, "Breathing", &AnimatorParameter::name);
}

void ButtonAnimator::UpdateSounds(AudioReference soundUp, AudioReference soundDown) {
    _soundUp = std::move(soundUp);
    _soundDown = std::move(soundDown);
}

void ButtonAnimator::OnEnabled() {
    _button = Owner().Get<Selectable>();
    _animator = Owner().Get<Animator>();
    if (_animator && !Breathes(*_animator)) _animator = nullptr;  // the animator serves another purpose
    if (_button) _listening = _button->OnPressedChanged.Listen([this](bool isPressed) { React(isPressed); });
}

void ButtonAnimator::OnUpdate() {
    // Written each time, so the pulsating stops as soon as the button is no longer usable. Without
    // a button it is false.
    if (_animator) _animator->SetBool("Breathing", _breathing && _button && _button->IsUsable());
}

void ButtonAnimator::React(bool isPressed) {
    // Only the release has a trigger, while both directions have a sound.
    if (_animator && !isPressed) _animator->SetTrigger("Released");
    PlayAudio(isPressed ? _soundDown : _soundUp);
}

}  // namespace Core
