/*
 * Plays JSON rigs from a temporary folder on a Character and checks playback, queueing, blending,
 * skins and drawing. The fixture writes the rigs "man" and "woman", makes the folder the current
 * Assets and gives the character the first rig. Tests then call Play, Queue or SetSkin, step the
 * loop and read the position or a part's transform. The last test instead plays the animations of
 * the rigs under "art/".
 */
#include "Engine/Motion/Character.h"

#include <SDL2/SDL.h>
#include <unistd.h>

#include <fstream>

#include "Engine/Graphics/Display.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

namespace {

// Records event names for the character on the same object. The unnamed namespace keeps it apart
// from the class of the same name in the Animator tests.
class AnimationEventRecorder final : public Component, public IAnimationEventListener {
    DESCRIBED(AnimationEventRecorder)
public:
    void OnAnimationEvent(const std::string& name) override { events.push_back(name); }
    std::vector<std::string> events;
};
DESCRIBE(AnimationEventRecorder) {
    is.A<Component>();
    is.A<IAnimationEventListener>();
}

// The member initialisers create the object and its components first, then the constructor body
// writes the rigs and loads one. The destructor deletes the folder with everything in it.
class CharacterTest : public testing::Test {
protected:
    CharacterTest() {
        Write("man/rig.json", R"({ "size": [100, 200],
            "parts": [ { "name": "body", "at": [50, 200] }, { "name": "head", "parent": "body", "at": [0, -100], "order": 2, "shown": "calm", "pivot": [10, 20] } ],
            "animations": {
                "walk": { "length": 0.5, "loop": true, "parts": { "body": { "x": [[0, 0], [0.5, 10, "linear"]] } } },
                "cheer": { "length": 0.25, "events": [[0.25, "over"]], "parts": { "head": { "shown": [[0, "glad"]], "alpha": 0.5 } } },
                "bow": { "parts": { "head": { "angle": 20 } } } },
            "skins": { "gold": { "calm": "gold/calm" }, "woman": "../woman" } })");
        Write("woman/rig.json", R"({ "size": [80, 160], "parts": [ { "name": "body", "at": [40, 160] } ],
            "animations": { "cheer": { "length": 1, "parts": { "body": { "y": -5 } } } } })");
        Context::Get().Set(std::make_shared<Assets>(std::vector{folder}));
        character.SetRig(Current<Assets>().Load<const Rig>("man/rig"));
        object.GetTransform().UseRect();
        object.GetTransform().SetPivot({0, 1});
        // The same size as the rig "man", so its parts are not scaled. The pivot above puts the
        // origin at the top left corner.
        object.GetTransform().SetSize({100, 200});
    }
    ~CharacterTest() override { std::filesystem::remove_all(folder); }

    void Write(const char* name, const char* text) {
        std::filesystem::create_directories((folder / name).parent_path());
        std::ofstream(folder / name) << text;
    }
    void Step(int frames = 1) {
        while (frames-- > 0) Current<Loop>().Step(0.125f);
    }

    // The process id keeps test processes that run at the same time out of each other's files.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("characters-" + std::to_string(getpid()));
    SceneObject& object = Current<Scene>().Create("Man");
    AnimationEventRecorder& recorder = object.Add<AnimationEventRecorder>();
    Character& character = object.Add<Character>();
};

TEST_F(CharacterTest, PlaysOnceOrInALoopAndThenTheQueuedAnimation) {
    character.Play("cheer");
    character.Queue("walk");
    EXPECT_EQ(character.Length(), 0.25f);
    Step(2);
    EXPECT_THAT(recorder.events, ElementsAre("over"));
    EXPECT_EQ(character.Playing(), "walk");
    character.Queue("cheer");
    // A queued animation waits for the end of the current round of a loop: three frames reach
    // 0.375 of walk's 0.5 seconds, and the fourth completes it.
    Step(3);
    EXPECT_EQ(character.Playing(), "walk");
    Step();
    EXPECT_EQ(character.Playing(), "cheer");
    Step(3);
    EXPECT_TRUE(character.IsOver());
    EXPECT_THAT(recorder.events, ElementsAre("over", "over"));

    // The second argument overrides the "loop" of the rig, so that walk can be over.
    character.Play("walk", false);
    character.TimeScale = 2;
    Step();
    EXPECT_EQ(character.Position(), 0.25f);
    character.SetPosition(0.375f);
    // At double speed a frame adds 0.25, and 0.375 + 0.25 passes the length of 0.5.
    Step();
    EXPECT_TRUE(character.IsOver());
    character.Play("walk");
    EXPECT_EQ(character.TimeScale, 1);
}

TEST_F(CharacterTest, InstantAndUnknownAnimationsDoNotBlockTheQueue) {
    const LogLines log;  // the rig has no animation "fly"
    // "bow" has neither a length nor timed keys. Cheer ends after two of the four frames, and
    // neither name may keep walk from following it.
    for (const char* brief : {"bow", "fly"}) {
        character.Play("cheer");
        character.Queue(brief);
        character.Queue("walk");
        Step(4);
        EXPECT_EQ(character.Playing(), "walk");
    }
}

TEST_F(CharacterTest, BlendsFromAnInterruptedAnimationIntoTheNext) {
    const auto bodyX = [&] { return character.TransformOf("body").origin.x; };
    character.Play("walk");
    Step(2);
    EXPECT_EQ(bodyX(), 55);
    character.Play("cheer");
    // Cheer does not move the body, whose resting x is 50. The blend begins at the 55 where walk
    // was interrupted, so nothing jumps.
    EXPECT_EQ(bodyX(), 55);
    Current<Loop>().Step(0.075f);
    // Halfway from 55 to 50 after 0.075 seconds. The tolerance is needed because 0.075 is not
    // exact in binary.
    EXPECT_NEAR(bodyX(), 52.5f, 1e-3f);
    Current<Loop>().Step(0.1f);
    EXPECT_EQ(bodyX(), 50);
}

TEST_F(CharacterTest, KeepsItsSkinIfTheNewOneIsDamaged) {
    Write("actor/rig.json", R"({ "size": [9, 9], "skins": { "woman": "../woman", "ghost": "../ghost" } })");
    Write("ghost/rig.json", "{ torn");
    // The folder is added again because these rigs were written after the fixture had set up its
    // Assets.
    Current<Assets>().Add(folder);
    character.SetRig(Current<Assets>().Load<const Rig>("actor/rig"));
    character.SetSkin("woman");
    character.Play("cheer");
    EXPECT_THROW(character.SetSkin("ghost"), std::runtime_error);
    Step();
    // The actor has no animations of its own, so cheer can only go on if the skin "woman" is still
    // in place.
    EXPECT_EQ(character.Position(), 0.125f);
}

TEST_F(CharacterTest, SkinReplacesSpritesOrTheWholeRig) {
    EXPECT_THAT(character.Skins(), ElementsAre("gold", "woman"));
    const Rig& rig = *character.GetRig();
    // A skin given as an object replaces single sprites and leaves the others, such as "glad", at
    // the rig's own address. A skin given as a string names another rig, whose folder then
    // supplies the sprites.
    EXPECT_EQ(rig.AddressOf("calm", &rig.skins[0]), "man/gold/calm");
    EXPECT_EQ(rig.AddressOf("glad", &rig.skins[0]), "man/glad");
    EXPECT_EQ(rig.AddressOf("calm", &rig.skins[1]), "woman/calm");

    character.Play("cheer");
    Step();
    character.SetSkin("woman");
    // The running animation is looked up by name in the new rig, whose cheer lasts 1 second, and
    // keeps its position.
    EXPECT_EQ(character.Length(), 1);
    EXPECT_EQ(character.Position(), 0.125f);
    // The factor is 200 / 160 = 1.25, so x is 40 * 1.25 = 50. The rig counts y downwards and the
    // object upwards, which gives -(160 - 5) * 1.25 = -193.75.
    EXPECT_EQ(character.TransformOf("body").origin, (Vector2{50, -193.75f}));  // scaled up to the size of the object
    character.SetSkin("");
    EXPECT_EQ(character.Length(), 0.25f);
    const LogLines log;
    character.SetSkin("silver");
    character.Play("fly");
    // An unknown skin and an unknown animation each log one line instead of throwing.
    EXPECT_EQ(LogLines::others.size(), 2u);
}

TEST_F(CharacterTest, MissingSpritesAreLoggedOnceAndNotDrawn) {
    // The dummy driver lets SDL work without a screen. The override priority makes it win over an
    // environment variable, and the hint is reset at the end for later tests.
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "dummy", SDL_HINT_OVERRIDE);
    Context::Get().Set(std::make_shared<Display>(Display::Kind::Picture, Vector2{8, 8}, ""));
    const LogLines log;
    // Several frames are drawn because a single one could not show that the messages do not
    // repeat.
    for (int frame = 0; frame < 3; ++frame) character.Draw(Current<Display>().GetPainter(), {});
    EXPECT_EQ(LogLines::errors.size(), 2u) << "Each of the two missing sprites should be logged once";
    SDL_ResetHint(SDL_HINT_VIDEODRIVER);
}

TEST(RigTest, EveryAnimationInTheGameCanBePlayed) {
    int figures = 0;
    for (const Assets::Entry* entry : Current<Assets>().Under("art/")) {
        if (!entry->address.ends_with("/rig")) continue;
        const auto rig = Current<Assets>().Load<const Rig>(entry->address);
        auto& character = Current<Scene>().Create(entry->address).Add<Character>();
        character.SetRig(rig);
        for (const auto& [name, animation] : rig->animations) {
            character.Play(name);
            // One step of the full length takes the animation to its end. There is no expectation
            // in the loop: an exception from loading or playing fails the test.
            Current<Loop>().Step(animation.length);
        }
        ++figures;
    }
    // Without a minimum the test would pass even if no rig were found.
    EXPECT_GE(figures, 9);
}

}  // namespace
