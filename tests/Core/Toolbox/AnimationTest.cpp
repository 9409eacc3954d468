/*
 * Checks that the tasks of AnimatorAsyncProxy follow the state events of the fixture's box, with
 * Step moving the frames on. Another test builds its own controller and lets animator states
 * choose what a Character plays. The last one calls GetMiddleRotation directly, without a scene.
 */
#include "Core/Toolbox/AnimationsHelper.h"
#include "Core/Toolbox/AnimatorAsyncProxy.h"
#include "Core/Widgets/AnimationFixture.h"
#include "Engine/Motion/Character.h"

using namespace Core;

namespace {

class AnimatorAsyncProxyTest : public AnimationFixture {
protected:
    AnimatorAsyncProxy& proxy = box.Add<AnimatorAsyncProxy>();
};

TEST_F(AnimatorAsyncProxyTest, StateReportsWhenItIsEnteredAndLeft) {
    const Task<> opening = proxy.WaitEvent("opening"), also = proxy.WaitEvent("opening");
    const Task<> opened = proxy.SetTrigger(Animator::Hash("open"), "opened");
    Step();
    EXPECT_TRUE(opening.HasSucceeded());
    EXPECT_TRUE(also.HasSucceeded());
    EXPECT_FALSE(opened.HasEnded());
    // The first frame enters Open, which lasts 0.5 seconds, so four more frames of 0.125 seconds
    // reach the event of its exit.
    Step(4);
    EXPECT_TRUE(opened.HasSucceeded());
    EXPECT_TRUE(proxy.Play("Open", "opening").HasSucceeded());
}

TEST_F(AnimatorAsyncProxyTest, WaitsEndOnANewCommandOrCancellation) {
    const CancelSource source;
    const Task<> first = proxy.SetBool("IsLit", true, "opened");
    const Task<> second = proxy.SetTrigger("open", "opened", source.Token());
    // A newer command ends the older wait as a success, although "opened" has not been raised yet.
    EXPECT_TRUE(first.HasSucceeded());
    source.Cancel();
    EXPECT_EQ(second.Status(), TaskStatus::Canceled);
    // Five frames are enough for "opened" in the test above; here they must not change a cancelled
    // task.
    Step(5);
    EXPECT_EQ(second.Status(), TaskStatus::Canceled);

    // While the animator is disabled the state stays Idle, so Play has to return a finished task
    // or its caller would wait forever.
    animator.SetEnabled(false);
    EXPECT_TRUE(proxy.Play("Open", "opened").HasSucceeded());
    EXPECT_EQ(animator.StateName(), "Idle");
}

TEST(SkeletonAnimatorTest, AnimatorStatesSelectTheAnimationsOfACharacter) {
    auto controller = std::make_shared<AnimatorController>();
    Detail::ReadDescribed(AnimatorController::Class(), controller.get(), JsonTree::parse(R"({
        "parameters": { "happy": "trigger", "SkeletonSpeed": 1.0 },
        "states": {
            "Waiting": { "length": 1, "loop": true, "behaviours": { "SkeletonAnimatorBehaviour": { "Animations": ["idle"] } } },
            "Happy": { "length": 1, "speed": "SkeletonSpeed", "next": "Waiting", "behaviours": {
                "SkeletonAnimatorBehaviour": { "Animations": ["happy"], "RandomizeSpeed": true, "MinSpeed": 2, "MaxSpeed": 2 } } } },
        "when": { "happy": "Happy" } })"),
                          {.rejectsUnknownMembers = true});
    controller->OnLoaded();
    SceneObject& guest = Current<Scene>().Create("Guest");
    auto& character = guest.Add<Character>();
    character.SetRig(Current<Assets>().Load<const Rig>("art/guests/rosa/rig"));
    auto& animator = guest.Add<Animator>();
    animator.SetController(controller);
    RunFor(0.1);
    EXPECT_EQ(character.Playing(), "idle");
    animator.SetTrigger("happy");
    RunFor(0.1);
    EXPECT_EQ(character.Playing(), "happy");
    // MinSpeed and MaxSpeed are both 2, which makes the randomized speed predictable.
    EXPECT_EQ(character.TimeScale, 2);
    EXPECT_FLOAT_EQ(animator.StateLength(), character.Length());
}

TEST(AnimationsHelperTest, MiddleRotationLiesBetweenBothDirections) {
    // The points form a right-angled corner, first along x and then along y.
    const auto [degrees, weight] = GetMiddleRotation({0, 0}, {1, 0}, {1, 1});
    EXPECT_NEAR(degrees, -45, 0.001f);
    EXPECT_NEAR(weight, 0.5f, 0.001f);
}

}  // namespace
