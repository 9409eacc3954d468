/*
 * Checks how coroutine tasks complete, fail and are cancelled. A TaskSource keeps a task pending
 * until the test completes or destroys it, and the waiters resume inside that very call. The
 * results can therefore be checked on the next line, without running a loop.
 */
#include "Engine/Basics/Task.h"

#include "Engine/Basics/Description.h"
#include "Engine/Basics/Finally.h"
#include "Support.h"

namespace {

using Order = std::vector<std::string>;

// The task and the name are copied into the coroutine and live as long as it does. The order is a
// reference, so the caller's list must outlive the coroutine.
Task<> AwaitAndRecord(Task<> task, Order& order, std::string name) {
    try {
        co_await task;
        order.push_back(name);
    } catch (const Canceled&) { order.push_back(name + " cancelled"); }
}

TEST(TaskTest, ResumesItsWaitersAtOnceInTheOrderOfAwaiting) {
    Order order;
    TaskSource<> source;
    const Task<> first = AwaitAndRecord(source.GetTask(), order, "first");
    const Task<> second = AwaitAndRecord(source.GetTask(), order, "second");
    EXPECT_EQ(first.Status(), TaskStatus::Pending);

    EXPECT_TRUE(source.TrySet());
    // The first outcome stands, so cancelling after TrySet is refused.
    EXPECT_FALSE(source.TryCancel());

    EXPECT_THAT(order, ElementsAre("first", "second"));
    EXPECT_TRUE(second.HasSucceeded());
}

Task<int> Sum(Task<int> a, Task<int> b) { co_return co_await a + co_await b; }

TEST(TaskTest, AwaitingCompletedTasksDoesNotSuspend) { EXPECT_EQ(Sum(Done(2), Done(3)).Result(), 5); }

Task<> Fail(Task<> first) {
    co_await first;
    throw std::runtime_error("burnt");
}

TEST(TaskTest, LogsFailuresOnlyOfForgottenTasks) {
    const LogLines log;
    TaskSource<> source;
    Fail(source.GetTask()).Forget();
    // This failure is kept for whoever asks for the result, so it is thrown there and not logged.
    // The two forgotten tasks have nobody to ask, which gives two lines.
    const Task<> observed = Fail(source.GetTask());
    Fail(Task(source.GetTask()).Until({})).Forget();
    source.TrySet();
    EXPECT_THROW(observed.Result(), std::runtime_error);
    EXPECT_THAT(log.errors, ElementsAre("burnt", "burnt"));
}

TEST(TaskTest, IsCancelledWhenItsLastSourceIsDestroyed) {
    Order order;
    auto source = std::make_unique<TaskSource<>>();
    AwaitAndRecord(source->GetTask(), order, "waiter").Forget();
    source.reset();
    EXPECT_THAT(order, ElementsAre("waiter cancelled"));
}

TEST(TaskTest, TokenCancelsTheWaitButNotTheWork) {
    Order order;
    TaskSource<> source;
    const CancelSource cancel;
    const Task<> work = AwaitAndRecord(source.GetTask(), order, "work");
    // Until makes a second task that ends with the token, while the original goes on waiting for
    // its source.
    const Task<> wait = work.Until(cancel.Token());

    cancel.Cancel();
    EXPECT_EQ(wait.Status(), TaskStatus::Canceled);
    EXPECT_EQ(work.Status(), TaskStatus::Pending);

    source.TrySet();
    EXPECT_TRUE(work.HasSucceeded());
}

TEST(TaskTest, WaiterMayDestroyTheSourceThatCompletesIt) {
    auto source = std::make_unique<TaskSource<>>();
    const auto drop = [](Task<> task, std::unique_ptr<TaskSource<>>& owner) -> Task<> {
        co_await task;
        owner.reset();
    };
    const Task<> first = drop(source->GetTask(), source);
    const Task<> second = drop(source->GetTask(), source);
    // The first waiter destroys the source while TrySet is still resuming waiters, and the second
    // must be resumed all the same.
    source->TrySet();
    EXPECT_TRUE(first.HasSucceeded() && second.HasSucceeded());
}

class Baker final : public Object {
    DESCRIBED(Baker)
public:
    Task<> Bake(Task<> order) {
        _isBusy = true;
        // Runs whether the wait completes or is cancelled, and needs the Baker to exist at that
        // point.
        const Finally end([this] { _isBusy = false; });
        co_await order;
    }
    Task<> work = Done();

private:
    bool _isBusy = false;
};
DESCRIBE(Baker) {}

TEST(TaskTest, ObjectHoldingItsOwnTaskIsDestroyedWithTheContext) {
    std::weak_ptr<Baker> baker;
    Task<> work = Done();
    {
        const Context context;
        const auto busy = std::make_shared<Baker>();
        // Baker holds the task of its own method. Leaving the block ends the context and with it
        // the source, and the outer copy of the task shows the outcome.
        busy->work = work = busy->Bake(Current<TaskSource<>>().GetTask());
        baker = busy;
    }
    EXPECT_TRUE(baker.expired());
    EXPECT_EQ(work.Status(), TaskStatus::Canceled);
}

TEST(TaskTest, WhenAllKeepsResultsInOrderAndFailsAtTheFirstFailure) {
    TaskSource<int> a, b;
    const Task<std::vector<int>> both = WhenAll(std::vector{a.GetTask(), b.GetTask()});
    const Task<std::vector<int>> other = WhenAll(std::vector{a.GetTask(), b.GetTask()});
    // Completed in reverse, yet the results follow the order of the tasks: 1, 2.
    b.TrySet(2);
    a.TrySet(1);
    EXPECT_THAT(both.Result(), ElementsAre(1, 2));

    TaskSource<> slow, broken;
    const Task<> all = WhenAll(slow.GetTask(), broken.GetTask());
    broken.TryFail(std::make_exception_ptr(std::runtime_error("burnt")));
    // Fails at once although slow is still pending.
    EXPECT_EQ(all.Status(), TaskStatus::Failed);
    EXPECT_THROW(all.Result(), std::runtime_error);
}

TEST(TaskTest, WhenAnyReturnsTheIndexOfTheFirstCompletedTask) {
    TaskSource<> a, b;
    const Task<size_t> any = WhenAny({a.GetTask(), b.GetTask()});
    b.TrySet();
    EXPECT_EQ(any.Result(), 1u);
}

TEST(CancellationTest, CancellingASourceCancelsLinkedSourcesButNotItsParent) {
    const CancelSource parent;
    const CancelSource child{parent.Token()}, other{parent.Token()};
    child.Cancel();
    EXPECT_FALSE(parent.IsCanceled());
    parent.Cancel();
    EXPECT_TRUE(other.IsCanceled());
}

TEST(CancellationTest, CallbacksRunInsideCancelUnlessReleased) {
    int calls = 0;
    CancelToken token;
    {
        const CancelSource source;
        token = source.Token();
        auto dropped = token.OnCancel([&] { calls += 10; });
        const auto kept = token.OnCancel([&] {
            ++calls;
            dropped.reset();
        });
        // The assignment releases the first callback before Cancel, so its 10 is not added. The
        // kept callback then adds 1 and releases this one, so its 100 is missing too.
        dropped = token.OnCancel([&] { calls += 100; });
        source.Cancel();
        EXPECT_EQ(calls, 1);
    }
    EXPECT_TRUE(token.IsCanceled());
    // The token stays cancelled after its source is gone, so a callback added now runs at once and
    // raises the count to 2.
    const auto late = token.OnCancel([&] { ++calls; });
    EXPECT_EQ(calls, 2);
}

}  // namespace
