/*
 * Tests the pancake duel against a simulated opponent, from the calculation of its score to the
 * payment of the gift. Most tests bring the player home with `Begin`, start a run and a duel in
 * it, and then move the clock past the end instead of waiting. A run can contain several duels,
 * and it outlives its time until the result of the last one was seen. The final test kills the
 * game at different moments and compares the coins with the number of duels.
 */
#include "Engine/Motion/Animator.h"
#include "Game/Duel/DuelManager.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Items/GameItems.h"
#include "Game/StoredGift.h"

namespace {

TEST(DuelOpponentTest, FinalScoreLeavesOutTheLastMinute) {
    const RandomIntervalBotParameters bot{2, {1, 3}, {30, 90}};
    // The duel lasts 14400 seconds, from 1000 to 15400.
    constexpr int64_t Start = 1000, End = Start + 14400;
    EXPECT_EQ(bot.CalculateScore(42, Start, End, Start), 2);
    EXPECT_GT(bot.CalculateScore(42, Start, End, Start + 1), 2);
    // Once the time is over, the score is that of second 15340, one minute before the end, and it
    // no longer changes.
    EXPECT_EQ(bot.CalculateScore(42, Start, End, End + 1), bot.CalculateScore(42, Start, End, End - 60));
    EXPECT_EQ(bot.CalculateScore(42, Start, End, End + 99999), bot.CalculateScore(42, Start, End, End + 1));
    // At the end itself the last minute still counts. One second later the score is lower, because
    // the points of that minute are left out.
    EXPECT_LT(bot.CalculateScore(42, Start, End, End + 1), bot.CalculateScore(42, Start, End, End));
}

class DuelTest : public GameFixture {
protected:
    // Has to happen before the game starts, so that its reports reach `analytics` from the
    // beginning.
    DuelTest() { Current<RootContainer>().container->BindExternal<ZUV>(analytics); }
    // Leaves the player at home without an open window. The run is not started here, because the
    // tests differ in when and how they do that.
    void Begin() {
        DisableEvents();
        Start(20);
        ComeHome();
        CloseAll();
    }
    // Returns null if the window is not open.
    static std::shared_ptr<PlayersDuelWindowModel> ShownWindow() {
        return std::dynamic_pointer_cast<PlayersDuelWindowModel>(
            Service<WindowManager>().Find(PlayersDuelWindowModel::Class().name));
    }
    // Looks the duel up on each call, so it is also right after the game was launched again.
    static PlayersDuel& Duel() { return Service<PlayersDuelManager>().Duel(); }
    FakeAnalytics analytics;
    const LogLines log;
};

TEST_F(DuelTest, WinnerReceivesTheGiftOnceAndCanDuelAgain) {
    Begin();
    Duel().Start();
    RunFor(1);
    EXPECT_TRUE(TapButton("Go"));
    EXPECT_TRUE(TapButton("Go")) << "The button should stay while an opponent is searched";
    RunFor(4);
    EXPECT_EQ(Duel().Record().Attempts(), 1);
    TapButton("Close");
    RunFor(1);
    // Two points against 1 make the player the winner.
    Duel().OpponentScoreForTesters = 1;
    Duel().IncreaseScore();
    Duel().IncreaseScore();
    // Goes one second past the end. The third point comes too late, so the score stays at 2.
    MoveClock(Duel().DuelCountdown() + 1);
    Duel().IncreaseScore();
    EXPECT_EQ(Duel().Record().PlayerScore(), 2) << "Points should not count after the time is over";
    const Packs gift = Duel().GetReward();
    ASSERT_EQ(gift.size(), 3);
    // The amounts are noted before the result is opened, because the gift is paid on the way
    // through the window.
    std::vector<int64_t> before;
    for (const Pack& pack : gift) before.push_back(Service<ItemManager>().Amount(pack.Reference));
    RunFor(4);
    EXPECT_TRUE(TapButton("Go"));
    RunFor(3);
    EXPECT_TRUE(TapButton("Take"));
    RunFor(3);
    for (size_t i = 0; i < gift.size(); ++i) {
        // Only consumables have an amount that can be compared. It may grow by more than the
        // value, for example if two packs hold the same item.
        if (gift[i].Kind == PackKind::Consumable)
            EXPECT_GE(Service<ItemManager>().Amount(gift[i].Reference), before[i] + gift[i].Value);
    }
    // Back in the state before a duel and with the score reset, the player can start the next one.
    EXPECT_EQ(Duel().State(), PlayersDuelState::Announced);
    EXPECT_EQ(Duel().Record().PlayerScore(), 0);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// A player who returns after days sees the result of the duel first. Then the run ends.
TEST_F(DuelTest, RunEndsOnlyAfterTheResultWasSeen) {
    Begin();
    Duel().Start();
    ASSERT_TRUE(Duel().StartDuel());
    Duel().OpponentScoreForTesters = 3;
    // More than four and a half days, so both the duel and the run are over.
    MoveClock(400000);
    RunFor(5);
    // The time of the run is up, but it stays active because the result has not been seen.
    EXPECT_TRUE(Duel().IsActive());
    EXPECT_TRUE(TapButton("Go"));
    RunFor(3);
    // The player lost with 0 to 3, so there is no gift to take. Seeing the result is enough to end
    // the run.
    EXPECT_FALSE(TapButton("Take"));
    EXPECT_FALSE(Duel().IsActive());
    EXPECT_FALSE(Duel().StartDuel());
    EXPECT_TRUE(Duel().Launch(TimeMachine::NowUnixSeconds()));
    // The new run must not inherit the opponent of the old one.
    EXPECT_FALSE(Duel().Record().HasOpponent());
}

TEST_F(DuelTest, OpponentNeverHasThePlayersAvatar) {
    Begin();
    Duel().Start();
    const std::string own = Service<ProfileManager>().Get<PlayerProfileRecord>().Avatar();
    ASSERT_TRUE(Duel().StartDuel());
    EXPECT_NE(Duel().Record().Opponent().Avatar, own);
    // A single draw could miss the player's avatar by chance, so many are made.
    for (int draw = 0; draw < 99; ++draw) ASSERT_NE(Service<AvatarsProvider>().GetRandomAvatarGuid(own), own);
}

TEST_F(DuelTest, WindowCatchesTapsOnTheWholeScreen) {
    Begin();
    Duel().Start();
    RunFor(2);
    const WindowView* window = nullptr;
    for (const auto& root : Current<Scene>().Roots()) {
        if (const auto* found = root->GetInChildren<WindowView>()) window = found;
    }
    ASSERT_TRUE(window);
    // Probes a grid of 18 by 32 points, 60 units apart. At each of them the topmost target must
    // belong to the window, or a tap would reach the home screen behind it.
    for (float x = 30; x < 1080; x += 60) {
        for (float y = 30; y < 1920; y += 60) {
            const SceneObject* target = Current<Input>().TargetAt({x, y});
            ASSERT_TRUE(target && target->IsInside(window->Owner())) << x << ' ' << y;
        }
    }
}

TEST_F(DuelTest, PortraitOpensThePlayersProfile) {
    Begin();
    Duel().Start();
    RunFor(2);
    ASSERT_TRUE(Duel().StartDuel());
    CloseAll();
    Duel().ShowWindow("test");
    RunFor(3);
    EXPECT_TRUE(TapButton("Face"));
    RunFor(1);
    EXPECT_TRUE(Service<WindowManager>().Find("PlayerProfileModel"));
}

/// The time runs out while the window is open.
TEST_F(DuelTest, OpenWindowShowsTheResult) {
    Begin();
    Duel().Start();
    RunFor(2);
    ASSERT_TRUE(Duel().StartDuel());
    CloseAll();
    Duel().IncreaseScore();
    Duel().ShowWindow("test");
    RunFor(3);
    // With the opponent at 0, the single point from above wins the duel.
    Duel().OpponentScoreForTesters = 0;
    Service<PlayersDuelConfig>().Opponent.ScoreChangeRange = {0, 0};
    MoveClock(Duel().DuelCountdown() + 1);
    RunFor(0.1);
    TapButton("Go");  // "Play on", tapped a moment too late
    RunFor(5);
    EXPECT_TRUE(Service<IHomeScreen>().IsCurrent());
    ASSERT_TRUE(ShownWindow());
    EXPECT_EQ(ShownWindow()->State, DuelWindowState::Completion);
    EXPECT_EQ(ShownWindow()->Result, DuelResult::Win);
    EXPECT_FALSE(Duel().Record().CompletionShown())
        << "The result should not count as shown while its window is still open";
    EXPECT_TRUE(TapButton("Go"));
    RunFor(3);
    EXPECT_TRUE(TapButton("Take"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// For any number of pancakes, and regardless of how many the player has seen before.
TEST_F(DuelTest, NewPancakesAreStackedOnTheOldOnes) {
    Begin();
    Duel().Start();
    ASSERT_TRUE(Duel().StartDuel());
    CloseAll();
    // The second score is higher than the one seen before, the third is lower. So the tower has to
    // grow from a part already shown, and also cope with a smaller number.
    for (const int score : {10, 25, 4}) {
        Duel().Record().SetPlayerScore(score);
        Duel().ShowWindow("test");
        RunFor(5);
        std::vector<float> heights;
        for (const auto& root : Current<Scene>().Roots()) {
            // Collects the heights in the order of the children. If they are sorted, each pancake
            // lies at least as high as the one before it. Only the left tower counts, which shows
            // the player's score.
            for (const Image* pancake : root->GetAllInChildren<Image>()) {
                if (pancake->Owner().Parent()->Name == "TowerLeft" && pancake->Owner().Name == "Pancake")
                    heights.push_back(pancake->GetTransform().AnchoredPosition().y);
            }
        }
        EXPECT_EQ(heights.size(), score);
        EXPECT_TRUE(std::ranges::is_sorted(heights)) << testing::PrintToString(heights);
        TapButton("Close");
        RunFor(1);
    }
}

/// The badge is already visible when home opens.
TEST_F(DuelTest, BadgeReactsToPointsThePlayerHasNotSeen) {
    Begin();
    Duel().Start();
    ASSERT_TRUE(Duel().StartDuel());
    CloseAll();
    // Watches the badge for 80 * 0.05 = 4 seconds after home is entered. The state is checked in
    // every frame and remembered, because the animation may be over by the end.
    const auto jumps = [] {
        bool hasJumped = false;
        Service<IHomeScreen>().Enter();
        for (int frame = 0; frame < 80; ++frame) {
            RunFor(0.05);
            for (const auto& root : Current<Scene>().Roots()) {
                for (const Animator* animator : root->GetAllInChildren<Animator>())
                    hasJumped |= animator->Owner().Name == "Badge" && animator->StateName() == "React";
            }
        }
        return hasJumped;
    };
    EXPECT_FALSE(jumps());
    Duel().IncreaseScore();
    EXPECT_TRUE(jumps());
}

/// A run that a wrong clock has started, and in which the player has not fought, starts again automatically.
TEST_F(DuelTest, WrongClockDoesNotUseUpTheFirstRun) {
    Begin();
    // Without requirements, coming home is enough to start a run.
    Service<PlayersDuelConfig>().StartRequirements.clear();
    MoveClock(30 * 86400);
    ComeHome();
    CloseAll();
    ASSERT_TRUE(Duel().IsActive());
    // Now the start of the run lies 30 days in the future.
    MoveClock(-30 * 86400);
    ComeHome();
    EXPECT_TRUE(Duel().IsActive());
    // The count must still be 1, as if the run under the wrong clock had not taken place.
    EXPECT_EQ(Service<ProfileManager>().Get<PlayersDuelsRecord>().GetLaunchCount("players_duel"), 1);
}

TEST_F(DuelTest, EndOfARunIsOnlyReportedIfThereWasAnOpponent) {
    Begin();
    // The order matters: `analytics` keeps its reports, so the run without an opponent has to come
    // first to find none.
    for (const bool hasOpponent : {false, true}) {
        Duel().Start();
        if (hasOpponent) ASSERT_TRUE(Duel().StartDuel());
        Duel().Complete().Forget();
        EXPECT_EQ(analytics.Of("players_duel_end").size(), hasOpponent ? 1 : 0);
    }
}

TEST_F(DuelTest, DoesNotEndUntilItsEndRequirementsHold) {
    Begin();
    Duel().Start();
    ASSERT_TRUE(Duel().StartDuel());
    // This requirement does not hold, so the run stays active although its time is over.
    Service<PlayersDuelConfig>().EndRequirements = {std::make_shared<RequirementDISABLED>()};
    MoveClock(Duel().Countdown() + 1);
    ComeHome();
    EXPECT_TRUE(Duel().IsActive());
    EXPECT_EQ(Duel().State(), PlayersDuelState::Expired);
    CloseAll();
    // Coming home must not open the window as long as the requirements hold back the end.
    EXPECT_FALSE(ShownWindow());
    Service<PlayersDuelConfig>().EndRequirements.clear();
    ComeHome();
    ASSERT_TRUE(ShownWindow());
    EXPECT_EQ(ShownWindow()->State, DuelWindowState::Completion);
    CloseAll();
    TapButton("Take");
    RunFor(2);
    EXPECT_FALSE(Duel().IsActive());
}

TEST_F(DuelTest, NextRunStartsAfterAMissedOne) {
    Begin();
    Play(20);
    Service<PlayersDuelConfig>().StartRequirements.clear();
    Play(20);
    ASSERT_TRUE(Duel().IsActive());
    MoveClock(Duel().Countdown() + 1);
    ComeHome();
    CloseAll();
    EXPECT_FALSE(Duel().IsActive());
    // Goes forward day by day and stops at the first new run. It has to begin within eight days.
    for (int day = 0; day < 8 && !Duel().IsActive(); ++day) {
        MoveClock(86400);
        ComeHome();
        CloseAll();
    }
    EXPECT_TRUE(Duel().IsActive());
}

/// Whenever the game is killed, every duel whose result the player has seen is paid exactly once.
TEST_F(DuelTest, KillingTheGameNeitherLosesNorDuplicatesGifts) {
    // The run lasts a billion seconds, so that the clock can jump past many duels without ending
    // it.
    constexpr int64_t Gift = 100, VeryLong = 1'000'000'000;
    // Changes the settings as soon as the container can provide them, in steps of 0.01 seconds, so
    // that little of the game has run with the original ones. The opponent gains no points, so one
    // point is enough to win.
    const auto launch = [] {
        Launch().Forget();
        while (!Current<RootContainer>().container->TryResolve<PlayersDuelConfig>()) RunFor(0.01);
        auto& config = Service<PlayersDuelConfig>();
        config.Rewards = {{ConsumablePack(ItemReference("items/coin"), Gift)}};
        config.Opponent.ScoreChangeRange = {0, 0};
        config.Duration = VeryLong;
        Service<LiveOpsConfig>().Entries.clear();  // no other event is active
    };
    // Prepares a saved profile with an active run for the rounds below. The step is reported only
    // after saving, and the endless loop lasts until the game is killed.
    PlayUntilKilled(1, 0, [&](const auto& reportStep) {
        launch();
        Begin();
        Duel().Start();
        SaveProfile();
        reportStep();
        while (true) RunFor(1);
    });
    for (int round = 0; round < 8; ++round) {
        // The arguments vary from round to round, the second one from 0 to 24500, so that the game
        // is not killed at the same point each time.
        PlayUntilKilled(1 + round % 2, round * 3500, [&](const auto& reportStep) {
            // Each round has its own seed, so rounds differ but can be repeated.
            Current<Chance>().generator.seed(static_cast<unsigned>(2 + round));
            launch();
            RunFor(1);
            while (true) {
                // The result is ignored, since a duel from before the kill may still be waiting
                // for its end.
                Duel().StartDuel();
                Duel().IncreaseScore();
                MoveClock(Duel().DuelCountdown() + 1);
                for (int step = 0; step < 6; ++step) {
                    RunFor(0.7);
                    const bool isOver = ShownWindow() && ShownWindow()->State == DuelWindowState::Completion;
                    // Tries "Take" first and another button only if that fails. A finished duel is
                    // continued with "Go", while any other window is closed.
                    PauseAfterGift([&] { TapButton("Take") || TapButton(isOver ? "Go" : "Close"); }, reportStep);
                }
            }
        });
    }
    launch();
    RunFor(1);
    Service<RewardManager>().Restore = nullptr;
    for (int state = 0; state < 3; ++state) ComeHome();
    const PlayersDuelRecord& record = Duel().Record();
    // The last duel may have been started without its result being shown. It counts as an attempt
    // but has not been paid yet.
    const bool isOpen = record.Duel() != PlayersDuelState::Announced && !record.CompletionShown();
    // Without any duel the comparison of the coins would prove nothing.
    EXPECT_GT(record.Attempts(), 0);
    // With 5 attempts, the last of them still open, the player must have 50 + 100 * 4 = 450 coins.
    // Less means a lost gift, more a duplicate.
    EXPECT_EQ(Coins(), 50 + Gift * (record.Attempts() - isOpen));
}

}  // namespace
