/*
 * Drives tweens, sequences, animators and characters by stepping the loop by hand and then reading
 * the transform, the image or the recorded events. Tweens and animators act on the one object that
 * the fixture creates. AnimatorTest extends this fixture with a small state machine read from JSON
 * and with a listener that notes events in the order they arrive. Time passes in the steps a test
 * asks for, so the expected values can be worked out from the durations.
 */
#include "Engine/Interface/Image.h"
#include "Engine/Motion/Animator.h"
#include "Engine/Motion/Character.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

namespace {

class MotionTest : public testing::Test {
protected:
    Loop& loop = Current<Loop>();
    SceneObject& object = Current<Scene>().Create("Thing");
    // Members are initialised in the order of their declaration, so this one must stay below
    // object.
    Transform& place = object.GetTransform();
};

TEST_F(MotionTest, ACurveStandsStillBeyondItsEnds) {
    // The easing of a key shapes the segment that ends at it, so halfway from 10 to 20 the linear
    // curve gives 15.
    const Curve curve{{1, 10}, {2, 20, Ease::Linear}, {3, 0, Ease::Linear}};
    EXPECT_EQ(curve.At(0), 10);
    EXPECT_EQ(curve.At(1.5f), 15);
    EXPECT_EQ(curve.At(9), 0);
    for (const auto& [ease, name] : NamesOf<Ease>) {
        EXPECT_NEAR(Apply(ease, 0), 0, 1e-5f) << name;
        EXPECT_NEAR(Apply(ease, 1), 1, 1e-5f) << name;
    }
}

TEST_F(MotionTest, ATweenBringsItsTargetThereAndResumesWhoeverWaits) {
    const Task<> end = MoveTo(object, {10, 0}, 1).With(Ease::Linear).Ended();
    loop.Step(0.25f);
    EXPECT_EQ(place.LocalPosition().x, 2.5f);
    // This step goes 0.25 seconds beyond the end, yet the target must stop at exactly 10.
    loop.Step(1);
    EXPECT_EQ(place.LocalPosition().x, 10);
    EXPECT_TRUE(end.HasSucceeded());
}

TEST_F(MotionTest, AKillStopsInPlaceOrJumpsToTheEnd) {
    const Tween stopped = MoveTo(object, {10, 0}, 1).With(Ease::Linear);
    const Tween finished = ScaleTo(object, {2, 2}, 1);
    const Task<> wait = stopped.Ended();
    loop.Step(0.5f);
    stopped.Kill();
    EXPECT_TRUE(wait.HasSucceeded());
    // The move was already killed at x = 5, so jumping to the end affects just the scaling, which
    // is still running.
    KillTweens(object, true);
    loop.Step(1);
    EXPECT_EQ(place.LocalPosition().x, 5);
    EXPECT_EQ(place.LocalScale().x, 2);
}

TEST_F(MotionTest, ATweenEndsWithItsTarget) {
    const Task<> wait = MoveTo(object, {10, 0}, 1).Ended();
    object.Destroy();
    loop.Step(0.1f);
    EXPECT_TRUE(wait.HasEnded());
}

TEST_F(MotionTest, ASequenceRunsOneAfterAnotherAndTogether) {
    std::vector<float> called;
    Sequence sequence;
    // Append starts after everything before it, including the longer joined scaling. The first
    // move takes seconds 0 to 1, the scaling 0 to 2, the pause 2 to 3 and the second move 3 to 4.
    // At 1.5 seconds the scale is therefore 1 + 2 * 0.75 = 2.5, and at 3.5 seconds x is 5 on its
    // way back.
    sequence.Append(MoveToX(object, 10, 1).With(Ease::Linear)).Join(ScaleTo(object, {3, 3}, 2).With(Ease::Linear)).Pause(1);
    sequence.Append(MoveToX(object, 0, 1).With(Ease::Linear)).Call([&] { called.push_back(place.LocalPosition().x); });
    loop.Step(1.5f);
    EXPECT_EQ(place.LocalPosition().x, 10);
    EXPECT_EQ(place.LocalScale().x, 2.5f);
    loop.Step(2);
    EXPECT_NEAR(place.LocalPosition().x, 5, 0.01f);
    loop.Step(1);
    EXPECT_THAT(called, ElementsAre(0));
    EXPECT_FALSE(sequence.IsRunning());
}

TEST_F(MotionTest, ATweenRepeatsBackAndForth) {
    // The two runs count the way there and the way back: after 1.25 seconds a quarter of the
    // return is done, which leaves 7.5, and the tween ends where it began.
    const Tween tween = MoveToX(object, 10, 1).With(Ease::Linear).Repeat(2, true);
    loop.Step(1.25f);
    EXPECT_EQ(place.LocalPosition().x, 7.5f);
    loop.Step(1);
    EXPECT_EQ(place.LocalPosition().x, 0);
    EXPECT_FALSE(tween.IsRunning());
}

// Notes what the animator reports: plain names for events within clips, "+" for entering a state
// and "-" for leaving it, so that one list shows their order.
class Ear final : public Component, public IAnimationEventHandler, public IAnimationStateHandler {
    DESCRIBED(Ear)
public:
    void OnAnimationEvent(const std::string& event) override { heard.push_back(event); }
    void OnAnimationEnterState(const std::string& event) override { heard.push_back("+" + event); }
    void OnAnimationExitState(const std::string& event) override { heard.push_back("-" + event); }
    std::vector<std::string> heard;
};
DESCRIBE(Ear) { is.A<Component>(); }

class AnimatorTest : public MotionTest {
protected:
    AnimatorTest() {
        // The object rests at 5 rather than 0, so the tests can tell whether a clip adds to the
        // resting position or replaces it.
        place.SetLocalPosition({5, 0});
        auto controller = std::make_shared<AnimatorController>();
        // Idle leads to Glow while Fill is true, and the trigger leads to Tap from any state. Tap
        // returns to Idle once its clip has played through, Glow as soon as Fill is false. The
        // empty part name stands for the animated object itself.
        Detail::ReadDescribed(AnimatorController::Class(), controller.get(), JsonTree::parse(R"({
            "Parameters": {"tap": "trigger", "Fill": false},
            "Clips": {
                "tap": {"length": 1, "events": [[1, "end_tap"]], "parts": {"": {"x": [[0, 0], [1, 10, "linear"]], "scale": [[0, 2]]}}},
                "glow": {"length": 1, "loop": true, "events": [[0.5, "half"]], "parts": {"": {"Image.FillAmount": [[0, 0], [1, 1, "linear"]], "colour": [[0, "#000000"]]}}}
            },
            "States": {"Idle": {"Transitions": [{"To": "Glow", "When": {"Fill": true}}]},
                       "Tap": {"Clip": "tap", "EnterEvent": "tap", "ExitEvent": "tap", "Transitions": [{"To": "Idle", "ExitTime": 1}]},
                       "Glow": {"Clip": "glow", "Transitions": [{"To": "Idle", "When": {"Fill": false}}]}},
            "FromAny": [{"To": "Tap", "When": {"tap": true}}]})"), {.rejectsUnknownMembers = true});
        controller->OnLoaded();
        object.Add<Image>();
        ear = &object.Add<Ear>();
        auto component = std::make_shared<Animator>();
        // The controller is set before the component joins the object, so it is there from the
        // start.
        component->Controller = controller;
        animator = static_cast<Animator*>(&object.Add(component));
    }
    Ear* ear;
    Animator* animator;
};

TEST_F(AnimatorTest, ATriggerPlaysItsClipOnceAndEverythingReturnsToRest) {
    animator->SetTrigger("tap");
    // A trigger reads as true until a transition uses it up, which happens in the next step.
    EXPECT_TRUE(animator->GetBool("tap"));
    loop.Step(0.5f);
    EXPECT_FALSE(animator->GetBool("tap"));
    EXPECT_EQ(animator->State(), "Tap");
    // Halfway through the clip its curve gives 5, which is added to the resting position of 5.
    EXPECT_EQ(place.LocalPosition().x, 10);
    EXPECT_EQ(place.LocalScale().x, 2);
    loop.Step(0.5f);
    loop.Step(0.1f);
    EXPECT_EQ(animator->State(), "Idle");
    EXPECT_EQ(place.LocalPosition().x, 5);
    EXPECT_EQ(place.LocalScale().x, 1);
    EXPECT_THAT(ear->heard, ElementsAre("+tap", "end_tap", "-tap"));
}

TEST_F(AnimatorTest, ABoolHoldsALoopThatMovesMembersAndColours) {
    const Image& image = *object.Get<Image>();
    animator->SetBool("Fill", true);
    // The clip lasts one second and loops, so 2.25 seconds leave it at 0.25 in its third round.
    // The event at 0.5 was passed in the first two rounds, hence two entries.
    loop.Step(2.25f);
    EXPECT_EQ(image.FillAmount, 0.25f);
    EXPECT_EQ(image.colour, (Colour{0, 0, 0, 1}));
    EXPECT_EQ(ear->heard.size(), 2u);
    animator->SetBool("Fill", false);
    // Evaluating with no elapsed time is enough to take the transition and give the members their
    // resting values back.
    animator->Evaluate(0);
    EXPECT_EQ(image.FillAmount, 1);
    EXPECT_EQ(image.colour, Colour{});
}

TEST_F(AnimatorTest, AStateCanBePlayedFromTheMiddle) {
    animator->Play("Tap", 0.5f);
    // Play shows the pose at once, without a step of the loop.
    EXPECT_EQ(place.LocalPosition().x, 10);
    EXPECT_EQ(animator->NormalizedTime(), 0.5f);
    EXPECT_EQ(animator->StateLength(), 1);
}

TEST_F(MotionTest, ACharacterPlaysItsAnimationsInTurn) {
    auto& rosa = object.Add<Character>();
    rosa.rig = Current<Assets>().Load<const Rig>("art/guests/rosa/rig");
    std::vector<std::string> heard;
    const Handle events = rosa.OnEvent.Listen([&](const std::string& event) { heard.push_back(event); });
    const Task<> happy = rosa.PlayOnce("happy");
    rosa.Queue("idle");
    // The extra tenth of a second takes the character past the end of the first animation and into
    // the queued one.
    RunFor(rosa.LengthOf("happy") + 0.1f);
    EXPECT_TRUE(happy.HasSucceeded());
    EXPECT_THAT(heard, ElementsAre("happy_exit"));
    EXPECT_EQ(rosa.Playing(), "idle");
    RunFor(10);
    EXPECT_EQ(rosa.Playing(), "idle");
    const Task<> taste = rosa.PlayOnce("taste");
    // Starting another animation must end the wait for the interrupted one, or its waiter would
    // hang forever.
    rosa.Play("wait");
    EXPECT_TRUE(taste.HasEnded());
}

}  // namespace
