/*
 * Checks that a signal copes with listeners that release another or throw during a call.
 */
#include "Engine/Basics/Signal.h"

#include "Support.h"

namespace {

TEST(SignalTest, ListenerReleasedByAnEarlierOneIsNotCalled) {
    Signal<> signal;
    int calls = 0;
    Handle second;
    const Handle first = signal.Listen([&] { second.Release(); });
    second = signal.Listen([&] { ++calls; });
    // The first listener releases the second while this call is running, so the count stays 0.
    signal();
    EXPECT_EQ(calls, 0);
}

TEST(SignalTest, FailingListenerDoesNotStopTheOthers) {
    const LogLines log;
    Signal<> signal;
    int calls = 0;
    signal.ListenForever([] { throw std::runtime_error("Simulated failure of a listener"); });
    signal.ListenForever([&] { ++calls; });
    signal();
    EXPECT_EQ(calls, 1);
    EXPECT_THAT(log.errors, ElementsAre("Simulated failure of a listener"));
}

}  // namespace
