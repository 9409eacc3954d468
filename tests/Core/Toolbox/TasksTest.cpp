/*
 * Checks the helpers that decide when work runs: one action after another, within the time of a
 * frame, or on the main thread. Nothing here waits for real time. The tests complete actions
 * through `ends`, advance a ManualClock or step the loop, and look at the tasks in between.
 * Progress reports are averaged in the same direct manner.
 */
#include <thread>

#include "Core/Toolbox/AsyncRunner.h"
#include "Core/Toolbox/CompositeProgress.h"
#include "Core/Toolbox/FrameTimeBalancer.h"
#include "Core/Toolbox/MainThread.h"
#include "Support.h"

using namespace Core;

namespace {

/// Creates actions that record their start, and end when the test completes their entry in `ends`.
class AsyncRunnerTest : public testing::Test {
protected:
    // The returned task follows the entry in `ends` until the token is cancelled, so a test can
    // end an action either way.
    AsyncRunner::Action Named(const std::string& name) {
        return [this, name](CancelToken token) {
            started.push_back(name);
            return ends[name].GetTask().Until(token);
        };
    }

    // Entries appear on first use, by the action or by the test.
    std::map<std::string, TaskSource<>> ends;
    std::vector<std::string> started;
    // Declared last and so destroyed first, while the members that its actions use still exist.
    AsyncRunner runner;
};

TEST_F(AsyncRunnerTest, FailureReachesTheCallerAndTheNextActionStarts) {
    const Task<> soup = runner.Run(Named("soup")), fish = runner.Run(Named("fish")), cake = runner.Run(Named("cake"));
    EXPECT_THAT(started, ElementsAre("soup"));
    ends["soup"].TryFail(std::make_exception_ptr(std::runtime_error("burnt")));
    EXPECT_THROW(soup.Result(), std::runtime_error);
    // Completing fish also starts cake within this call, as the next check shows.
    ends["fish"].TrySet();
    EXPECT_TRUE(fish.HasSucceeded());
    EXPECT_THAT(started, ElementsAre("soup", "fish", "cake"));

    // Cancels the running action but leaves the runner usable: tea starts at once.
    runner.Terminate();
    EXPECT_EQ(cake.Status(), TaskStatus::Canceled);
    runner.Run(Named("tea")).Forget();
    EXPECT_EQ(started.back(), "tea");
}

TEST_F(AsyncRunnerTest, RunLatestSkipsAllWaitingActionsButTheLast) {
    const Task<> first = runner.RunLatest(Named("first"));
    const Task<> second = runner.RunLatest(Named("second"));
    const Task<> third = runner.RunLatest(Named("third"));
    // The first action had already started, so its caller sees a cancellation, but the third still
    // has not begun at this point.
    EXPECT_EQ(first.Status(), TaskStatus::Canceled);
    EXPECT_EQ(second.Status(), TaskStatus::Canceled);
    EXPECT_THAT(started, ElementsAre("first"));
    ends["first"].TrySet();
    ends["third"].TrySet();
    EXPECT_THAT(started, ElementsAre("first", "third"));
    EXPECT_TRUE(third.HasSucceeded());
}

TEST(FrameTimeBalancerTest, WaitsForTheNextFrameWhenItsTimeIsUsedUp) {
    auto& clock = static_cast<ManualClock&>(Current<Clock>());
    const FrameTimeBalancer balancer(0.008);
    clock.Advance(0.005);
    EXPECT_TRUE(balancer.Wait().HasEnded());
    // 0.005 + 0.004 = 0.009 seconds exceed the limit of 0.008, so this wait lasts until the next
    // frame, which begins a new measurement.
    clock.Advance(0.004);
    const Task<> wait = balancer.Wait();
    EXPECT_FALSE(wait.HasEnded());
    Current<Loop>().Step(0.01f);
    EXPECT_TRUE(wait.HasEnded());
    EXPECT_TRUE(balancer.Wait().HasEnded());

    // Created without starting, it holds nobody back, however much time passes, until Start is
    // called.
    FrameTimeBalancer idle(0.008, false);
    clock.Advance(1);
    EXPECT_TRUE(idle.Wait().HasEnded());
    idle.Start();
    clock.Advance(1);
    EXPECT_FALSE(idle.Wait().HasEnded());
    idle.Reset();
    EXPECT_TRUE(idle.Wait().HasEnded());
}

TEST(CompositeProgressTest, ReportsTheAverage) {
    std::vector<float> reported;
    CompositeProgress progress([&](float value) { reported.push_back(value); });
    // Both parts are added before the first report, so the finished files count as (1 + 0) / 2 =
    // 0.5.
    const auto files = progress.AddSimpleProgress(), sounds = progress.AddSimpleProgress();
    files(1);
    sounds(0.5f);
    EXPECT_THAT(reported, ElementsAre(0.5f, 0.75f));
}

TEST(MainThreadTest, RunsFunctionsOfOtherThreadsInTheNextFrame) {
    MainThread& main = Current<MainThread>();
    const auto here = std::this_thread::get_id();
    std::vector<bool> done;
    const auto work = [&] { done.push_back(std::this_thread::get_id() == here); };
    main.Run(work);
    // Joining first proves that the call has returned, yet the work must stay queued until the
    // loop steps on this thread.
    std::thread([&] { main.Run(work); }).join();
    EXPECT_THAT(done, ElementsAre(true));
    Current<Loop>().Step(0);
    EXPECT_THAT(done, ElementsAre(true, true));
}

}  // namespace
