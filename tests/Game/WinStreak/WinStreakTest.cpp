/*
 * Checks the win streak event from its launch to its end: how tokens turn into milestones, and
 * that the gift of each milestone reaches the player once. The tests open the event with Begin and
 * Join, add tokens with Earn, and then claim gifts directly on the model or through the buttons of
 * the window. Results are compared by the player's coins, the state of the streak and the recorded
 * analytics events. Timeouts are produced by moving the clock just past the countdown, and
 * interruptions by killing the running game.
 */
#include "Game/WinStreak/WinStreakManager.h"

#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Items/GameItems.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/StoredGift.h"
#include "TestersPage.h"

namespace {

class WinStreakTest : public GameFixture {
protected:
    WinStreakTest() { Current<RootContainer>().container->BindExternal<ZUV>(analytics); }
    // Disables the other events before the start, so that their windows do not get in the way, and
    // then waits on the home screen.
    void Begin() {
        DisableEvents();
        Start(10);
        Service<IHomeScreen>().Enter();
        RunFor(3);
    }
    static WinStreak& Streak() { return Service<WinStreakManager>().Streak(); }
    // Launching alone leaves the event ready to register, so both calls are needed before tokens
    // can be earned. The window that opens afterwards is closed, because later taps look for
    // buttons by name.
    void Join() {
        Streak().Launch(TimeMachine::NowUnixSeconds());
        Streak().RegisterInEvent();
        RunFor(4);
        TapButton("Close");
        RunFor(1);
    }
    static void Earn(int tokens) {
        Service<ItemManager>().Apply({{ConsumablePack(Streak().Config().Token, tokens)}, "test"});
    }
    static int64_t CoinsAt(int milestone) {
        return CoinsIn(Streak().Config().Milestones[static_cast<size_t>(milestone)].Rewards);
    }
    static int64_t CoinsOfAll() {
        int64_t coins = 0;
        // Last() is the index of the last milestone, not their number, so the loop includes it.
        for (int milestone = 0; milestone <= Streak().Config().Last(); ++milestone) coins += CoinsAt(milestone);
        return coins;
    }
    // Counts the entries of the reward, which is empty if the level earns nothing.
    static int TokensFor(int level) { return static_cast<int>(Streak().GetRewardForLevel(level).size()); }

    FakeAnalytics analytics;
    const LogLines log;
};

TEST_F(WinStreakTest, TokensDetermineTheMilestone) {
    Begin();
    Join();
    const struct {
        // Milestone -1 means that none is reached yet. The columns have and need count from the
        // latest milestone: with 17 tokens, milestone 4 was reached at 13, so 4 of the next 5 are
        // there. After the last one, at 18, surplus tokens change nothing.
        int tokens, milestone, have, need;
    } cases[] = {{0, -1, 0, 1}, {1, 0, 0, 2}, {2, 0, 1, 2}, {3, 1, 0, 3}, {17, 4, 4, 5}, {18, 5, 5, 5}, {30, 5, 5, 5}};
    for (int tokens = 0; const auto& one : cases) {
        // Earn adds tokens, while the table holds totals. The exchange returns the previous total
        // and stores the new one, so going from 3 to 17 earns 14.
        Earn(one.tokens - std::exchange(tokens, one.tokens));
        EXPECT_EQ(Streak().CurrentMilestone(), one.milestone) << one.tokens;
        EXPECT_EQ(Streak().TokensToNext(), std::pair(one.have, one.need)) << one.tokens;
    }
    EXPECT_EQ(Streak().CurrentState(), WinStreak::State::Completed);
}

TEST_F(WinStreakTest, LevelsThatWereGivenUpEarnNoTokens) {
    Begin();
    EXPECT_EQ(TokensFor(10), 0);
    Join();
    EXPECT_EQ(TokensFor(10), 1);
    Streak().GiveUpLevel(10);
    EXPECT_EQ(TokensFor(10), 0);
    EXPECT_EQ(TokensFor(11), 1);
    Streak().Complete().Forget();
    // Starts a second event, to show that the level that was given up is remembered beyond the
    // first.
    Join();
    EXPECT_EQ(TokensFor(10), 0) << "A level that was given up should earn no tokens in the next event either";
}

TEST_F(WinStreakTest, GrantsEachGiftOnceAndEndsWithTheLast) {
    Begin();
    Join();
    Earn(18);
    const int64_t coins = Coins();
    // The second turn claims everything again, after the first has already ended the event. Coins
    // and events must stay as they were.
    for (int turn = 0; turn < 2; ++turn) {
        for (int milestone = 0; milestone <= Streak().Config().Last(); ++milestone) Streak().ClaimMilestone(milestone);
    }
    EXPECT_EQ(Coins(), coins + CoinsOfAll());
    EXPECT_EQ(Streak().CurrentState(), WinStreak::State::NotActive);
    EXPECT_EQ(analytics.Of("win_streak_get_reward").size(), 6);
    EXPECT_EQ(analytics.Of("win_streak_complete").size(), 1);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(WinStreakTest, TimeoutCountsAsCompletionOnlyIfGiftsAreLeft) {
    Begin();
    for (const auto& [tokens, isComplete] : {std::pair(0, false), {1, true}}) {
        Join();
        Earn(tokens);
        // Cleared after the tokens are earned, so that only events caused by the timeout are
        // counted.
        analytics.events.clear();
        MoveClock(Streak().Countdown() + 1);
        RunFor(3);
        TapButton("Take");
        RunFor(2);
        EXPECT_FALSE(Streak().IsActive());
        EXPECT_EQ(analytics.Of("win_streak_complete").size(), isComplete ? 1 : 0) << tokens;
    }
}

TEST_F(WinStreakTest, GiftsNotTakenInTimeAreGrantedAtTheEnd) {
    Begin();
    Join();
    Earn(3);
    Streak().ClaimMilestone(0);
    // Three tokens reach milestones 0 and 1. The coins are read after the first gift was claimed,
    // so the 40 expected below come from milestone 1 alone.
    const int64_t coins = Coins();
    TimeMachine::SetTimelapse(Streak().Countdown() + 1);
    RunFor(4);
    EXPECT_TRUE(TapButton("Take"));
    RunFor(3);
    EXPECT_EQ(Coins(), coins + 40);
    EXPECT_TRUE(Streak().Launch(TimeMachine::NowUnixSeconds()));
    EXPECT_EQ(Streak().CurrentTokens(), 0);
    EXPECT_EQ(Streak().CurrentState(), WinStreak::State::ReadyToRegister);
}

/// The view of the town follows the truck only while the truck drives.
TEST_F(WinStreakTest, TownCanBeScrolledAfterTheDriveWasInterrupted) {
    Begin();
    Join();
    Earn(1);
    Streak().ShowWindow();
    // Closes the window while the truck is still on its way. The second visit must not keep the
    // view tied to that drive.
    RunFor(1.5);
    ASSERT_TRUE(TapButton("Close"));
    RunFor(1);
    Streak().ShowWindow();
    RunFor(2);
    const SceneObject* stop = FindButton("Take");
    ASSERT_TRUE(stop);
    const float before = MiddleOf(*stop).y;
    Current<Input>().Press({540, 700});
    for (const float finger : {800.0f, 900.0f, 1000.0f}) {
        Current<Input>().Move({540, finger});
        RunFor(0.02);
    }
    // The finger moves by 300, from 700 to 1000, and the stop has to follow for more than 200 of
    // that.
    EXPECT_GT(MiddleOf(*stop).y, before + 200);
}

/// The player does not have to wait until the truck has passed all stops that were reached since the last visit.
TEST_F(WinStreakTest, GiftsCanBeTakenWhileTheTruckDrives) {
    Begin();
    Join();
    // Eight tokens reach milestones 0, 1 and 2, which need 1, 3 and 6 tokens in total.
    Earn(8);
    Streak().ShowWindow();
    RunFor(1.5);
    EXPECT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_TRUE(Streak().Record().IsClaimed(2));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(WinStreakTest, ClosingTheWindowDoesNotCancelATakenGift) {
    Begin();
    Join();
    Earn(1);
    const int64_t coins = Coins();
    Streak().ShowWindow();
    RunFor(4);
    ASSERT_TRUE(TapButton("Take"));
    // Just enough time for the tap to be handled, so the window closes while the gift is still
    // being handed over.
    RunFor(0.05);
    ASSERT_TRUE(TapButton("Close"));
    RunFor(2);
    EXPECT_EQ(Coins(), coins + CoinsAt(0));
}

TEST_F(WinStreakTest, WindowClosesWhenTheEventEnds) {
    Begin();
    Join();
    Streak().ShowWindow();
    RunFor(2);
    MoveClock(Streak().Countdown() + 1);
    RunFor(2);
    EXPECT_FALSE(Service<WindowManager>().Find("WinStreakWindowModel"));
}

/// Whenever the game is killed, each gift is granted exactly once.
TEST_F(WinStreakTest, KillingTheGameNeitherLosesNorDuplicatesGifts) {
    for (int round = 0; round < 7; ++round) {
        PlayUntilKilled(1 + round, round * 4000, [&](const auto& reportStep) {
            // A fixed seed for each round makes its random choices repeatable.
            Current<Chance>().generator.seed(static_cast<unsigned>(2 + round));
            Begin();
            while (true) {
                // Begins a new run once the last has ended. With 18 tokens, every milestone can be
                // claimed at once, so the game is mostly killed around a claim or a save.
                if (Streak().CurrentState() == WinStreak::State::NotActive) {
                    Streak().Launch(TimeMachine::NowUnixSeconds());
                    Streak().RegisterInEvent();
                    Earn(18);
                }
                for (int milestone = 0; milestone <= Streak().Config().Last(); ++milestone) {
                    Streak().ClaimMilestone(milestone);
                    Service<ProfileManager>().Save(false);
                    RunFor(0.01);
                    PauseForDisk(reportStep);
                    RunFor(0.1);
                }
            }
        });
    }
    Begin();
    // All coins come from completed runs and from the gifts that were taken in the current one.
    int64_t ofCurrentRun = 0;
    for (int milestone = 0; milestone <= Streak().Config().Last(); ++milestone)
        ofCurrentRun += Streak().Record().IsClaimed(milestone) ? CoinsAt(milestone) : 0;
    // A run that is over counts as a whole one, so its gifts are not subtracted.
    const bool isOver = Streak().Record().State() == TimedEventState::Completed;
    // Without the first 50 coins and the gifts of the current run, only whole runs should remain.
    // If a run gave 400 and the current one 60 so far, 910 coins would leave 800 and a remainder
    // of 0, while a lost or doubled gift would show up in the remainder.
    const int64_t unexplained = (Coins() - 50 - (isOver ? 0 : ofCurrentRun)) % CoinsOfAll();
    EXPECT_EQ(unexplained, 0) << Coins() << " coins, including " << ofCurrentRun << " from the current run";
}

/// Testers can start the event at any level, and "+1" adds one token.
TEST_F(WinStreakTest, TestersCanStartItAndChangeItsTokens) {
    DisableEvents();
    Start(5);
    ComeHome();
    const CheatItems page = TestersPage("WinStreak");
    page[0]->Execute({});
    EXPECT_EQ(Streak().CurrentState(), WinStreak::State::ReadyToRegister);
    auto& tokens = dynamic_cast<CheatItem::IncrementInt&>(*page[1]);
    // Execute takes the new value, not the step, so each call builds on the value left by the one
    // before: 5, 6, 7 and then 6.
    for (const int step : {5, 1, 1, -1}) tokens.Execute(tokens.Value + step);
    EXPECT_EQ(Streak().CurrentTokens(), 6);
}

/// The calendar may have launched the event long before.
TEST_F(WinStreakTest, ReportsItsStartOnlyWhenItReallyBegins) {
    DisableEvents();
    Start(5);
    ComeHome();
    Streak().Launch(TimeMachine::NowUnixSeconds());
    EXPECT_THAT(analytics.Of("win_streak_start"), testing::IsEmpty());
    // Reaching a level at which the event can begin triggers the report, with no tokens yet.
    Play(10);
    EXPECT_THAT(analytics.Of("win_streak_start"), ElementsAre("win_streak_start Win_Streak none 0 0"));
}

}  // namespace
