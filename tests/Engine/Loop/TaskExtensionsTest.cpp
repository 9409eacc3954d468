/*
 * Checks how tasks are combined and continued, and how AsyncTrigger wakes its waiters. The tests
 * hold TaskSource objects and complete, fail or drop them in a chosen order, then look at the
 * combined task. Some results are read only after a Step(0), which gives the loop one frame
 * without letting time pass.
 */
#include "Engine/Loop/TaskExtensions.h"

#include "Support.h"

namespace {

const auto Burnt = std::make_exception_ptr(std::runtime_error("burnt"));

TEST(TaskExtensionsTest, WhenAllReportsProgressAndCollectsFailures) {
    std::vector<float> progress;
    const auto report = [&progress](float share) { progress.push_back(share); };
    const std::array<TaskSource<>, 3> dishes;
    const std::vector<Task<>> tasks{dishes[0].GetTask(), dishes[1].GetTask(), dishes[2].GetTask()};
    const Task<> all = WhenAll(tasks, report);
    // The shares count finished tasks, not positions in the list, so finishing in the order 2, 0,
    // 1 still reports 1/3, 2/3, 1.
    for (const size_t next : {2, 0, 1}) dishes[next].TrySet();
    EXPECT_THAT(progress, ElementsAre(1 / 3.0f, 2 / 3.0f, 1));
    Current<Loop>().Step(0);
    EXPECT_TRUE(all.HasSucceeded());

    const TaskSource<> soup, fish;
    // The temporary source dies at the end of this statement without a result, which cancels its
    // task. fish stays pending, and the meal is still expected to end with the two errors.
    const Task<> meal = WhenAll({soup.GetTask(), fish.GetTask(), TaskSource<>().GetTask()}, report);
    soup.TryFail(Burnt);
    Current<Loop>().Step(0);
    try {
        meal.Result();
        FAIL();
    } catch (const AggregateException& error) {
        EXPECT_EQ(error.Errors.size(), 2u) << "The failed and the cancelled task should both be reported";
    }
}

TEST(TaskExtensionsTest, WhenAllKeepsTheResultsBeforeAFailure) {
    const TaskSource<int> first, second, third;
    std::vector<int> results;
    const Task<> all = WhenAll({first.GetTask(), second.GetTask(), third.GetTask()}, &results);
    const auto any = WhenAny(std::vector{first.GetTask(), third.GetTask()});
    third.TrySet(3);
    second.TryFail(Burnt);
    first.TrySet(1);
    EXPECT_THROW(all.Result(), std::runtime_error);
    // Results are kept in list order up to the first failed task: the 3 of the third task is left
    // out although it was set first.
    EXPECT_THAT(results, ElementsAre(1));
    // The index refers to the list given to WhenAny, where third is at position 1.
    EXPECT_EQ(any.Result(), std::pair(size_t{1}, 3));
}

TEST(TaskExtensionsTest, ContinueWithRunsTheNextStepOrTheErrorHandler) {
    std::string calls;
    const auto next = [&calls] { calls += "next "; };
    const auto fail = [] { std::rethrow_exception(Burnt); };
    const auto onError = [&calls](const std::exception_ptr& error) { calls += Log::Describe(error) + " "; };
    const TaskSource<> soup;
    soup.TryFail(Burnt);
    EXPECT_TRUE(ContinueWith(Done(), next, onError).HasSucceeded());
    EXPECT_TRUE(ContinueWith(soup.GetTask(), next, onError).HasSucceeded());
    // An exception thrown by the next step reaches the same handler as a failure of the task
    // before it.
    EXPECT_TRUE(ContinueWith(Done(), fail, onError).HasSucceeded());
    EXPECT_EQ(calls, "next burnt burnt ");
}

TEST(AsyncTriggerTest, FireCompletesAllCurrentWaitsAndAnyTokenCancelsThem) {
    AsyncTrigger landed;
    const CancelSource cancel;
    const Task<> first = landed.Wait(), second = landed.Wait(cancel.Token());
    landed.Fire();
    EXPECT_TRUE(first.HasSucceeded() && second.HasSucceeded());
    // Both waits belong to the same round, so cancelling through one token also ends the wait that
    // has none.
    const Task<> withToken = landed.Wait(cancel.Token()), withoutToken = landed.Wait();
    EXPECT_FALSE(withToken.HasEnded());
    cancel.Cancel();
    EXPECT_EQ(withoutToken.Status(), TaskStatus::Canceled);
    EXPECT_EQ(landed.Wait(cancel.Token()).Status(), TaskStatus::Canceled);
    landed.Fire();
    // A Fire is not remembered: a wait that begins afterwards needs the next one.
    EXPECT_FALSE(landed.Wait().HasEnded());
}

}  // namespace
