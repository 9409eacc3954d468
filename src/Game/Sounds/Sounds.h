#pragma once

#include "Core/Sound/IAudioManager.h"
#include "Engine/Basics/Signal.h"
#include "Engine/Motion/AnimationEvents.h"
#include "Game/Game.h"

namespace Game {

/// The sounds of windows, purchases and coins.
class SoundConfig final : public DataAsset, public IWindowSoundConfig {
    DESCRIBED(SoundConfig)
public:
    const AudioReference& WindowShow() const override { return _windowShow; }
    const AudioReference& WindowHide() const override { return _windowHide; }

    AudioReference PurchaseSuccess;
    AudioReference PurchaseFail;
    AudioReference HardCurrencyReceive;
    AudioReference HardCurrencySpend;

private:
    AudioReference _windowShow;
    AudioReference _windowHide;
};

/// Plays a sound when the button on its object is clicked, when an animation of the object raises the event, or when a
/// template calls it: "#Bell.DoPlay".
class PlaySound final : public Component, public IAnimationEventListener {
    DESCRIBED(PlaySound)
public:
    void OnCreated() override;
    void OnAnimationEvent(const std::string& name) override;
    void DoPlay() { PlayAudio(_soundReference); }

private:
    AudioReference _soundReference;
    std::string _event;
    Handle _click;
};

}  // namespace Game
