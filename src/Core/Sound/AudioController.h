#pragma once

#include <map>
#include <memory>
#include <vector>

#include "Core/Sound/AudioAsset.h"

namespace Core {

/// Plays music and sounds on two channels. A muted channel continues silently.
class AudioController final : public Object {
    DESCRIBED(AudioController)
public:
    /// Starts a piece of music, unless it is already playing. If it is fading out, fades it in again. Completes after
    /// the fade-in.
    Task<> PlayMusic(std::shared_ptr<const AudioAsset> music, float volume = 1, CancelToken token = {});

    /// Fades out a piece of music and stops it.
    Task<> StopMusic(std::shared_ptr<const AudioAsset> music, CancelToken token = {});
    void SetMusicMute(bool isMuted) { SetMute(_music, isMuted); }

    /// Mutes the music while the handle lives, regardless of the player's settings, e.g. for an advert with its own
    /// music.
    [[nodiscard]] Handle MuteMusic();

    /// Plays a sound and completes at its end. Cancelling stops the sound at once. If the same sound has started only a
    /// moment ago, it is not played again, so that many blocks that land together are not too loud.
    Task<> PlaySound(std::shared_ptr<const AudioAsset> sound, float volume = 1, CancelToken token = {});
    void StopSound(const AudioAsset& sound);  ///< stops it at once, even if it is playing several times
    void SetSoundMute(bool isMuted) { SetMute(_sound, isMuted); }

private:
    struct Play {
        std::shared_ptr<const AudioAsset> Asset;
        std::shared_ptr<Voice> Voice;
        float Volume = 1;
        double ClipLength = 0;  // in seconds
        double StartTime = 0;   // in game time
        long StartFrame = 0;
        bool IsEnding = false;
    };
    struct Channel {
        std::vector<std::shared_ptr<Play>> Plays;
        bool IsMuted = false;
        int Mutes = 0;  // number of handles of `MuteMusic`
        bool IsSilent() const { return IsMuted || Mutes > 0; }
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
