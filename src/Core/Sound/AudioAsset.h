#pragma once

#include <memory>
#include <vector>

#include "Core/Basics/AssetReference.h"
#include "Core/Basics/Random/Range.h"
#include "Engine/Basics/Curve.h"
#include "Engine/Sound/Sound.h"

namespace Core {

class AudioAsset;
using AudioReference = AssetReference<AudioAsset>;

/// The change of the volume when a sound starts or ends.
struct FadeSettings {
    DESCRIBED_STRUCT(FadeSettings)
    RangeFloat Range;                    ///< fractions of the asset's volume; a fade-out starts at the current one
    float Duration = 0;                  ///< in game seconds; 0 for no fade
    Engine::Curve Curve = Ease::Smooth;  ///< progress over the duration, both from 0 to 1
};

/// A sound or a piece of music, with one or more clips.
///
/// Every file in `sound/` has such an asset automatically: `audio/window-open`, or `audio/merge-2` for one of several
/// numbered files. `audio/merge` contains all of `merge-1`, `merge-2` ... A JSON file in `audio/` is only needed to
/// change the defaults.
class AudioAsset final : public AddressableConfigAsset<AudioReference> {
    DESCRIBED(AudioAsset)
public:
    std::vector<std::shared_ptr<SoundClip>> Clips;  ///< by default the sound files with this asset's name

    /// Whether the clips are the steps of a scale. If so, each play uses the next step as long as the previous one can
    /// still be heard, and alternates between the last two steps at the end. Otherwise, each play uses a random clip
    /// other than the last one.
    bool IsScale = false;

    float Volume = 1;
    RangeFloat Pitch{1, 1};      ///< a random value from this range is used each time
    bool Loop = false;           ///< only for music; sounds are never repeated
    AudioReference Accompanies;  ///< music with which this one is synchronised while both play
    bool HushesMusic = false;    ///< mutes the music during this sound, e.g. a fanfare
    FadeSettings FadeIn{.Range = {0, 1}};
    FadeSettings FadeOut{.Range = {1, 0}};

    void OnLoaded() override;

private:
    static void AddWithoutFiles(Engine::Assets& assets);
};

/// The music and sounds of a game state. The music starts with the state; the sounds are loaded before they are needed.
class AudioConfig final : public DataAsset {
    DESCRIBED(AudioConfig)
public:
    std::vector<AudioReference> Musics;
    std::vector<AudioReference> Sounds;

    std::vector<AudioReference> Assets() const;  ///< music and sounds
};

/// The sounds of windows that define none of their own.
class IWindowSoundConfig {
public:
    virtual ~IWindowSoundConfig() = default;
    virtual const AudioReference& WindowShow() const = 0;
    virtual const AudioReference& WindowHide() const = 0;
};

}  // namespace Core
