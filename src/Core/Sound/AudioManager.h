/*
 * Declares the audio service behind `IAudioManager` and the profile record for the player's two
 * audio switches. The manager keeps configurations by key and loaded assets by reference in two
 * separate maps, so one asset can serve several configurations. Its getters answer from its own
 * fields, not from the profile record.
 */
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Sound/AudioController.h"
#include "Core/Sound/IAudioManager.h"

namespace Core {

// A new record has music and sound on. Both setters go through the inherited `Set` instead of
// assigning the field directly.
class AudioProfile final : public ProfileRecord {
    DESCRIBED(AudioProfile)
public:
    bool Music() const { return _music; }
    void SetMusic(bool isOn) { Set(_music, isOn); }
    bool Sound() const { return _sound; }
    void SetSound(bool isOn) { Set(_sound, isOn); }

private:
    bool _music = true;
    bool _sound = true;
};

class AudioManager final : public Object, public IAudioManager, public ISetupable, public IGameStateContainer {
    DESCRIBED(AudioManager)
public:
    Task<bool> Setup() override;

    bool Music() const override { return _music; }
    void SetMusic(bool isOn) override;
    bool Sound() const override { return _sound; }
    void SetSound(bool isOn) override;
    bool Mute() const override { return _mute; }
    void SetMute(bool isMuted) override;

    void PlayMusic(const AudioReference& music, CancelToken token) override;
    void StopMusic(const AudioReference& music, CancelToken token) override;
    void PlaySound(const AudioReference& sound, CancelToken token) override;
    void StopSound(const AudioReference& sound) override;

    Task<> LoadConfigs(std::vector<std::string> addresses, CancelToken token) override;
    Task<> LoadAssets(CancelToken token) override;
    void PlayMusic() override;
    void StopMusic() override;
    Task<> Register(std::string key, std::shared_ptr<const AudioConfig> config, CancelToken token) override;
    void Unregister(const std::string& key) override;
    void Clear() override;

private:
    struct Entry {
        std::shared_ptr<const AudioConfig> Config;
        bool IsGlobal = false;  // applies to all states
        bool IsActive = true;
    };
    void ApplySettings();
    // Takes a pointer to a controller method, so any method with the signature of `PlaySound` can
    // be passed. The reference is taken by value because a coroutine may outlive its caller's
    // argument.
    Task<> Play(decltype(&AudioController::PlaySound) play, AudioReference reference, CancelToken token);
    std::shared_ptr<const AudioAsset> LoadAudio(const AudioReference& reference);
    std::shared_ptr<const AudioAsset> FindLoaded(const AudioReference& reference) const;
    bool IsInUse(const AudioReference& reference) const;

    ProfileManager* _profile = nullptr;
    AudioController* _controller = nullptr;
    std::map<std::string, Entry> _configs;
    // The shared pointers keep each asset alive at least as long as its entry is in the map.
    std::map<AudioReference, std::shared_ptr<const AudioAsset>> _assets;
    bool _mute = false;
    // Both start as off, unlike the defaults in `AudioProfile`.
    bool _music = false;
    bool _sound = false;
};

}  // namespace Core
