#pragma once

#include <cstdint>
#include <filesystem>
#include <future>
#include <memory>
#include <stop_token>
#include <vector>

#include "Engine/Assets/Assets.h"

namespace Engine {

/// A sound file. It is decoded beside the game, so that loading one never stops a frame, and not at all without a sound
/// card. A damaged one is told once, and is over as soon as it is played.
class SoundClip {
public:
    static std::shared_ptr<SoundClip> LoadAsset(const std::filesystem::path& file);
    ~SoundClip();

    double Length() const { return _length; }  ///< in seconds

private:
    friend class Sounds;
    void Decode();

    std::filesystem::path _file;
    double _length = 0;
    int _channels = 1;
    int _rate = 44100;
    std::future<std::vector<int16_t>> _samples;  // until the sound card has them
    std::stop_source _dropped;
    unsigned _buffer = 0;  // on the sound card, once it has been played
};

/// One sound that is playing, or has been. It plays on when nobody keeps this handle, but for a loop, which ends then.
class Voice {
public:
    float Volume = 1;
    float Pitch = 1;
    bool IsMuted = false;
    bool IsPaused = false;

    bool IsPlaying() const { return !_isOver && !IsPaused; }
    bool IsOver() const { return _isOver; }
    const std::shared_ptr<SoundClip>& Clip() const { return _clip; }
    double Position() const { return _position; }
    void SetPosition(double seconds);
    void KeepTimeWith(std::shared_ptr<const Voice> other) { _leader = std::move(other); }  ///< begins where that one is
    void Stop() { _isOver = _isStopped = true; }

private:
    friend class Sounds;
    std::shared_ptr<SoundClip> _clip;
    bool _isLoop = false;
    bool _isOver = false;
    bool _isStopped = false;
    bool _jumped = false;
    double _position = 0;
    std::shared_ptr<const Voice> _leader;  // until this one begins
    float _gain = 0;                       // on the sound card
    unsigned _source = 0;
};

/// Plays sounds. Without a sound card everything takes as long as with one.
class Sounds {
public:
    Sounds();
    ~Sounds();
    Sounds(const Sounds&) = delete;
    Sounds& operator=(const Sounds&) = delete;

    /// Looks for a sound card; until then, and without one, it is silent.
    void OpenDevice();
    bool IsAudible() const;

    bool IsPaused = false;  ///< all voices stand still

    std::shared_ptr<Voice> Play(std::shared_ptr<SoundClip> clip, bool isLoop = false, float volume = 1,
                                float pitch = 1);

    const std::vector<std::shared_ptr<Voice>>& Playing() const { return _voices; }

private:
    struct Device;
    void Run();
    bool Sound(Voice& voice, float seconds);
    void Glide(Voice& voice, bool isSilent, float seconds) const;
    static void FindBeat(Voice& voice);
    static bool IsRinging(const Voice& voice);
    static void Forget(Voice& voice);

    std::unique_ptr<Device> _device;
    std::vector<std::shared_ptr<Voice>> _voices;
    Handle _everyFrame;
};

}  // namespace Engine
