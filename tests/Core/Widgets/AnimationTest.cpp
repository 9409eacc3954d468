#include "Core/Toolbox/AnimatorAsyncProxy.h"
#include "Core/Widgets/Animation/AnimatorAsync.h"
#include "Engine/Motion/Character.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

using namespace Core;

namespace {

class Info final : public Component, public IAnimatorDebugInfoProvider {
    DESCRIBED(Info)
public:
    std::string DebugInfo() const override { return "tray 2"; }
};
DESCRIBE(Info) { is.A<Component>(); }

class AnimationTest : public testing::Test {
protected:
    AnimationTest() {
        auto controller = std::make_shared<AnimatorController>();
        Detail::ReadDescribed(AnimatorController::Class(), controller.get(), JsonTree::parse(R"({
            "parameters": { "open": "trigger", "close": "trigger", "IsLit": false },
            "states": {
                "Idle": {},
                "Open": { "length": 0.5, "events": [[0.5, "end_open"]], "next": "Idle", "behaviours": {
                    "AnimationEnterStateEventDispatcher": { "EventName": "opening" }, "AnimationExitStateEventDispatcher": { "EventName": "opened" },
                    "DebugStateBehaviour": { "Marker": "lid" } } } },
            "when": { "open": "Open" } })"),
                              {.rejectsUnknownMembers = true});
        controller->OnLoaded();
        animator.SetController(controller);
    }
    void Step(int frames = 1) {
        while (frames-- > 0) Current<Loop>().Step(0.125f);
    }

    const LogLines log;
    SceneObject& box = Current<Scene>().Create("Box");
    Animator& animator = box.Add<Animator>();
    AnimatorAsync& async = box.Add<AnimatorAsync>();
    AnimatorAsyncProxy& proxy = box.Add<AnimatorAsyncProxy>();
};

TEST_F(AnimationTest, CommandCompletesOnItsEventItsTimeoutOrTheNextCommand) {
    const Task<> opened = async.SetTriggerAsync("open", "end_open", 9);
    const Task<> late = async.SetTriggerAsync("close", "never", 0.25f);
    const Task<> lit = async.SetBoolAsync("IsLit", "never", true, 9);
    EXPECT_TRUE(animator.GetBool("IsLit"));
    Step(2);
    EXPECT_FALSE(late.HasEnded());
    Step();
    EXPECT_TRUE(late.HasSucceeded());
    EXPECT_FALSE(opened.HasEnded());
    Step(2);
    EXPECT_TRUE(opened.HasSucceeded());
    async.SetBool("IsLit", false);
    EXPECT_TRUE(lit.HasSucceeded());

    const Task<> first = async.SetTriggerAsync("open", "end_open", 9);
    const Task<> second = async.SetTriggerAsync("open", "end_open", 9);
    EXPECT_TRUE(first.HasSucceeded());
    EXPECT_FALSE(second.HasEnded());
}

TEST_F(AnimationTest, TimeoutsDoNotElapseWhilePausedOrInactive) {
    const Task<> wait = async.HandleEvent("open", "never", 0);
    Current<Loop>().TimeScale = 0;
    Step();
    EXPECT_FALSE(wait.HasEnded());
    Current<Loop>().TimeScale = 1;
    box.SetActive(false);
    Step();
    EXPECT_FALSE(wait.HasEnded());
    box.SetActive(true);
    Step();
    EXPECT_TRUE(wait.HasSucceeded());
}

Task<> OpenAgain(AnimatorAsync* async, int times, int* count) {
    while (times-- > 0) {
        co_await async->SetTriggerAsync("open", "end_open", 9);
        ++*count;
    }
}

TEST_F(AnimationTest, EventCompletesOnlyWaitsThatBeganBeforeIt) {
    int count = 0;
    const Task<> opening = OpenAgain(&async, 3, &count);
    async.OnAnimationEvent("end_open");
    EXPECT_EQ(count, 1);
    async.SetTrigger("open");
    EXPECT_EQ(count, 2);
    box.Destroy();
    Step();
    EXPECT_EQ(opening.Status(), TaskStatus::Canceled);
}

TEST_F(AnimationTest, StateReportsWhenItIsEnteredAndLeft) {
    const Task<> opening = proxy.WaitEvent("opening"), also = proxy.WaitEvent("opening");
    const Task<> opened = proxy.SetTrigger(Animator::Hash("open"), "opened");
    Step();
    EXPECT_TRUE(opening.HasSucceeded());
    EXPECT_TRUE(also.HasSucceeded());
    EXPECT_FALSE(opened.HasEnded());
    Step(4);
    EXPECT_TRUE(opened.HasSucceeded());
    EXPECT_TRUE(proxy.Play("Open", "opening").HasSucceeded());
}

TEST_F(AnimationTest, WaitsEndOnANewCommandOrCancellation) {
    const CancelSource source;
    const Task<> first = proxy.SetBool("IsLit", true, "opened");
    const Task<> second = proxy.SetTrigger("open", "opened", source.Token());
    EXPECT_TRUE(first.HasSucceeded());
    source.Cancel();
    EXPECT_EQ(second.Status(), TaskStatus::Canceled);
    Step(5);
    EXPECT_EQ(second.Status(), TaskStatus::Canceled);

    animator.SetEnabled(false);
    EXPECT_TRUE(proxy.Play("Open", "opened").HasSucceeded());
    EXPECT_EQ(animator.StateName(), "Idle");
}

TEST_F(AnimationTest, DebuggedStateWritesToTheLog) {
    animator.Play("Open");
    box.Add<Info>();
    animator.Play("Idle");
    EXPECT_THAT(LogLines::others, ElementsAre("[DebugStateBehaviour]: Enter state Open (lid) ",
                                              "[DebugStateBehaviour]: Exit state Open (lid) (tray 2)"));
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
    EXPECT_EQ(character.TimeScale, 2);
    EXPECT_FLOAT_EQ(animator.StateLength(), character.Length());
}

}  // namespace
