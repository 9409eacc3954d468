/*
 * Turns level cues into audio. Initialize copies the configured entries into a map and then
 * listens to the mediator's signal, so a cue given to SoundMediator::Notify ends in
 * SoundManager::PlaySound, which looks up the reference and hands it to the audio manager. The
 * PlaySound component works apart from that path and plays its own stored reference on a click or
 * a matching animation event. Both stay silent if no audio manager was injected.
 */
#include "Game/Sounds/SoundManager.h"

#include <fmt/format.h>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Interface/Button.h"

namespace Game {

DESCRIBE(SoundConfig::AudioEntry) {
    is.Stored<&AudioEntry::Type>("Type");
    is.Stored<&AudioEntry::Reference>("Reference");
}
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
    is.Stored<&SoundConfig::Entries>("Entries");
}

// ---- Cues ----------------------------------------------------------------------------------------------------------

DESCRIBE(SoundManager) {
    is.Marked(Service{});
    is.Injected<&SoundManager::_config>();
    is.Injected<&SoundManager::_audio>(Optional);
    is.InjectedBy<&SoundManager::Initialize>();
}

void SoundManager::Initialize() {
    // Of two entries with the same type, the later one in the list wins.
    for (const auto& entry : _config->Entries) _audioReferences[entry.Type] = entry.Reference;
    // Listening starts after the map is filled, so even the first cue finds its reference.
    _listening = SoundMediator::OnPlaySound().Listen([this](AudioType type) { PlaySound(type); });
}

void SoundManager::PlaySound(AudioType type) {
    const auto found = _audioReferences.find(type);
    if (found == _audioReferences.end()) {
        // A missing entry is reported even without an audio manager, because the lookup comes
        // first. The cue is then dropped.
        Log::Warning(
            fmt::format("[SoundManager] Audio reference for type {} not found in SoundManager.", EnumToText(type)));
    } else if (_audio) {
        _audio->PlaySound(found->second);
    }
}

// ---- A sound in a template -----------------------------------------------------------------------------------------

DESCRIBE(PlaySound) {
    is.A<Component>();
    is.Injected<&PlaySound::_audio>(Optional);
    is.Stored<&PlaySound::_soundReference>("SoundReference");
    is.Stored<&PlaySound::_event>("Event");
}

void PlaySound::DoPlay() {
    if (_audio) _audio->PlaySound(_soundReference);
}

void PlaySound::OnCreated() {
    if (auto* button = Owner().Get<Button>()) _click = button->OnClick.Listen([this] { DoPlay(); });
}

void PlaySound::OnAnimationEvent(const std::string& name) {
    if (name == _event) DoPlay();
}

}  // namespace Game
