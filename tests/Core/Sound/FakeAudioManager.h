/*
 * Stands in for the game's audio in tests: play and stop requests that name a reference end up as
 * IDs in two public lists, and the switches are remembered without any effect on what gets
 * recorded. Calls that return a task are complete on return, so a test needs no loop step to wait
 * for them.
 */
#pragma once

#include "Core/Sound/IAudioManager.h"

/// Plays nothing, and records the IDs of requested sounds. Bind it with `container.BindExternal<IAudioManager>`.
class FakeAudioManager : public Core::IAudioManager {
    using Reference = Core::AudioReference;
    using Token = Engine::CancelToken;

public:
    // Music and sound effects share this list in call order, and repeated requests stay in it as
    // repeats.
    std::vector<std::string> played;
    std::vector<std::string> stopped;

    bool Music() const override { return _music; }
    void SetMusic(bool isOn) override { _music = isOn; }
    bool Sound() const override { return _sound; }
    void SetSound(bool isOn) override { _sound = isOn; }
    bool Mute() const override { return _mute; }
    void SetMute(bool isMuted) override { _mute = isMuted; }

    void PlayMusic(const Reference& music, Token) override { played.push_back(music.Guid()); }
    void StopMusic(const Reference& music, Token) override { stopped.push_back(music.Guid()); }
    void PlaySound(const Reference& sound, Token) override { played.push_back(sound.Guid()); }
    void StopSound(const Reference& sound) override { stopped.push_back(sound.Guid()); }

    Engine::Task<> LoadConfigs(std::vector<std::string>, Token) override { return Engine::Done(); }
    Engine::Task<> LoadAssets(Token) override { return Engine::Done(); }
    // The overloads without a reference leave no entry in the lists.
    void PlayMusic() override {}
    void StopMusic() override {}
    Engine::Task<> Register(std::string, std::shared_ptr<const Core::AudioConfig>, Token) override {
        return Engine::Done();
    }
    void Unregister(const std::string&) override {}

private:
    bool _music = true;
    bool _sound = true;
    bool _mute = false;
};
