#include "Engine/Sound/Sound.h"

#include "Engine/Scene/Scene.h"
#include "Support.h"

namespace {

TEST(SoundTest, SoundsTakeTheirTimeWithoutASoundCard) {
    auto& source = Current<Scene>().Create("Radio").Add<AudioSource>();
    source.Clip = Current<Assets>().Load<SoundClip>("sound/effects/merge-1");
    ASSERT_GT(source.Clip->Length(), 0.5);
    source.Play();
    source.PlayOneShot(source.Clip);
    RunFor(0.4);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_NEAR(source.Position(), 0.4, 0.02);
    RunFor(1);
    EXPECT_FALSE(source.IsPlaying());

    source.IsLoop = true;
    source.Play();
    RunFor(5);
    EXPECT_TRUE(source.IsPlaying());
    source.Owner().Destroy();
    RunFor(0.1);
    EXPECT_TRUE(Current<Sounds>().Playing().empty());
}

}  // namespace
