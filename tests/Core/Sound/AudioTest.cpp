/*
 * Checks music and sounds on two levels. AudioController is given an asset and starts, fades and
 * stops voices; AudioManager works with references and configurations and adds saved settings,
 * muting and the music shared between game states. The tests look up the voices in the current
 * Sounds and inspect volume, position or muting. Time passes through RunFor, so a fade or the end
 * of a sound shows only after such a call.
 */
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Sound/AudioManager.h"
#include "Support.h"

using namespace Core;

namespace {

std::shared_ptr<SoundClip> Clip(const std::string& name) { return Current<Assets>().Load<SoundClip>("sound/" + name); }

/// Returns the voices that are playing this clip, the oldest first.
std::vector<std::shared_ptr<Voice>> VoicesOf(const std::shared_ptr<SoundClip>& clip) {
    std::vector<std::shared_ptr<Voice>> heard;
    for (const auto& voice : Current<Sounds>().Playing()) {
        // A voice that is over may still be in the list, so it is filtered out here.
        if (voice->Clip() == clip && !voice->IsOver()) heard.push_back(voice);
    }
    return heard;
}
// Clips are compared by pointer, so this works because loading a name again gives the clip that is
// already in use.
std::vector<std::shared_ptr<Voice>> VoicesOf(const std::string& name) { return VoicesOf(Clip(name)); }

class AudioControllerTest : public testing::Test {
protected:
    const std::shared_ptr<AudioController> controller = std::make_shared<AudioController>();
    const std::shared_ptr<AudioAsset> asset = std::make_shared<AudioAsset>();
};

TEST_F(AudioControllerTest, MusicFadesInAndOutAndCanResume) {
    asset->Clips = {Clip("music/level")};
    asset->Loop = true;
    asset->Volume = 0.5f;
    asset->FadeIn.Duration = 2;
    asset->FadeOut.Duration = 1;
    controller->PlayMusic(asset).Forget();
    const std::shared_ptr<Voice> music = VoicesOf("music/level").at(0);
    // Checks the volume after more time has passed; the seconds add up from call to call.
    const auto expectAfter = [&](double seconds, float volume) {
        RunFor(seconds);
        EXPECT_NEAR(music->Volume, volume, 0.02f);
    };
    expectAfter(0, 0);
    // Halfway through the fade of 2 seconds the volume is half of the asset's 0.5, not half of
    // full volume.
    expectAfter(1, 0.25f);
    expectAfter(1.1, 0.5f);
    controller->StopMusic(asset).Forget();
    expectAfter(0.5, 0.25f);
    // The music is called back in the middle of its fade-out. The same voice has to rise again,
    // which is why it must not be over at the end.
    controller->PlayMusic(asset).Forget();
    expectAfter(2.1, 0.5f);
    EXPECT_FALSE(music->IsOver());

    CancelSource cancel;
    const Task<> stop = controller->StopMusic(asset, cancel.Token());
    RunFor(0.1);
    // Cancelling cuts the fade-out of 1 second short: after 0.2 seconds the voice is over, and the
    // task counts as succeeded, not as cancelled.
    cancel.Cancel();
    RunFor(0.1);
    EXPECT_TRUE(stop.HasSucceeded());
    EXPECT_TRUE(music->IsOver());
}

TEST_F(AudioControllerTest, SoundRepeatedTooSoonIsDropped) {
    const auto clip = Clip("effects/level-won");
    asset->Clips = {clip};
    const auto playAfter = [&](double seconds) {
        RunFor(seconds);
        controller->PlaySound(asset).Forget();
        return VoicesOf(clip).size();
    };
    EXPECT_EQ(playAfter(0), 1u);
    EXPECT_EQ(playAfter(0), 1u);
    // A quarter of the clip's length after the first sound is too soon, so this one is dropped.
    EXPECT_EQ(playAfter(0.25 * clip->Length()), 1u);
    // Now 0.35 of the length has passed since the first sound, and a second voice starts beside
    // it. A dropped sound doesn't restart the wait, or 0.1 would be too soon as well.
    EXPECT_EQ(playAfter(0.1 * clip->Length()), 2u);
    controller->StopSound(*asset);
    EXPECT_EQ(VoicesOf(clip).size(), 0u);
    // Stopping also ends the wait, so the sound may play again at once.
    EXPECT_EQ(playAfter(0), 1u);
}

TEST_F(AudioControllerTest, SoundFadesOutBeforeItsEnd) {
    const auto clip = Clip("effects/level-won");
    asset->Clips = {clip};
    asset->FadeOut.Duration = 1;
    // Equal bounds leave nothing to chance. At this pitch the clip takes its length divided by
    // 0.8, which the times below allow for.
    asset->Pitch = {0.8f, 0.8f};
    const Task<> end = controller->PlaySound(asset);
    const std::shared_ptr<Voice> sound = VoicesOf(clip).at(0);
    // This is 1.1 seconds before the end, just ahead of the fade of 1 second, so the volume is
    // still full.
    RunFor(clip->Length() / 0.8 - 1.1);
    EXPECT_EQ(sound->Volume, 1);
    RunFor(1);
    EXPECT_LT(sound->Volume, 0.1f);
    // The end has now passed by 0.1 seconds, so the task is done and the voice is gone.
    RunFor(0.2);
    EXPECT_TRUE(end.HasSucceeded());
    EXPECT_TRUE(Current<Sounds>().Playing().empty());
}

TEST_F(AudioControllerTest, ClipsVaryRandomlyOrAscendAsAScale) {
    for (int step = 1; step <= 4; ++step) asset->Clips.push_back(Clip("effects/type-" + std::to_string(step)));
    const auto play = [&](int times, double pause) {
        std::vector<int> order;
        for (int i = 0; i < times; ++i) {
            controller->PlaySound(asset).Forget();
            const auto& clip = Current<Sounds>().Playing().back()->Clip();
            // The newest voice is the last in the list, and its clip is noted by its place in the
            // asset, counted from 1.
            order.push_back(static_cast<int>(std::ranges::find(asset->Clips, clip) - asset->Clips.begin()) + 1);
            RunFor(pause);
        }
        return order;
    };
    const std::vector<int> takes = play(50, 0.5);
    // No clip may follow itself, and within 50 takes all four must have been heard.
    EXPECT_EQ(std::ranges::adjacent_find(takes), takes.end());
    EXPECT_EQ(std::set(takes.begin(), takes.end()).size(), 4u);
    asset->IsScale = true;
    // In quick succession a scale climbs to its top and then alternates between the last two
    // steps, so that a long series still changes.
    EXPECT_THAT(play(7, 0.1), ElementsAre(1, 2, 3, 4, 3, 4, 3));
    // A pause of a second ends the series, and the next one starts at the first step.
    RunFor(1);
    EXPECT_THAT(play(2, 0.1), ElementsAre(1, 2));

    asset->Clips = {Clip("effects/star-1"), Clip("effects/star-2"), Clip("effects/star-3")};
    RunFor(1);
    EXPECT_THAT(play(3, 0.1), ElementsAre(1, 2, 3))
        << "Each step of a scale should count as another sound, so that none is skipped";
}

class AudioManagerTest : public testing::Test {
protected:
    // The body runs after the members are initialised. The profile has to be ready before Make,
    // because a new manager takes its settings from it.
    AudioManagerTest() {
        profile->Initialize(std::make_shared<UserProfile>("player"));
        manager = Make();
    }
    std::shared_ptr<AudioManager> Make() {
        const auto container = Container::Create();
        container->Bind<AudioController>();
        // A null profile is simply not bound, which lets a test set up a manager without one.
        if (profile) container->BindExternal<ProfileManager>(*profile);
        const auto made = container->Make<AudioManager>();
        containers.push_back(container);
        made->Setup().Forget();
        return made;
    }
    // Goes through a change of game state. The next configurations are loaded before StopMusic, so
    // the manager can know which music goes on; the two seconds at the end let fades finish.
    void EnterState(const std::string& config) {
        manager->Clear();
        manager->LoadConfigs({config}, {}).Forget();
        manager->StopMusic();
        manager->LoadAssets({}).Forget();
        manager->PlayMusic();
        RunFor(2);
    }

    // Declared before the manager and thus destroyed after it, so each container outlives the
    // manager made from it.
    std::vector<std::shared_ptr<Container>> containers;
    std::shared_ptr<ProfileManager> profile = std::make_shared<ProfileManager>();
    std::shared_ptr<AudioManager> manager;
};

TEST_F(AudioManagerTest, MusicSharedWithTheNextStateKeepsPlaying) {
    // This configuration is registered apart from the states, so its street music lasts through
    // both changes until it is unregistered.
    manager->Register("radio", Current<Assets>().Load<const AudioConfig>("audio/meta"), {}).Forget();
    EnterState("audio/core");
    // A weak pointer doesn't keep the clip alive, so the test can see below that the old state's
    // music was released.
    const std::weak_ptr<SoundClip> level = Clip("music/level");
    const auto ambience = VoicesOf("effects/ambience-kitchen");
    EXPECT_EQ(VoicesOf("music/level").size(), 1u);
    EnterState("audio/core-hard");
    // Comparing the pointers shows that it is the same voice, not a new one with the same clip.
    EXPECT_EQ(VoicesOf("effects/ambience-kitchen"), ambience);
    // Two states of 2 seconds each; a restart would have left the position near 2.
    EXPECT_NEAR(ambience.at(0)->Position(), 4, 0.1);
    EXPECT_EQ(VoicesOf("music/level-hard").size(), 1u);
    EXPECT_TRUE(level.expired());
    EXPECT_EQ(VoicesOf("music/home-street").size(), 1u);
    manager->Unregister("radio");
    EnterState("audio/core-hard");
    EXPECT_EQ(VoicesOf("music/home-street").size(), 0u);
    // Only the ambience and the music of the hard level are left.
    EXPECT_EQ(Current<Sounds>().Playing().size(), 2u);
}

TEST_F(AudioManagerTest, MusicAndSoundSettingsAreSaved) {
    EXPECT_TRUE(manager->Music() && manager->Sound());
    const AudioReference tune("audio/level"), cue("audio/duel-won");
    manager->PlayMusic(tune, {});
    manager->PlaySound(cue, {});
    // Both voices must still be playing for at(0), so switching something off mutes its voices and
    // doesn't end them.
    const auto isMuted = [&] {
        return std::pair(VoicesOf("music/level").at(0)->IsMuted, VoicesOf("effects/duel-won").at(0)->IsMuted);
    };
    manager->SetMusic(false);
    EXPECT_EQ(isMuted(), std::pair(true, false));
    manager->SetMute(true);
    EXPECT_EQ(isMuted(), std::pair(true, true));
    // Lifting the general mute brings back the sound but not the music, whose own setting is still
    // off.
    manager->SetMute(false);
    EXPECT_EQ(isMuted(), std::pair(true, false));

    // A second manager with the same profile has to find the saved setting.
    manager = Make();
    EXPECT_FALSE(manager->Music());
    EXPECT_TRUE(manager->Sound());
    profile = nullptr;
    manager = Make();
    // Without a profile both settings count as off.
    EXPECT_FALSE(manager->Music() || manager->Sound());
}

TEST_F(AudioManagerTest, MusicIsMutedDuringAFanfare) {
    const auto isMutedBy = [&](const char* sound) {
        manager->PlaySound(AudioReference(sound), {});
        RunFor(0.1);
        // Read while the sound is playing; the 3 seconds after it are enough for the fanfare to
        // end and the music to return.
        const bool isMuted = VoicesOf("music/level").at(0)->IsMuted;
        RunFor(3);
        EXPECT_FALSE(VoicesOf("music/level").at(0)->IsMuted);
        return isMuted;
    };
    manager->PlayMusic(AudioReference("audio/level"), {});
    EXPECT_TRUE(isMutedBy("audio/level-won"));
    EXPECT_FALSE(isMutedBy("audio/merge"));
    manager->SetSound(false);
    // When sounds are off there is no fanfare to hear, so the music must not fall silent for it.
    EXPECT_FALSE(isMutedBy("audio/level-won"));
}

TEST_F(AudioManagerTest, BuildingMusicStartsInTimeWithTheStreetMusic) {
    manager->PlayMusic(AudioReference("audio/home-street"), {});
    RunFor(10);
    manager->PlayMusic(AudioReference("audio/build-work"), {});
    RunFor(0.1);
    const auto street = VoicesOf("music/home-street").at(0), work = VoicesOf("music/build-work").at(0);
    // The second piece starts where it would be had it looped since the street music began. If it
    // were 4 seconds long, a street position of 10.1 would give 2.1.
    EXPECT_NEAR(work->Position(), std::fmod(street->Position(), work->Clip()->Length()), 0.02);
}

TEST_F(AudioManagerTest, OnlyAMissingSoundIsLogged) {
    const LogLines log;
    // An empty or blank reference means no sound, and stopping what isn't playing is harmless, so
    // neither logs an error.
    manager->PlaySound(AudioReference(), {});
    manager->PlaySound(AudioReference(" "), {});
    manager->StopSound(AudioReference("audio/level-won"));
    manager->StopMusic(AudioReference("audio/level"), {});
    EXPECT_THAT(log.errors, testing::IsEmpty());
    manager->PlaySound(AudioReference("audio/no-such-sound"), {});
    RunFor(0.1);
    EXPECT_EQ(log.errors.size(), 1u);
}

/// Also checks the assets without a JSON file, which exist because there is a sound file of that name.
TEST_F(AudioManagerTest, EveryAudioAssetHasItsClips) {
    int withoutFile = 0;
    for (const Assets::Entry* entry : Current<Assets>().Under("audio/")) {
        const bool hasFile = !entry->file.empty();
        withoutFile += !hasFile;
        const auto asset =
            Current<Assets>().LoadData(entry->address, hasFile ? DataAsset::Class() : AudioAsset::Class());
        if (const auto* sound = dynamic_cast<AudioAsset*>(asset.get())) {
            EXPECT_FALSE(sound->Clips.empty()) << entry->address;
        }
        if (const auto* config = dynamic_cast<AudioConfig*>(asset.get())) {
            // A configuration only names its assets, so a wrong name would otherwise show up when
            // the game plays it.
            for (const AudioReference& reference : config->Assets()) EXPECT_TRUE(IsReferenceExist(reference));
        }
    }
    // Makes sure that the loop has met assets without a file, or their check would pass without
    // testing anything.
    EXPECT_GT(withoutFile, 0);
    EXPECT_EQ(AudioReference("audio/merge").Load()->Clips.size(), 3u);
    EXPECT_EQ(AudioReference("audio/merge-2").Load()->Clips.size(), 1u);
}

}  // namespace
