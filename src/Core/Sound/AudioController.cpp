/*
 * Starts music and sounds on two channels and guides each play from its first volume to its end.
 * Start creates the play and its voice, Fade changes the volume frame by frame, and End fades out
 * and stops the voice. Tasks for the same play coordinate through IsEnding: when it changes, a
 * running fade gives way to the one that changed it. Muting only sets a flag on the voices, so the
 * plays keep their position.
 */
#include "Core/Sound/AudioController.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace Core {

DESCRIBE(AudioController) { is.Marked(Service{}); }

namespace {

size_t NextClip(const AudioAsset& asset, size_t last, bool isStillHeard) {
    const size_t count = asset.Clips.size();
    // Adds at least 1 and less than a full round: with three clips and 1 as the last, adding 1 or
    // 2 gives 2 or 0.
    if (!asset.IsScale) return (last + UnseededRandom().Next<size_t>(1, count)) % count;
    if (!isStillHeard) return 0;
    // Four steps are played as 0, 1, 2, 3, 2, 3 and so on. The maximum keeps a single clip at 0,
    // where 1 - 2 would wrap around.
    return last + 1 < count ? last + 1 : std::max<size_t>(count, 2) - 2;
}

}  // namespace

// ---- Music ---------------------------------------------------------------------------------------------------------

Task<> AudioController::PlayMusic(std::shared_ptr<const AudioAsset> music, float volume, CancelToken token) {
    if (!music || music->Clips.empty()) co_return;
    std::shared_ptr<Play> play = Find(_music, *music);
    if (play && !play->IsEnding) co_return;
    if (!play) {
        play = Start(_music, music, 0, music->Loop, volume);
        // Synchronises only with a leader that is playing now; otherwise the music simply starts
        // by itself.
        if (const auto leader = music->Accompanies.IsNull() ? nullptr : Find(_music, *music->Accompanies.Load()))
            play->Voice->StartInSyncWith(leader->Voice);
    }
    // If the music was fading out, this makes End return without stopping the voice.
    play->IsEnding = false;
    co_await Fade(play, music->FadeIn, token);
}

Task<> AudioController::StopMusic(std::shared_ptr<const AudioAsset> music, CancelToken token) {
    const std::shared_ptr<Play> play = music ? Find(_music, *music) : nullptr;
    if (play && !play->IsEnding) co_await End(play, token);
}

Handle AudioController::MuteMusic() {
    // Counts the handles, so that the music stays muted until the last of several is released. The
    // link covers a handle that outlives the controller.
    const auto changeMutes = [self = Link<AudioController>(this)](int difference) {
        if (!self) return;
        self->_music.Mutes += difference;
        // Passes the present setting back in, which only refreshes the voices.
        SetMute(self->_music, self->_music.IsMuted);
    };
    changeMutes(1);
    return Handle([changeMutes] { changeMutes(-1); });
}

// ---- Sounds --------------------------------------------------------------------------------------------------------

Task<> AudioController::PlaySound(std::shared_ptr<const AudioAsset> sound, float volume, CancelToken token) {
    if (!sound || sound->Clips.empty()) co_return;
    constexpr double MinDelay = 0.3;  // between two plays, as a fraction of the clip's length
    constexpr long MinDelayFrames = 2;
    const bool isStillHeard = Find(_sound, *sound) != nullptr;
    const Loop& loop = Current<Loop>();
    size_t& lastClip = _lastClips[sound->Reference()];
    const size_t clip = NextClip(*sound, lastClip, isStillHeard);
    // Different steps of a scale count as different sounds.
    const auto isTooRecent = [&](const std::shared_ptr<Play>& play) {
        const bool isSame = !sound->IsScale || play->Voice->Clip() == sound->Clips[clip];
        // A clip of 2 seconds blocks itself for 0.6 seconds. Another step of the scale only has to
        // keep the distance in frames.
        const double minDelay = isSame ? MinDelay * play->ClipLength : 0;
        return play->Asset == sound &&
               (loop.Time() - play->StartTime < minDelay || loop.FrameCount() - play->StartFrame < MinDelayFrames);
    };
    if (std::ranges::any_of(_sound.Plays, isTooRecent)) co_return;
    // Stored only now, so that a play that was refused does not move the scale on.
    lastClip = clip;
    const std::shared_ptr<Play> play = Start(_sound, sound, clip, false, volume);
    const std::shared_ptr<Voice> voice = play->Voice;
    // Held until this task ends, so the music returns after the fade-out. A sound that is muted
    // itself does not hush the music.
    const Handle mute = sound->HushesMusic && !_sound.IsSilent() ? MuteMusic() : Handle();
    co_await Fade(play, sound->FadeIn, token);
    // The fade lasts game seconds, but the position counts seconds of the clip. At pitch 2, a fade
    // of 0.5 seconds uses up 1 second, so in a clip of 3 seconds it begins at 2.
    const double end = play->ClipLength - sound->FadeOut.Duration * voice->Pitch;
    co_await WaitUntil([=] { return voice->IsOver() || voice->Position() >= end || token.IsCanceled(); });
    // After a cancellation, End skips the fade and stops the voice at once. A voice stopped by
    // StopSound is already over.
    if (!voice->IsOver()) co_await End(play, token);
}

// Find drops ended plays first, so each stopped voice leaves the list and the loop finishes.
void AudioController::StopSound(const AudioAsset& sound) {
    while (const std::shared_ptr<Play> play = Find(_sound, sound)) play->Voice->Stop();
}

// ---- Both ----------------------------------------------------------------------------------------------------------

void AudioController::SetMute(Channel& channel, bool isMuted) {
    channel.IsMuted = isMuted;
    // Uses the combined state, so that turning the setting on does not override the handles of
    // MuteMusic.
    for (const auto& play : channel.Plays) play->Voice->IsMuted = channel.IsSilent();
}

void AudioController::DropEnded(Channel& channel) {
    std::erase_if(channel.Plays, [](const auto& play) { return play->Voice->IsOver(); });
}

/// Returns the newest play of this asset that has not ended, or null.
std::shared_ptr<AudioController::Play> AudioController::Find(Channel& channel, const AudioAsset& asset) {
    DropEnded(channel);
    for (const auto& play : channel.Plays | std::views::reverse) {
        if (play->Asset.get() == &asset) return play;
    }
    return nullptr;
}

std::shared_ptr<AudioController::Play> AudioController::Start(Channel& channel, std::shared_ptr<const AudioAsset> asset,
                                                              size_t clip, bool isLoop, float volume) {
    const Loop& loop = Current<Loop>();
    const float pitch = asset->Pitch.To > 0 ? asset->Pitch.Random() : 1;
    const auto play = std::make_shared<Play>();
    play->Volume = asset->Volume * volume;
    // Begins at the start of the fade-in, so that the sound is not heard at full volume before
    // Fade runs.
    play->Voice = Current<Sounds>().Play(asset->Clips[clip], isLoop, play->Volume * asset->FadeIn.Range.From, pitch);
    play->Voice->IsMuted = channel.IsSilent();
    play->ClipLength = asset->Clips[clip]->Length();
    play->StartTime = loop.Time();
    play->StartFrame = loop.FrameCount();
    // Moved last, because the lines above still read the asset.
    play->Asset = std::move(asset);
    channel.Plays.push_back(play);
    return play;
}

Task<> AudioController::End(std::shared_ptr<Play> play, CancelToken token) {
    play->IsEnding = true;
    co_await Fade(play, play->Asset->FadeOut, token);
    // PlayMusic has resumed the music during the fade, so the voice must go on.
    if (!play->IsEnding) co_return;
    play->Voice->Stop();
    // The channel of the play is not known here, so both are cleared.
    DropEnded(_music);
    DropEnded(_sound);
}

/// Changes the volume over time. Stops if the sound begins to end or is resumed meanwhile, because that has its own
/// fade.
Task<> AudioController::Fade(std::shared_ptr<Play> play, FadeSettings fade, CancelToken token) {
    const bool isEnding = play->IsEnding;
    float& volume = play->Voice->Volume;
    // Begins at the current volume and not at Range.From, so that music resumed halfway through
    // its fade-out does not jump.
    const float from = volume, to = fade.Range.To * play->Volume;
    for (float time = 0; time < fade.Duration && !token.IsCanceled(); time += Current<Loop>().DeltaTime()) {
        volume = std::lerp(from, to, std::clamp(fade.Curve.At(time / fade.Duration), 0.0f, 1.0f));
        co_await NextFrame();
        // Leaves without setting the final volume, which would disturb the fade that has taken
        // over.
        if (play->IsEnding != isEnding) co_return;
    }
    // Reaches the exact target, and does so at once if the duration is 0 or the token is
    // cancelled.
    volume = to;
}

}  // namespace Core
