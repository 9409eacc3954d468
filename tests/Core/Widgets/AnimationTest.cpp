/*
 * Checks the waits of AnimatorAsync and the log lines of a debugged state, on the box of
 * AnimationFixture. A wait starts with a command and ends on its event, its timeout or a later
 * command for the same parameter. The tests step the loop by hand, so each ending can be placed in
 * a certain frame.
 */
#include "Core/Widgets/Animation/AnimationStateBehaviours.h"
#include "Core/Widgets/Animation/AnimatorAsync.h"
#include "Core/Widgets/AnimationFixture.h"

using namespace Core;

namespace {

class Info final : public Component, public IAnimatorDebugInfoProvider {
    DESCRIBED(Info)
public:
    std::string DebugInfo() const override { return "tray 2"; }
};
DESCRIBE(Info) { is.A<Component>(); }

class AnimationTest : public AnimationFixture {
protected:
    AnimatorAsync& async = box.Add<AnimatorAsync>();
};

TEST_F(AnimationTest, CommandCompletesOnItsEventItsTimeoutOrTheNextCommand) {
    const Task<> opened = async.SetTriggerAsync("open", "end_open", 9);
    const Task<> late = async.SetTriggerAsync("close", "never", 0.25f);
    const Task<> lit = async.SetBoolAsync("IsLit", "never", true, 9);
    EXPECT_TRUE(animator.GetBool("IsLit"));
    // The timeout of 0.25 seconds equals two frames, but the wait only ends in the third.
    Step(2);
    EXPECT_FALSE(late.HasEnded());
    Step();
    EXPECT_TRUE(late.HasSucceeded());
    // Commands for other parameters leave this wait alone, in contrast to AnimatorAsyncProxy.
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
    // Even a timeout of 0 needs one frame in which time runs and the box is active.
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

// Starts its next wait as soon as the previous one completes, possibly while the event is still
// being handled. Both pointers must outlive the coroutine.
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
    // The second wait begins during this event and must not be completed by it, or the count would
    // run on to 3.
    EXPECT_EQ(count, 1);
    async.SetTrigger("open");
    EXPECT_EQ(count, 2);
    // Destroying the box cancels the third wait, and the cancellation passes on to the coroutine's
    // own task.
    box.Destroy();
    Step();
    EXPECT_EQ(opening.Status(), TaskStatus::Canceled);
}

TEST_F(AnimationTest, DebuggedStateWritesToTheLog) {
    animator.Play("Open");
    // Added between entering and leaving, so only the exit line carries its text.
    box.Add<Info>();
    animator.Play("Idle");
    EXPECT_THAT(LogLines::others, ElementsAre("[DebugStateBehaviour]: Enter state Open (lid) ",
                                              "[DebugStateBehaviour]: Exit state Open (lid) (tray 2)"));
}

}  // namespace
