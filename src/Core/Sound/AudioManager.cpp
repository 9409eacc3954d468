/*
 * Connects the player's settings and the configurations of game states with the audio controller.
 * ApplySettings combines the switches and the temporary mute into one mute for each channel.
 * Configurations are marked as active or inactive, and loading, playing and stopping follow these
 * marks. On a change of state, Clear comes before LoadConfigs, and StopMusic has to run before
 * LoadAssets, which discards the inactive configurations that StopMusic goes through.
 */
#include "Core/Sound/AudioManager.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Engine/Container/ContainerContext.h"

namespace Core {

DESCRIBE(AudioProfile) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&AudioProfile::_music>("Music");
    is.Stored<&AudioProfile::_sound>("Sound");
}
DESCRIBE(AudioManager) {
    is.A<IAudioManager>();
    is.A<ISetupable>();
    is.A<IGameStateContainer>();
    is.Marked(Service{});
    // The profile has to be ready first, because Setup reads the switches from it.
    is.Marked(SetupAttribute{.Grant = {SetupID::Audio}, .Dependency = {SetupID::Profile}});
    is.Injected<&AudioManager::_profile>(Optional);
    is.Injected<&AudioManager::_controller>();
}

void PlayAudio(const AudioReference& sound) {
    const auto& container = ContainerContext::Get();
    // Without a container or a manager, the sound is skipped.
    if (auto* manager = container ? container->TryResolve<IAudioManager>() : nullptr) manager->PlaySound(sound);
}

// ---- Settings ------------------------------------------------------------------------------------------------------

Task<bool> AudioManager::Setup() {
    // Without a profile, both switches stay off until SetMusic or SetSound turns them on.
    _music = _profile && _profile->Get<AudioProfile>().Music();
    _sound = _profile && _profile->Get<AudioProfile>().Sound();
    ApplySettings();
    return Done(true);
}

void AudioManager::SetMusic(bool isOn) {
    if (_profile) _profile->Get<AudioProfile>().SetMusic(isOn);
    _music = isOn;
    ApplySettings();
}

void AudioManager::SetSound(bool isOn) {
    if (_profile) _profile->Get<AudioProfile>().SetSound(isOn);
    _sound = isOn;
    ApplySettings();
}

void AudioManager::SetMute(bool isMuted) {
    _mute = isMuted;
    ApplySettings();
}

void AudioManager::ApplySettings() {
    // The mute is kept apart from the switches and is not saved, so lifting it brings back the
    // player's choice.
    _controller->SetMusicMute(_mute || !_music);
    _controller->SetSoundMute(_mute || !_sound);
}

// ---- Music and sounds ----------------------------------------------------------------------------------------------

void AudioManager::PlayMusic(const AudioReference& music, CancelToken token) {
    Play(&AudioController::PlayMusic, music, std::move(token)).Forget();
}

void AudioManager::PlaySound(const AudioReference& sound, CancelToken token) {
    Play(&AudioController::PlaySound, sound, std::move(token)).Forget();
}

// Serves both music and sounds, because the two controller methods have the same signature. The
// reference is taken by value, so that it does not depend on the caller's variable while the task
// runs.
Task<> AudioManager::Play(decltype(&AudioController::PlaySound) play, AudioReference reference, CancelToken token) {
    co_await (_controller->*play)(LoadAudio(reference), 1, token);
}

void AudioManager::StopMusic(const AudioReference& music, CancelToken token) {
    // Stopping never loads anything: a reference that is not loaded gives null, which the
    // controller ignores.
    _controller->StopMusic(FindLoaded(music), std::move(token)).Forget();
}

void AudioManager::StopSound(const AudioReference& sound) {
    if (const auto asset = FindLoaded(sound)) _controller->StopSound(*asset);
}

/// Loads at once, so that a sound cannot be stopped between the call to play it and its start.
std::shared_ptr<const AudioAsset> AudioManager::LoadAudio(const AudioReference& reference) {
    if (!IsReferenceValid(reference)) return nullptr;
    if (const auto loaded = FindLoaded(reference)) return loaded;
    // The map keeps the asset loaded, so later plays find it without loading it again.
    return _assets[reference] = reference.Load();
}

std::shared_ptr<const AudioAsset> AudioManager::FindLoaded(const AudioReference& reference) const {
    const auto found = _assets.find(reference);
    return found == _assets.end() ? nullptr : found->second;
}

// ---- Configurations ------------------------------------------------------------------------------------------------

bool AudioManager::IsInUse(const AudioReference& reference) const {
    return std::ranges::any_of(_configs, [&](const auto& entry) {
        return entry.second.IsActive && Contains(entry.second.Config->Assets(), reference);
    });
}

Task<> AudioManager::LoadConfigs(std::vector<std::string> addresses, CancelToken) {
    for (const std::string& address : addresses) {
        auto entry = _configs.find(address);
        // An inactive configuration stays in the map until LoadAssets, so one that the next state
        // also uses is only marked active again.
        if (entry == _configs.end())
            entry = _configs.emplace(address, Entry{Current<Assets>().Load<const AudioConfig>(address)}).first;
        entry->second.IsActive = true;
    }
    co_return;
}

/// Loads the sounds of all active configurations, and releases those that only inactive ones contain. Sounds that are
/// in no configuration stay loaded.
Task<> AudioManager::LoadAssets(CancelToken) {
    for (const auto& [key, entry] : _configs) {
        for (const AudioReference& reference : entry.Config->Assets()) {
            // Asks all configurations and not just this entry. A sound listed by both the old and
            // the new state is therefore kept, even when the loop reaches the old one.
            if (IsInUse(reference))
                LoadAudio(reference);
            else
                _assets.erase(reference);
        }
    }
    // Done after the loop, which needs the lists of the inactive configurations to release their
    // sounds.
    std::erase_if(_configs, [](const auto& entry) { return !entry.second.IsActive; });
    co_return;
}

void AudioManager::PlayMusic() {
    for (const auto& [key, entry] : _configs) {
        if (!entry.IsActive) continue;
        // Music that continues from the previous state is not restarted, because the controller
        // ignores music that is already playing.
        for (const AudioReference& music : entry.Config->Musics) PlayMusic(music, {});
    }
}

void AudioManager::StopMusic() {
    for (const auto& [key, entry] : _configs) {
        for (const AudioReference& music : entry.Config->Musics) {
            // Inactive configurations are the ones that matter here: their music stops unless an
            // active one contains it too.
            if (!IsInUse(music)) StopMusic(music, {});
        }
    }
}

Task<> AudioManager::Register(std::string key, std::shared_ptr<const AudioConfig> config, CancelToken) {
    // An existing key keeps its old configuration and is only reactivated. The loop below
    // therefore reads the entry and not the parameter.
    Entry& entry = _configs.try_emplace(std::move(key), Entry{config}).first->second;
    entry.IsGlobal = entry.IsActive = true;
    for (const AudioReference& reference : entry.Config->Assets()) LoadAudio(reference);
    co_return;
}

void AudioManager::Unregister(const std::string& key) {
    // Only marks the entry. Its music ends with the next StopMusic, and its sounds are released by
    // the next LoadAssets.
    if (const auto entry = _configs.find(key); entry != _configs.end()) entry->second.IsActive = false;
}

void AudioManager::Clear() {
    // Global configurations survive a change of state, but one that was unregistered is not
    // revived.
    for (auto& [key, entry] : _configs) entry.IsActive = entry.IsActive && entry.IsGlobal;
}

}  // namespace Core
