/*
 * Drives the loop by hand, with Step and StepAfter instead of real waiting, and checks when waits,
 * delays and phase callbacks come due. The tests create their tasks first and then step the loop,
 * because a pending wait is only looked at again in a later step. They share the loop that
 * Current<Loop>() returns.
 */
#include "Engine/Loop/Loop.h"

#include "Support.h"

namespace {

TEST(LoopTest, WaitUntilChecksAtOnceAndWaitFramesUntilInTheNextFrame) {
    const auto isTrue = [] { return true; };
    EXPECT_TRUE(WaitUntil(isTrue).HasSucceeded());
    const Task<> later = WaitFramesUntil(isTrue);
    EXPECT_FALSE(later.HasEnded());
    Current<Loop>().Step(0);
    EXPECT_TRUE(later.HasSucceeded());
}

TEST(LoopTest, DelaysFollowTheTimeScaleUnlessTheyAreUnscaled) {
    Loop& loop = Current<Loop>();
    const Task<> scaled = Delay(1), unscaled = UnscaledDelay(1);
    EXPECT_TRUE(Delay(0).HasSucceeded());
    loop.TimeScale = 0;
    // With a time scale of 0 this step adds 2 seconds to the unscaled delay but nothing to the
    // scaled one.
    loop.Step(2);
    EXPECT_TRUE(unscaled.HasSucceeded());
    EXPECT_FALSE(scaled.HasEnded());
    loop.TimeScale = 1;
    loop.Step(1);
    EXPECT_TRUE(scaled.HasSucceeded());
}

TEST(LoopTest, LimitsTheDeltaTimeOfASlowFrameButNotRealTime) {
    Loop& loop = Current<Loop>();
    const Task<> delay = UnscaledDelay(1);
    loop.StepAfter(0.05);
    loop.StepAfter(60);
    // The 60 second frame counts as 0.1, so the delay has seen about 0.15 of its 1 second.
    EXPECT_FLOAT_EQ(loop.UnscaledDeltaTime(), 0.1f);
    EXPECT_FALSE(delay.HasEnded());
    EXPECT_NEAR(loop.RealTime(), 60.05, 1e-6);
}

TEST(LoopTest, RunsPhasesInOrderAndResumesWaitsInTheirPhase) {
    Loop& loop = Current<Loop>();
    std::vector<std::string> order;
    const Handle late = loop.Every(Phase::LateUpdate, [&] { order.push_back("late"); });
    const Handle early = loop.Every(Phase::Update, [&] { order.push_back("update"); });
    // The list and the name are parameters, not captures, because a suspended coroutine keeps its
    // parameters but not the closure it was called on.
    const auto awaitAndRecord = [](Task<> task, std::vector<std::string>& order, std::string name) -> Task<> {
        co_await task;
        order.push_back(name);
    };
    awaitAndRecord(EndOfFrame(), order, "end").Forget();
    awaitAndRecord(NextFrame(), order, "frame").Forget();
    awaitAndRecord(Frames(2), order, "two frames").Forget();
    // Registration order is deliberately unlike the expected order, so only the phases can produce
    // it. "two frames" needs a second step.
    loop.Step(0);
    EXPECT_THAT(order, ElementsAre("update", "frame", "late", "end"));
}

TEST(LoopTest, CancelledAndDroppedWaitsAreNotCheckedAgain) {
    int checks = 0;
    const CancelSource cancel;
    const Task<> cancelled = WaitUntil([&] { return ++checks > 100; }, cancel.Token());
    {
        const Task<> dropped = WaitUntil([&] { return ++checks > 100; });
    }
    cancel.Cancel();
    EXPECT_EQ(cancelled.Status(), TaskStatus::Canceled);
    RunFor(1);
    // One check each from the two calls to WaitUntil, and none during the second that follows.
    EXPECT_EQ(checks, 2);
}

}  // namespace
