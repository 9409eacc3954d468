#pragma once

#include "Core/Core.h"
#include "Core/Sound/IAudioManager.h"
#include "Engine/Interface/Button.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// How the button beside it sounds. With an animator there too it breathes while it can be used, and springs when it is
/// let go: the controller has the parameters "Breathing" and "Released".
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
