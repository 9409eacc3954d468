/*
 * Decodes sound files on other threads and plays them as voices through OpenAL, or just counts
 * their time if there is no device. `Play` only registers a voice. `Run`, called in the late
 * update of the loop, creates a source once the clip is decoded, copies volume, pitch and jumps to
 * it and advances the position. The samples travel from the decoding thread through a future into
 * an OpenAL buffer, which the voices of a clip share. A finished voice is released when its source
 * no longer plays.
 */
#include "Engine/Sound/Sound.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>

#include "Engine/Basics/Log.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

// ---- Clips ---------------------------------------------------------------------------------------------------------

namespace {

struct CloseSound {
    void operator()(SNDFILE* sound) const { sf_close(sound); }
};
using SoundFile = std::unique_ptr<SNDFILE, CloseSound>;

SoundFile Open(const std::filesystem::path& file, SF_INFO& info) {
    SoundFile sound(sf_open(file.c_str(), SFM_READ, &info));
    // With a null handle, libsndfile reports the error of the last failed open.
    if (!sound) throw std::runtime_error(file.string() + " can't be read as a sound: " + sf_strerror(nullptr));
    return sound;
}

std::vector<int16_t> ReadSamples(const std::filesystem::path& file, const std::stop_token& dropped) {
    SF_INFO info{};
    const SoundFile sound = Open(file, info);
    std::vector<int16_t> samples(static_cast<size_t>(info.frames * info.channels));
    constexpr sf_count_t BlockSize = 1 << 15;
    // Reading in blocks lets a dropped clip end the work early: 100000 frames take three blocks of
    // 32768 and one of 1696, with a check before each. The rest of the samples then stays 0.
    for (sf_count_t begin = 0; begin < info.frames && !dropped.stop_requested(); begin += BlockSize) {
        sf_readf_short(sound.get(), samples.data() + begin * info.channels, std::min(BlockSize, info.frames - begin));
    }
    return samples;
}

}  // namespace

// Reads only the header here. A file that fails gives a clip of length 0, which `Run` never hands
// to `UpdateSource`.
std::shared_ptr<SoundClip> SoundClip::LoadAsset(const std::filesystem::path& file) {
    auto clip = std::make_shared<SoundClip>();
    SF_INFO info{};
    try {
        Open(file, info);
    } catch (const std::exception& error) {
        Log::Error("{}", error.what());
        return clip;
    }
    clip->_file = file;
    clip->_length = static_cast<double>(info.frames) / info.samplerate;
    clip->_channels = info.channels;
    clip->_rate = info.samplerate;
    if (Current<Sounds>().IsAudible()) clip->Decode();
    return clip;
}

// `std::async` copies the path and the token, so the task does not refer to the clip.
void SoundClip::Decode() { _samples = std::async(std::launch::async, &ReadSamples, _file, _dropped.get_token()); }

/// Copies the decoded samples to the sound card. A damaged clip gets a length of 0 and no buffer.
void SoundClip::Upload() {
    std::vector<int16_t> samples;
    try {
        // Rethrows an error of the decoding thread and leaves the future invalid. The length of 0
        // set below keeps `Run` from decoding the file again.
        samples = _samples.get();
    } catch (const std::exception& error) {
        Log::Error("{}", error.what());
        _length = 0;
        return;
    }
    alGenBuffers(1, &_buffer);
    alBufferData(_buffer, _channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
                 static_cast<ALsizei>(samples.size() * sizeof(int16_t)), _rate);
}

SoundClip::~SoundClip() {
    // The future's destructor waits for the decoding thread, which without this request would
    // first read the whole file.
    _dropped.request_stop();
    // A clip can outlive the device, and then there is no context left to delete the buffer in.
    if (_buffer && alcGetCurrentContext()) alDeleteBuffers(1, &_buffer);
}

void Voice::SetPosition(double seconds) {
    _position = seconds;
    // The source is moved by the next `UpdateSource`, which also clears this flag.
    _hasJumped = true;
}

// ---- The device ----------------------------------------------------------------------------------------------------

struct Sounds::Device {
    // Must be declared before the context, whose initialiser uses it.
    ALCdevice* device = alcOpenDevice(nullptr);
    ALCcontext* context = device ? alcCreateContext(device, nullptr) : nullptr;

    Device() {
        if (context)
            alcMakeContextCurrent(context);
        else
            Log::Info("[Sounds] No audio device is available");
    }
    ~Device() {
        // The order matters: a context should not be current when it is destroyed, and a device
        // can't be closed while it has contexts.
        alcMakeContextCurrent(nullptr);
        if (context) alcDestroyContext(context);
        if (device) alcCloseDevice(device);
    }
};

Sounds::Sounds() : _everyFrame(Current<Loop>().Every(Phase::LateUpdate, [this] { Run(); })) {}
Sounds::~Sounds() {
    // Sources need the context, so they go before the members, and with them the device, are
    // destroyed.
    for (const auto& voice : _voices) Release(*voice);
}

void Sounds::OpenDevice() {
    if (!_device) _device = std::make_unique<Device>();
}

bool Sounds::IsAudible() const { return _device && _device->context; }

// The clip must not be null, since `Run` reads its length. The sound starts at the next `Run` at
// the earliest.
std::shared_ptr<Voice> Sounds::Play(std::shared_ptr<SoundClip> clip, bool isLoop, float volume, float pitch) {
    auto voice = std::make_shared<Voice>();
    voice->_clip = std::move(clip);
    voice->_isLoop = isLoop;
    voice->Volume = volume;
    voice->Pitch = pitch;
    _voices.push_back(voice);
    return voice;
}

void Sounds::Run() {
    const float seconds = Current<Loop>().UnscaledDeltaTime();
    for (const auto& voice : _voices) {
        // A count of 1 means that only `_voices` holds the loop, so nobody else could stop it.
        if (voice->_isLoop && voice.use_count() == 1) voice->Stop();
        // While the clip is being decoded, the position stands still, so that the beginning is not
        // skipped.
        if (IsAudible() && voice->_clip->Length() > 0 && !UpdateSource(*voice, seconds)) continue;
        // Serves voices that got no source above. If `UpdateSource` has already synced, the leader
        // is null and nothing happens.
        SyncWithLeader(*voice);
        if (IsPaused || voice->IsPaused || voice->_isOver) continue;
        voice->_position += seconds * voice->Pitch;
        if (voice->_position < voice->_clip->Length()) continue;
        // Keeps the overshoot: a loop of 3 seconds at 3.01 continues at 0.01. The minimum avoids a
        // division by 0 for an empty clip.
        if (voice->_isLoop)
            voice->_position = std::fmod(voice->_position, std::max(voice->_clip->Length(), 0.001));
        else
            voice->_isOver = true;
    }
    std::erase_if(_voices, [](const auto& voice) {
        if (!voice->_isOver || IsStillPlaying(*voice)) return false;
        Release(*voice);
        return true;
    });
}

/// Whether the sound card still plays the voice: it lags a little behind the game, and stopped sounds fade out.
bool Sounds::IsStillPlaying(const Voice& voice) {
    ALint state = AL_STOPPED;
    if (voice._source) alGetSourcei(voice._source, AL_SOURCE_STATE, &state);
    return state == AL_PLAYING;
}

/// Fades the volume of an audible voice, so that it neither stops nor resumes abruptly.
void Sounds::FadeGain(Voice& voice, bool isSilent, float seconds) const {
    constexpr float FadeTime = 0.25f;  // between silence and a volume of 1
    const float gain = isSilent ? 0 : std::max(voice.Volume, 0.0f);
    // A frame of 0.025 seconds allows a step of 0.1, so fading from 1 to silence takes ten such
    // frames. Without a source the target applies at once, so a new voice does not fade in.
    const float step = seconds / FadeTime;
    voice._gain = voice._source ? std::clamp(gain, voice._gain - step, voice._gain + step) : gain;
}

/// Moves the voice to the position of its leader, as the sound card reports it (see `Voice::StartInSyncWith`).
void Sounds::SyncWithLeader(Voice& voice) {
    // Clearing the leader makes this happen once and gives up a reference that would keep an
    // abandoned loop playing.
    const auto leader = std::exchange(voice._leader, nullptr);
    if (!leader) return;
    auto position = static_cast<float>(leader->_position);
    if (leader->_source) alGetSourcef(leader->_source, AL_SEC_OFFSET, &position);
    voice.SetPosition(std::fmod(position, std::max(voice._clip->Length(), 0.001)));
}

/// Applies the state of the voice to the sound card. Returns false while its clip is still being decoded.
bool Sounds::UpdateSource(Voice& voice, float seconds) {
    SoundClip& clip = *voice._clip;
    // `_isOver` alone does not halt the voice, so the sound card can play the end of a sound that
    // the game already counts as finished.
    const bool isHalted = IsPaused || voice.IsPaused || voice._isStopped;
    FadeGain(voice, isHalted || voice.IsMuted, seconds);
    if (!voice._source) {
        if (!clip._buffer) {
            // Decoding has not begun if the device was not open when the clip was loaded.
            if (!clip._samples.valid()) clip.Decode();
            if (clip._samples.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return false;
            clip.Upload();
            if (clip._length == 0) return true;  // the file is damaged
        }
        alGenSources(1, &voice._source);
        alSourcei(voice._source, AL_BUFFER, static_cast<ALint>(clip._buffer));
        alSourcei(voice._source, AL_LOOPING, voice._isLoop);
        SyncWithLeader(voice);
    }
    alSourcef(voice._source, AL_GAIN, voice._gain);
    alSourcef(voice._source, AL_PITCH, std::max(voice.Pitch, 0.01f));
    if (std::exchange(voice._hasJumped, false))
        alSourcef(voice._source, AL_SEC_OFFSET, static_cast<float>(voice._position));
    ALint state = 0;
    alGetSourcei(voice._source, AL_SOURCE_STATE, &state);
    // A stopped source is left alone, as starting it would repeat a sound that has reached its
    // end.
    if (!isHalted && !voice._isOver && (state == AL_INITIAL || state == AL_PAUSED)) alSourcePlay(voice._source);
    // Pausing waits for the fade to reach 0. A stopped voice then no longer counts as playing, and
    // `Run` removes it.
    if (isHalted && state == AL_PLAYING && voice._gain == 0) alSourcePause(voice._source);
    return true;
}

// Callers may still hold the voice, so it is marked as over and forgets its deleted source.
void Sounds::Release(Voice& voice) {
    if (voice._source) alDeleteSources(1, &voice._source);
    voice._source = 0;
    voice._isOver = true;
}

}  // namespace Engine
