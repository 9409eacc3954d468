#pragma once

#include <string>
#include <vector>

#include "Core/Sound/AudioAsset.h"

namespace Core {

/// Plays the music of the game's states, and all sounds. Fields hold sounds as an `AudioReference`; files write its
/// address: "SoundShow": "audio/window-open".
class IAudioManager {
public:
    virtual ~IAudioManager() = default;

    // ---- What the player wants to hear; it is saved ----

    virtual bool Music() const = 0;
    virtual void SetMusic(bool isOn) = 0;
    virtual bool Sound() const = 0;
    virtual void SetSound(bool isOn) = 0;

    /// Silence for a while, whatever the player wants: an advert plays.
    virtual bool Mute() const = 0;
    virtual void SetMute(bool isMuted) = 0;

    // ---- Music and sounds. An empty reference is silence; what fails goes to the log ----

    virtual void PlayMusic(const AudioReference& music, CancelToken token = {}) = 0;  ///< unless it plays already
    virtual void StopMusic(const AudioReference& music, CancelToken token = {}) = 0;
    virtual void PlaySound(const AudioReference& sound, CancelToken token = {}) = 0;
    virtual void StopSound(const AudioReference& sound) = 0;

    // ---- Configurations, one or more for each state ----

    virtual Task<> LoadConfigs(std::vector<std::string> addresses, CancelToken token = {}) = 0;
    virtual Task<> LoadAssets(CancelToken token = {}) = 0;  ///< and lets go of those of earlier states
    virtual void PlayMusic() = 0;                           ///< all of this state
    virtual void StopMusic() = 0;                           ///< what only earlier states wanted

    /// One that outlives the states, until it is taken back.
    virtual Task<> Register(std::string key, std::shared_ptr<const AudioConfig> config, CancelToken token = {}) = 0;
    virtual void Unregister(const std::string& key) = 0;
};

/// How everything is heard, from wherever it happens: `PlayAudio("audio/box-open")`. Designers may name another sound
/// in a field of a template or of a configuration.
void PlayAudio(const AudioReference& sound);
inline void PlayAudio(std::string address) { PlayAudio(AudioReference(std::move(address))); }

}  // namespace Core
