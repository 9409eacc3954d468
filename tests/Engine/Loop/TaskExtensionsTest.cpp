#include "Engine/Loop/TaskExtensions.h"

#include <thread>

#include "Engine/Loop/MainThread.h"
#include "Support.h"

namespace {

const auto Burnt = std::make_exception_ptr(std::runtime_error("burnt"));

TEST(TaskExtensionsTest, WhenAllReportsProgressAndCollectsFailures) {
    std::vector<float> told;
    const auto tell = [&told](float part) { told.push_back(part); };
    const std::array<TaskSource<>, 3> dishes;
    const std::vector<Task<>> tasks{dishes[0].GetTask(), dishes[1].GetTask(), dishes[2].GetTask()};
    const Task<> all = WhenAll(tasks, tell);
    for (const size_t next : {2, 0, 1}) dishes[next].TrySet();
    EXPECT_THAT(told, ElementsAre(1 / 3.0f, 2 / 3.0f, 1));
    Current<Loop>().Step(0);
    EXPECT_TRUE(all.HasSucceeded());

    const TaskSource<> soup, fish;
    const Task<> meal = WhenAll({soup.GetTask(), fish.GetTask(), TaskSource<>().GetTask()}, tell);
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
    const TaskSource<int> one, two, three;
    std::vector<int> results;
    const Task<> all = WhenAll({one.GetTask(), two.GetTask(), three.GetTask()}, &results);
    const auto first = WhenAny(std::vector{one.GetTask(), three.GetTask()});
    three.TrySet(3);
    two.TryFail(Burnt);
    one.TrySet(1);
    EXPECT_THROW(all.Result(), std::runtime_error);
    EXPECT_THAT(results, ElementsAre(1));
    EXPECT_EQ(first.Result(), std::pair(size_t{1}, 3));
}

TEST(TaskExtensionsTest, ContinueWithRunsTheNextStepOrTheErrorHandler) {
    std::string heard;
    const auto next = [&heard] { heard += "next "; };
    const auto fail = [] { std::rethrow_exception(Burnt); };
    const auto hear = [&heard](const std::exception_ptr& error) { heard += Log::Describe(error) + " "; };
    const TaskSource<> soup;
    soup.TryFail(Burnt);
    EXPECT_TRUE(ContinueWith(Done(), next, hear).HasSucceeded());
    EXPECT_TRUE(ContinueWith(soup.GetTask(), next, hear).HasSucceeded());
    EXPECT_TRUE(ContinueWith(Done(), fail, hear).HasSucceeded());
    EXPECT_EQ(heard, "next burnt burnt ");
}

TEST(AsyncTriggerTest, FireCompletesAllCurrentWaitsAndAnyTokenCancelsThem) {
    AsyncTrigger landed;
    const CancelSource cancel;
    const Task<> one = landed.Wait(), other = landed.Wait(cancel.Token());
    landed.Fire();
    EXPECT_TRUE(one.HasSucceeded() && other.HasSucceeded());
    const Task<> next = landed.Wait(cancel.Token()), beside = landed.Wait();
    EXPECT_FALSE(next.HasEnded());
    cancel.Cancel();
    EXPECT_EQ(beside.Status(), TaskStatus::Canceled);
    EXPECT_EQ(landed.Wait(cancel.Token()).Status(), TaskStatus::Canceled);
    landed.Fire();
    EXPECT_FALSE(landed.Wait().HasEnded());
}

TEST(MainThreadTest, RunsFunctionsOfOtherThreadsInTheNextFrame) {
    MainThread& main = Current<MainThread>();
    const auto here = std::this_thread::get_id();
    std::vector<bool> done;
    const auto work = [&] { done.push_back(std::this_thread::get_id() == here); };
    main.Run(work);
    std::thread([&] { main.Run(work); }).join();
    EXPECT_THAT(done, ElementsAre(true));
    Current<Loop>().Step(0);
    EXPECT_THAT(done, ElementsAre(true, true));
}

}  // namespace
