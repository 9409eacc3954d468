/*
 * Checks that voices keep time, stop, pause and fail properly, both without a device and on the
 * null device of the sound library. Without a device the loop's time alone moves a voice along.
 * With one, playback also needs real time, so those tests sleep between small steps.
 */
#include "Engine/Sound/Sound.h"

#include <thread>

#include "Engine/Device/Files.h"
#include "Support.h"

namespace {

TEST(SoundTest, SoundsKeepTheirDurationWithoutASoundCard) {
    Sounds& sounds = Current<Sounds>();
    const auto clip = Current<Assets>().Load<SoundClip>("sound/effects/merge-1");
    // The voice is expected to be still playing after 0.4 seconds, so the clip has to be longer
    // than that.
    ASSERT_GT(clip->Length(), 0.5);
    const auto once = sounds.Play(clip);
    RunFor(0.4);
    EXPECT_TRUE(once->IsPlaying());
    EXPECT_NEAR(once->Position(), 0.4, 0.02);
    RunFor(1);
    EXPECT_FALSE(once->IsPlaying());

    auto loop = sounds.Play(clip, true);
    RunFor(5);
    EXPECT_TRUE(loop->IsPlaying());
    // This pointer holds the looping voice, and letting go of it is what ends the loop.
    loop = nullptr;
    RunFor(0.1);
    EXPECT_TRUE(sounds.Playing().empty());
}

/// Plays a clip on the null device of the sound library, which behaves like a sound card.
std::shared_ptr<Voice> PlayOnASoundCard(const std::string& clip) {
    // The library reads this variable when it starts up, so it must be set before the device is
    // opened.
    setenv("ALSOFT_DRIVERS", "null", 1);
    Sounds& sounds = Current<Sounds>();
    sounds.OpenDevice();
    EXPECT_TRUE(sounds.IsAudible());
    const auto voice = sounds.Play(Current<Assets>().Load<SoundClip>("sound/" + clip));
    // The number of rounds is limited, so a voice that never starts fails the test instead of
    // hanging it.
    for (int i = 0; i < 2000 && voice->Position() == 0; ++i) {
        Current<Loop>().Step(0.001f);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_GT(voice->Position(), 0);
    return voice;
}

TEST(SoundTest, PlaysOnASoundCardAndHaltsWhilePaused) {
    const auto voice = PlayOnASoundCard("effects/merge-1");
    Sounds& sounds = Current<Sounds>();
    sounds.IsPaused = true;
    RunFor(5);
    EXPECT_TRUE(voice->IsPlaying());
    sounds.IsPaused = false;
    RunFor(2);
    EXPECT_TRUE(voice->IsOver());
}

TEST(SoundTest, DamagedFileIsLoggedOnceAndOtherSoundsPlay) {
    const std::filesystem::path folder = Current<DataFolder>().Path(), deleted = folder / "deleted",
                                damaged = folder / "bad";
    const std::filesystem::path intact = Current<Assets>().Find("sound/effects/merge-1")->file;
    std::filesystem::copy_file(intact, deleted);
    WriteFileSafely(damaged, "no sound");
    const LogLines log;
    const auto clips = {SoundClip::LoadAsset(deleted), SoundClip::LoadAsset(damaged)};
    // The file vanishes after loading but before playing, so this clip fails only when its sound
    // is needed.
    std::filesystem::remove(deleted);

    setenv("ALSOFT_DRIVERS", "null", 1);
    Sounds& sounds = Current<Sounds>();
    sounds.OpenDevice();
    for (const auto& clip : clips) sounds.Play(clip);
    const auto other = sounds.Play(SoundClip::LoadAsset(intact));
    for (int i = 0; i < 5000 && !other->IsOver(); ++i) {
        Current<Loop>().Step(0.001f);
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    EXPECT_TRUE(other->IsOver());
    for (const auto& clip : clips) {
        const auto again = sounds.Play(clip);
        RunFor(0.1);
        EXPECT_TRUE(again->IsOver());
    }
    // Each broken clip was played twice, yet two clips leave just two errors.
    EXPECT_EQ(log.errors.size(), clips.size());
}

TEST(SoundTest, StoppedVoiceFadesOut) {
    // The returned pointer is dropped right here, so the voice has to stay alive without it while
    // it fades.
    PlayOnASoundCard("music/film")->Stop();
    RunFor(0.1);
    EXPECT_EQ(Current<Sounds>().Playing().size(), 1u) << "A stopped sound should fade out before it ends";
    RunFor(0.3);
    EXPECT_TRUE(Current<Sounds>().Playing().empty());
}

}  // namespace
