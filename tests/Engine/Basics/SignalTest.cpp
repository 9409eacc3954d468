#include "Engine/Basics/Signal.h"

#include "Support.h"

namespace {

TEST(SignalTest, ListenerReleasedByAnEarlierOneIsNotCalled) {
    Signal<> signal;
    int heard = 0;
    Handle second;
    const Handle first = signal.Listen([&] { second.Release(); });
    second = signal.Listen([&] { ++heard; });
    signal();
    EXPECT_EQ(heard, 0);
}

TEST(SignalTest, FailingListenerDoesNotStopTheOthers) {
    const LogLines log;
    Signal<> signal;
    int heard = 0;
    signal.Keep([] { throw std::runtime_error("Simulated failure of a listener"); });
    signal.Keep([&] { ++heard; });
    signal();
    EXPECT_EQ(heard, 1);
    EXPECT_THAT(log.errors, ElementsAre("Simulated failure of a listener"));
}

}  // namespace
