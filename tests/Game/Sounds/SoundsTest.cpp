#include "Core/Sound/FakeAudioManager.h"
#include "Core/Start/Launcher.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/ContainerContext.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Interface/Button.h"
#include "Engine/Scene/Scene.h"
#include "Game/Items/GameItems.h"
#include "Game/Sounds/Sounds.h"
#include "Support.h"

using namespace Game;

namespace {

class SoundsTest : public testing::Test {
protected:
    SoundsTest() {
        container->BindExternal<IAudioManager>(audio);
        ContainerContext::Setup(container);
    }
    ~SoundsTest() override { container->Dispose(); }

    FakeAudioManager audio;
    const std::shared_ptr<Container> container = Container::Create();
};

TEST_F(SoundsTest, ATemplateSaysWhatIsHeardAtAClickOrAnEvent) {
    const JsonTree json = JsonTree::parse(R"({ "name": "Bell", "components": {
        "Button": {}, "PlaySound": { "SoundReference": "audio/tab", "Event": "rings" } } })");
    SceneObject& bell = Template(json).Instantiate(nullptr, container.get());
    bell.Get<Button>()->OnClick();
    TellAnimationEvents(bell, std::vector<std::string>{"rings", "swings"});
    EXPECT_THAT(audio.played, ElementsAre("audio/tab", "audio/tab"));
}

/// From the start of the game to the loudspeaker.
TEST(GameSoundTest, ALevelIsHeard) {
    Context::Get().Set(std::make_shared<Display>(Display::Kind::Nothing, Vector2{1080, 1920}, ""));
    const LogLines log;
    Launch().Forget();
    RunFor(3);
    const auto isHeard = [](const std::string& sound) {
        const auto clip = Current<Assets>().Load<SoundClip>("sound/" + sound);
        return std::ranges::any_of(Current<Sounds>().Playing(),
                                   [&](const auto& voice) { return voice->Clip() == clip && !voice->IsMuted; });
    };
    EXPECT_TRUE(isHeard("music/level"));
    EXPECT_TRUE(isHeard("effects/ambience-kitchen"));
    PlayAudio("audio/level-won");
    EXPECT_TRUE(isHeard("effects/level-won"));
    PlayAudio("audio/lock-open");
    EXPECT_TRUE(isHeard("effects/lock-open"));
    auto& container = *Current<RootContainer>().container;
    container.Resolve<ItemManager>().Apply({{ConsumablePack(container.Resolve<GameItemConfig>().Hard, -1)}, "test"});
    EXPECT_TRUE(isHeard("effects/gems-spent"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

}  // namespace
