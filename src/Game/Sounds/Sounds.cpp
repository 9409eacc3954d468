#include "Game/Sounds/Sounds.h"

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Interface/Button.h"

namespace Game {

DESCRIBE(SoundConfig) {
    is.A<DataAsset>();
    is.A<IWindowSoundConfig>();
    is.Marked(SettingsAsset{"settings/sounds"});
    is.Stored<&SoundConfig::_windowShow>("WindowShow");
    is.Stored<&SoundConfig::_windowHide>("WindowHide");
    is.Stored<&SoundConfig::PurchaseSuccess>("PurchaseSuccess");
    is.Stored<&SoundConfig::PurchaseFail>("PurchaseFail");
    is.Stored<&SoundConfig::HardCurrencyReceive>("HardCurrencyReceive");
    is.Stored<&SoundConfig::HardCurrencySpend>("HardCurrencySpend");
}

// ---- A sound in a template -----------------------------------------------------------------------------------------

DESCRIBE(PlaySound) {
    is.A<Component>();
    is.Stored<&PlaySound::_soundReference>("SoundReference");
    is.Stored<&PlaySound::_event>("Event");
}

void PlaySound::OnCreated() {
    if (auto* button = Owner().Get<Button>()) _click = button->OnClick.Listen([this] { PlayAudio(_soundReference); });
}

void PlaySound::OnAnimationEvent(const std::string& name) {
    if (name == _event) PlayAudio(_soundReference);
}

}  // namespace Game
