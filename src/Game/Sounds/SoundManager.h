#pragma once

#include <map>
#include <vector>

#include "Core/Sound/IAudioManager.h"
#include "Engine/Basics/Names.h"
#include "Engine/Basics/Signal.h"
#include "Engine/Motion/AnimationEvents.h"
#include "Game/Game.h"

namespace Game {

/// What happens in a level and is heard.
enum class AudioType { Match, Move, FreeSpaceOnHand, LevelWin };

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::AudioType> = Engine::Names<Game::AudioType>({
    {Game::AudioType::Match, "Match"},
    {Game::AudioType::Move, "Move"},
    {Game::AudioType::FreeSpaceOnHand, "FreeSpaceOnHand"},
    {Game::AudioType::LevelWin, "LevelWin"},
});

namespace Game {

/// Which sound belongs to what.
class SoundConfig final : public DataAsset, public IWindowSoundConfig {
    DESCRIBED(SoundConfig)
public:
    struct AudioEntry {
        DESCRIBED_STRUCT(AudioEntry)
        AudioType Type = AudioType::Match;
        AudioReference Reference;
    };

    const AudioReference& WindowShow() const override { return _windowShow; }
    const AudioReference& WindowHide() const override { return _windowHide; }

    AudioReference PurchaseSuccess;
    AudioReference PurchaseFail;
    AudioReference HardCurrencyReceive;
    AudioReference HardCurrencySpend;
    std::vector<AudioEntry> Entries;

private:
    AudioReference _windowShow;
    AudioReference _windowHide;
};

/// Between those who know what happens and those who know how it sounds: `SoundMediator::Notify(AudioType::Match)`.
/// What nobody hears is lost.
class SoundMediator {
public:
    static void Notify(AudioType type) { OnPlaySound()(type); }
    static Signal<AudioType>& OnPlaySound() { return Current<SoundMediator>()._onPlaySound; }

private:
    Signal<AudioType> _onPlaySound;
};

/// Plays what the mediator is told.
class SoundManager final : public Object {
    DESCRIBED(SoundManager)
public:
    void PlaySound(AudioType type);

private:
    void Initialize();

    SoundConfig* _config = nullptr;
    IAudioManager* _audio = nullptr;
    std::map<AudioType, AudioReference> _audioReferences;
    Handle _listening;
};

/// Plays a sound when the button on its object is clicked, or an animation there raises the event.
class PlaySound final : public Component, public IAnimationEventListener {
    DESCRIBED(PlaySound)
public:
    void DoPlay();

    void OnCreated() override;
    void OnAnimationEvent(const std::string& name) override;

private:
    AudioReference _soundReference;
    std::string _event;
    IAudioManager* _audio = nullptr;
    Handle _click;
};

}  // namespace Game
