#pragma once

#include <cstdint>
#include <filesystem>
#include <future>
#include <memory>
#include <stop_token>
#include <vector>

#include "Engine/Assets/Assets.h"

namespace Engine {

/// A sound file. Another thread decodes it, so that loading does not delay a frame. Without a sound card, it is not
/// decoded. A damaged file is logged once and has a length of 0.
class SoundClip {
public:
    static std::shared_ptr<SoundClip> LoadAsset(const std::filesystem::path& file);
    ~SoundClip();

    double Length() const { return _length; }  ///< in seconds

private:
    friend class Sounds;
    void Decode();
    void Upload();

    std::filesystem::path _file;
    double _length = 0;
    int _channels = 1;
    int _rate = 44100;
    std::future<std::vector<int16_t>> _samples;  // until they are copied to the sound card
    std::stop_source _dropped;
    unsigned _buffer = 0;  // on the sound card; 0 until first played
};

/// A sound that is playing or has finished. It continues if this handle is dropped, except for a loop, which then
/// stops.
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
    void Stop() { _isOver = _isStopped = true; }

    /// Lets this voice start at the current position of another one.
    void StartInSyncWith(std::shared_ptr<const Voice> leader) { _leader = std::move(leader); }

private:
    friend class Sounds;
    std::shared_ptr<SoundClip> _clip;
    bool _isLoop = false;
    bool _isOver = false;
    bool _isStopped = false;
    bool _hasJumped = false;  // whether `SetPosition` was called
    double _position = 0;
    std::shared_ptr<const Voice> _leader;  // until this voice starts
    float _gain = 0;                       // current volume on the sound card
    unsigned _source = 0;
};

/// Plays sounds. Without a sound card they are silent, but take the same time.
class Sounds {
public:
    Sounds();
    ~Sounds();
    Sounds(const Sounds&) = delete;
    Sounds& operator=(const Sounds&) = delete;

    /// Opens the sound card, if there is one. Until then, all sounds are silent.
    void OpenDevice();
    bool IsAudible() const;

    bool IsPaused = false;  ///< pauses all voices

    std::shared_ptr<Voice> Play(std::shared_ptr<SoundClip> clip, bool isLoop = false, float volume = 1,
                                float pitch = 1);

    const std::vector<std::shared_ptr<Voice>>& Playing() const { return _voices; }

private:
    struct Device;
    void Run();
    bool UpdateSource(Voice& voice, float seconds);
    void FadeGain(Voice& voice, bool isSilent, float seconds) const;
    static void SyncWithLeader(Voice& voice);
    static bool IsStillPlaying(const Voice& voice);
    static void Release(Voice& voice);

    std::unique_ptr<Device> _device;
    std::vector<std::shared_ptr<Voice>> _voices;
    Handle _everyFrame;
};

}  // namespace Engine
