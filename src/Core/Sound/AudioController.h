#pragma once

#include <map>
#include <memory>
#include <vector>

#include "Core/Sound/AudioAsset.h"

namespace Core {

/// Plays music and sounds on two channels. What is muted plays on in silence.
class AudioController final : public Object {
    DESCRIBED(AudioController)
public:
    /// What plays already goes on undisturbed; what is fading out comes back. Ends with the fade-in.
    Task<> PlayMusic(std::shared_ptr<const AudioAsset> music, float volume = 1, CancelToken token = {});
    Task<> StopMusic(std::shared_ptr<const AudioAsset> music, CancelToken token = {});
    void SetMusicMute(bool isMuted) { SetMute(_music, isMuted); }

    /// No music while the handle lives, whatever the player wants: a film has a tune of its own.
    [[nodiscard]] Handle HushMusic();

    /// Ends with the sound; a cancelled one ends at once. What follows itself too soon is dropped, so that many blocks
    /// that land together are not many times as loud.
    Task<> PlaySound(std::shared_ptr<const AudioAsset> sound, float volume = 1, CancelToken token = {});
    void StopSound(const AudioAsset& sound);  ///< at once, however often it plays
    void SetSoundMute(bool isMuted) { SetMute(_sound, isMuted); }

private:
    struct Play {
        std::shared_ptr<const AudioAsset> asset;
        std::shared_ptr<Voice> voice;
        float volume = 1;
        double length = 0;  // of its clip
        double time = 0;    // both of its start
        long frame = 0;
        bool isEnding = false;
    };
    struct Channel {
        std::vector<std::shared_ptr<Play>> plays;
        bool isMuted = false;
        int hushes = 0;
        bool IsSilent() const { return isMuted || hushes > 0; }
    };

    static void SetMute(Channel& channel, bool isMuted);
    static void DropEnded(Channel& channel);
    static std::shared_ptr<Play> Find(Channel& channel, const AudioAsset& asset);
    static std::shared_ptr<Play> Start(Channel& channel, std::shared_ptr<const AudioAsset> asset, size_t clip,
                                       bool isLoop, float volume);
    Task<> End(std::shared_ptr<Play> play, CancelToken token);
    static Task<> Fade(std::shared_ptr<Play> play, FadeSettings fade, CancelToken token);

    Channel _music;
    Channel _sound;
    std::map<AudioReference, size_t> _lastClips;
};

}  // namespace Core
