#pragma once

#include <memory>
#include <vector>

#include "Core/Basics/Assets/AssetReference.h"
#include "Core/Basics/Random/Range.h"
#include "Engine/Basics/Curve.h"
#include "Engine/Sound/Sound.h"

namespace Core {

class AudioAsset;
using AudioReference = AssetReference<AudioAsset>;

/// How the volume changes when something begins or ends.
struct FadeSettings {
    DESCRIBED_STRUCT(FadeSettings)
    RangeFloat Range;                    ///< parts of the asset's volume; a fade-out begins with what is heard
    float Duration = 0;                  ///< in game seconds; 0 for no fade
    Engine::Curve Curve = Ease::Smooth;  ///< over its whole time, from 0 to 1
};

/// A sound or a piece of music, with all its takes.
///
/// Every file in `sound/` has one without anybody writing it: `audio/window-open`, and `audio/merge-2` for one of
/// several. All of `merge-1`, `merge-2` ... together are `audio/merge`. Only what has more to say is a file in
/// `audio/`.
class AudioAsset final : public AddressableConfigAsset<AudioReference> {
    DESCRIBED(AudioAsset)
public:
    std::vector<std::shared_ptr<SoundClip>> Clips;  ///< by default the files of its name

    /// The clips are steps: they go up while the one before is still heard, and stay on the last two. Otherwise they
    /// are takes: each time any but the last one.
    bool IsScale = false;

    float Volume = 1;
    RangeFloat Pitch{1, 1};      ///< drawn anew at each start
    bool Loop = false;           ///< for music; a sound always ends
    AudioReference Accompanies;  ///< music whose beat this one keeps, when both play
    bool HushesMusic = false;    ///< a sound that is music itself
    FadeSettings FadeIn{.Range = {0, 1}};
    FadeSettings FadeOut{.Range = {1, 0}};

    void OnLoaded() override;

private:
    static void AddUnwritten(Engine::Assets& assets);
};

/// What a state of the game plays. Its music begins with the state; its sounds are loaded before they are needed.
class AudioConfig final : public DataAsset {
    DESCRIBED(AudioConfig)
public:
    std::vector<AudioReference> Musics;
    std::vector<AudioReference> Sounds;

    std::vector<AudioReference> Assets() const;  ///< both
};

/// What windows sound like that say nothing of their own.
class IWindowSoundConfig {
public:
    virtual ~IWindowSoundConfig() = default;
    virtual const AudioReference& WindowShow() const = 0;
    virtual const AudioReference& WindowHide() const = 0;
};

}  // namespace Core
