#pragma once

#include <string>
#include <vector>

#include "Core/Sound/AudioAsset.h"

namespace Core {

/// Plays the music of the game's states, and all sounds. A class that plays a sound stores it as an `AudioReference`,
/// for which JSON files contain the address: "SoundShow": "audio/window-open".
class IAudioManager {
public:
    virtual ~IAudioManager() = default;

    // ---- The player's settings, which are saved ----

    virtual bool Music() const = 0;
    virtual void SetMusic(bool isOn) = 0;
    virtual bool Sound() const = 0;
    virtual void SetSound(bool isOn) = 0;

    /// Whether everything is muted, regardless of the player's settings, e.g. during an advert.
    virtual bool Mute() const = 0;
    virtual void SetMute(bool isMuted) = 0;

    // ---- Music and sounds. Empty references are ignored, and errors are logged ----

    virtual void PlayMusic(const AudioReference& music, CancelToken token = {}) = 0;  ///< unless it is already playing
    virtual void StopMusic(const AudioReference& music, CancelToken token = {}) = 0;
    virtual void PlaySound(const AudioReference& sound, CancelToken token = {}) = 0;
    virtual void StopSound(const AudioReference& sound) = 0;

    // ---- Configurations, one or more for each state ----

    virtual Task<> LoadConfigs(std::vector<std::string> addresses, CancelToken token = {}) = 0;
    virtual Task<> LoadAssets(CancelToken token = {}) = 0;  ///< also releases those of earlier states
    virtual void PlayMusic() = 0;                           ///< starts all music of the current state
    virtual void StopMusic() = 0;                           ///< stops music that only earlier states use

    /// Adds a configuration that applies to all states until it is unregistered.
    virtual Task<> Register(std::string key, std::shared_ptr<const AudioConfig> config, CancelToken token = {}) = 0;
    virtual void Unregister(const std::string& key) = 0;
};

/// Plays a sound from anywhere in the code: `PlayAudio("audio/box-open")`. To let designers choose the sound, pass an
/// `AudioReference` that is stored in a template or in settings.
void PlayAudio(const AudioReference& sound);
inline void PlayAudio(std::string address) { PlayAudio(AudioReference(std::move(address))); }

}  // namespace Core
