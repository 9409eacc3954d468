#include "Engine/Basics/Signal.h"

#include "Support.h"

namespace {

TEST(SignalTest, WhoIsReleasedByAnEarlierListenerHearsNothingMore) {
    Signal<> signal;
    int heard = 0;
    Handle second;
    const Handle first = signal.Listen([&] { second.Release(); });
    second = signal.Listen([&] { ++heard; });
    signal();
    EXPECT_EQ(heard, 0);
}

}  // namespace
