#pragma once

#include "Core/Core.h"
#include "Core/Sound/IAudioManager.h"
#include "Engine/Interface/Button.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// Plays the sounds of the button on the same object. If there is also an animator with the parameters "Breathing" and
/// "Released", it can pulsate while the button is usable, and reacts when it is released.
class ButtonAnimator final : public Component {
    DESCRIBED(ButtonAnimator)
public:
    const AudioReference& SoundUp() const { return _soundUp; }
    const AudioReference& SoundDown() const { return _soundDown; }
    void UpdateSounds(AudioReference soundUp, AudioReference soundDown);

    void OnEnabled() override;
    void OnDisabled() override { _listening.Release(); }
    void OnUpdate() override;

private:
    void React(bool isPressed);

    AudioReference _soundUp{"audio/button-release"};
    AudioReference _soundDown{"audio/button-press"};
    bool _breathing = false;
    Link<Selectable> _button;
    Link<Animator> _animator;
    Handle _listening;
};

}  // namespace Core
