/*
 * Tests that background work is finished when it should be, both with many pieces at once and when
 * the system refuses to create threads.
 */
#include <pthread.h>

#include <atomic>
#include <thread>

#include "Core/Basics/Background.h"
#include "Support.h"

using namespace Core;

namespace {

TEST(ParallelBackgroundTest, FinishWaitsForAllWork) {
    ParallelBackground background;
    std::atomic<int> done = 0;
    const auto work = [&done] {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        ++done;
    };
    for (int piece = 0; piece < 20; ++piece) background.Run(work).Forget();
    background.Finish();
    EXPECT_EQ(done, 20);
}

/// Otherwise the game would never quit, as it waits for the queue to be processed.
TEST(BackgroundTest, RunsWorkEvenIfNoThreadCanBeCreated) {
    pthread_attr_t usual, greedy;
    pthread_getattr_default_np(&usual);
    pthread_attr_init(&greedy);
    // A stack of 2^46 bytes, 64 TiB, is more than a thread can get, so its creation fails.
    pthread_attr_setstacksize(&greedy, size_t{1} << 46);
    pthread_setattr_default_np(&greedy);
    const Finally restore([&] { pthread_setattr_default_np(&usual); });
    // Makes sure that the failure really occurs, as the checks below would prove nothing
    // otherwise.
    ASSERT_THROW(std::thread([] {}), std::system_error);

    Background background;
    EXPECT_EQ(background.Run([] { return 7; }).Result(), 7);
    background.Finish();
}

}  // namespace
