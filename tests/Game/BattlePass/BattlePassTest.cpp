#include "Core/Screens/Rewards/RewardScreen.h"
#include "Game/Bank/BankWindow.h"
#include "Game/BattlePass/BattlePassManager.h"
#include "Game/BattlePass/BattlePassWindow.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Store/PracticeStore.h"
#include "Game/StoredGift.h"

namespace {

constexpr int64_t Day = 86400;

class BattlePassTest : public GameFixture {
protected:
    BattlePassTest() { Current<RootContainer>().container->BindExternal<ZUV>(analytics); }

    static BattlePassModel& Pass() { return *Service<BattlePassManager>().BattlePasses().front(); }
    static void Earn(int tokens) {
        Service<ItemManager>().Apply({{ConsumablePack(Pass().Config().TokenItem, tokens)}, "test"});
    }
    static void ComeHome() {
        Service<PracticeStore>().AsksPlayer = false;
        Service<PracticeStore>().Delay = 0.1;
        GameFixture::ComeHome();
    }
    static std::string Source() {
        const auto window = Service<WindowManager>().Find(BattlePassWindowModel::Class().name);
        return window ? dynamic_cast<BattlePassWindowModel&>(*window).Source : "";
    }
    /// Goes home, where the battle pass starts, closes all windows and earns the tokens.
    void Begin(int tokens = 0) {
        Start(20);
        ComeHome();
        CloseAll();
        Earn(tokens);
        analytics.events.clear();
    }
    static BattlePassTreat* FindTreat(int level, BattlePassLane lane) {
        for (const auto& root : Current<Scene>().Roots()) {
            for (auto* treat : root->GetAllInChildren<BattlePassTreat>())
                if (treat->Model.Level == level && treat->Model.Lane == lane) return treat;
        }
        return nullptr;
    }
    void TapTreat(int level, BattlePassLane lane) {
        const auto* treat = FindTreat(level, lane);
        ASSERT_TRUE(treat);
        TapAt(treat->Owner());
        RunFor(2);
    }
    static std::vector<BattlePassLevelConfig>& Levels() {
        return Service<BattlePassesConfig>().BattlePasses.front()->Levels;
    }
    static int64_t CoinsInCollectedTreats() {
        int64_t coins = 0;
        for (int level = 0; level <= Pass().LastLevel(); ++level) {
            for (const auto lane : {BattlePassLane::Free, BattlePassLane::Paid}) {
                if (!Pass().Record().IsCollected(level, lane)) continue;
                coins += CoinsIn(Pass().Config().Levels[static_cast<size_t>(level)].In(lane).Reward);
            }
        }
        return coins;
    }

    FakeAnalytics analytics;
    const LogLines log;
};

TEST_F(BattlePassTest, BankStillSellsOtherItemsWhileItOffersTheTicket) {
    Begin();
    Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Hard, 500)}, "test"});
    const int64_t before = Coins();
    ASSERT_TRUE(TapButton("Bank"));
    RunFor(2);
    for (const auto& root : Current<Scene>().Roots()) {
        for (const auto* line : root->GetAllInChildren<BankItemView>())
            if (line->Model->Item->ID == "tricks") TapAt(*line->Owner().Find("Buy"));
    }
    RunFor(2);
    EXPECT_EQ(Coins(), before - 180);
}

TEST_F(BattlePassTest, TokensDetermineTheLevel) {
    Begin();
    auto& levels = Levels();
    levels = {{.TokensToEarn = 5}, {.TokensToEarn = 5}, {.TokensToEarn = 10}};
    const struct {
        int tokens, level, current, needed;
    } cases[] = {{0, -1, 0, 5},  {4, -1, 4, 5},   {5, 0, 0, 5},   {7, 0, 2, 5},
                 {12, 1, 2, 10}, {20, 2, 10, 10}, {99, 2, 10, 10}};
    for (const auto& one : cases) {
        EXPECT_EQ(Pass().CalculateLevelByPointsCount(one.tokens), one.level) << one.tokens;
        EXPECT_EQ(Pass().PointsToNextLevel(one.tokens), std::pair(one.current, one.needed)) << one.tokens;
    }
    EXPECT_EQ(Pass().AvailableRewardsCount(), 0)
        << "There should be no rewards to collect, since these levels have none";
    levels.clear();
    EXPECT_EQ(Pass().CalculateLevelByPointsCount(3), -1);
    EXPECT_EQ(Pass().PointsToNextLevel(3), std::pair(0, 0));
}

TEST_F(BattlePassTest, StartsAtLevel7AndWonLevelsEarnTokens) {
    Start(6);
    ComeHome();
    EXPECT_FALSE(Pass().IsActive()) << "The pass should not start before level 7";
    GameFixture::Levels().SetCurrentLevel(7);
    ComeHome();
    ASSERT_TRUE(Pass().IsActive());
    EXPECT_NEAR(static_cast<double>(Pass().Countdown()), 14 * Day, 5);
    EXPECT_EQ(Source(), "start");
    EXPECT_TRUE(Service<WindowManager>().Find(BattlePassInfoWindowModel::Class().name))
        << "The pass should be explained when it starts";
    CloseAll();
    Play(7);
    WinAndComeHome();
    EXPECT_EQ(Pass().PointsAmount(), 1);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(BattlePassTest, CollectingTheLastTreatClosesTheWindow) {
    Begin(6);
    const int64_t coins = Coins();
    Pass().ShowBattlePassScreen("test");
    RunFor(3);
    EXPECT_EQ(Pass().AvailableRewardsCount(), 2);
    TapTreat(0, BattlePassLane::Free);
    EXPECT_EQ(Pass().AvailableRewardsCount(), 1) << "A treat should count as collected while its gift is still open";
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), coins + 50);
    TapTreat(0, BattlePassLane::Free);
    TapTreat(2, BattlePassLane::Free);
    EXPECT_FALSE(TapButton("Take")) << "Neither a collected treat nor one that is not reached yet should open a gift";
    EXPECT_THAT(analytics.events, testing::Contains(testing::StartsWith("bp_get_reward free 0 ")));

    CloseAll();
    Levels().resize(2);
    Pass().ShowBattlePassScreen("test");
    RunFor(2);
    TapTreat(1, BattlePassLane::Free);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_FALSE(Source().empty()) << "The window should stay open while paid treats are left";

    Service<ItemManager>().Apply({{PermanentPack(Pass().Config().TicketItem, Acquired)}, "test"});
    for (int level = 0; level < 2; ++level) {
        EXPECT_FALSE(Source().empty());
        TapTreat(level, BattlePassLane::Paid);
        ASSERT_TRUE(TapButton("Take"));
        RunFor(2);
    }
    EXPECT_TRUE(Source().empty());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(BattlePassTest, TicketUnlocksThePaidTreats) {
    Begin(6);
    Pass().ShowBattlePassScreen("test");
    RunFor(3);
    TapAt(FindTreat(1, BattlePassLane::Paid)->Owner());
    TapTreat(3, BattlePassLane::Paid);
    EXPECT_EQ(analytics.Of("bp_shop_open").size(), 1u) << "Two taps at once should open only one ticket window";
    ASSERT_TRUE(TapButton("Buy")) << "The ticket window should be open, with a button to buy the ticket";
    RunFor(3);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(3);
    EXPECT_TRUE(Pass().IsPaidVisual());
    EXPECT_TRUE(Pass().HasNoAds());
    EXPECT_EQ(Pass().AvailableRewardsCount(), 4);
    const int64_t coins = Coins();
    TapTreat(0, BattlePassLane::Paid);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), coins + 200);
    const auto lines = Service<BattlePassManager>().Generate({});
    EXPECT_TRUE(lines.empty()) << "The bank should not offer the ticket again";
    EXPECT_EQ(Service<PracticeStore>().Payments().size(), 1u);
    EXPECT_THAT(log.others, testing::Contains("[BattlePass] bp_1 purchase success: streetkitchen.ticket)"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// The player has bought the ticket, and receives it after the next start.
TEST_F(BattlePassTest, TicketIsNotOfferedAgainOnceBought) {
    PlayUntilKilled(1, 0, [&](const auto& reportStep) {
        Begin();
        Pass().Purchase("test").Forget();
        RunFor(3);
        SaveProfile();
        reportStep();
        while (true) RunFor(1);
    });
    Launch().Forget();
    RunFor(5);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(4);
    EXPECT_TRUE(Pass().IsPaid());
    const auto isOffered = [] {
        return Service<WindowManager>().Find(BattlePassPurchaseWindowModel::Class().name) != nullptr;
    };
    EXPECT_FALSE(isOffered());
    Pass().ShowPurchaseScreen("test");  // as if the ticket had arrived while the offer was open
    RunFor(2);
    EXPECT_TRUE(TapButton("Buy"));
    RunFor(2);
    EXPECT_FALSE(isOffered());
    Pass().ShowBattlePassScreen("bank");
    RunFor(0.5);
    EXPECT_TRUE(TapButton("Ticket")) << "The ticket button should still be disappearing";
    RunFor(1);
    EXPECT_FALSE(isOffered());
}

TEST_F(BattlePassTest, TicketIsNotOfferedInTheLastMinutes) {
    PlayUntilKilled(1, 0, [&](const auto& reportStep) {
        Start(8);  // no other event is active at this level
        ComeHome();
        CloseAll();
        MoveClock(Pass().Countdown() - 240);
        Pass().Record().SetMainWindowReminderTimestamp(TimeMachine::NowUnixSeconds());
        SaveProfile();
        reportStep();
        while (true) RunFor(1);
    });
    Launch().Forget();
    RunFor(5);
    EXPECT_TRUE(Pass().IsActive());
    EXPECT_FALSE(Service<WindowManager>().IsShowing());
}

TEST_F(BattlePassTest, TreatsShowTheirState) {
    using enum BattlePassLane;
    Begin(6);
    Pass().ShowBattlePassScreen("test");
    RunFor(4);
    TapTreat(0, Free);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    const struct {
        int level;
        BattlePassLane lane;
        const char* look;
        bool isLocked, isUnleashed, isReady, isCollected;
    } cases[] = {{0, Free, "collected", false, false, true, true},
                 {1, Free, "ready", false, false, true, false},
                 {2, Free, "default", false, true, false, false},
                 {1, Paid, "locked", true, true, false, false},
                 {2, Paid, "default", true, true, false, false}};
    for (const auto& one : cases) {
        const SceneObject& treat = FindTreat(one.level, one.lane)->Owner();
        const Animator& animator = *treat.Get<Animator>();
        EXPECT_EQ(treat.Get<StateViewContainer>()->State(), one.look);
        EXPECT_EQ(animator.GetBool("locked"), one.isLocked) << one.look;
        EXPECT_EQ(animator.GetBool("unleashed"), one.isUnleashed) << one.look;
        EXPECT_EQ(animator.GetBool("ready_to_collect"), one.isReady) << one.look;
        EXPECT_EQ(animator.GetBool("collected"), one.isCollected) << one.look;
    }
}

TEST_F(BattlePassTest, TreatsCanHaveTheirOwnTemplate) {
    Begin(6);
    Levels()[0].Free.View = "pass/treat-gold";
    Levels()[0].Free.RewardScreenFlow = true;
    Levels()[0].Paid.View = "pass/benefit";  // a template that cannot show treats
    Pass().ShowBattlePassScreen("test");
    RunFor(4);
    EXPECT_TRUE(FindTreat(0, BattlePassLane::Free)->Owner().Find("Lock"));
    EXPECT_FALSE(FindTreat(0, BattlePassLane::Paid));
    EXPECT_EQ(log.errors.size(), 1u) << "The unsuitable template should cause one error and no others";
    const int64_t coins = Coins();
    TapTreat(0, BattlePassLane::Free);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), coins + 50);
    TapTreat(1, BattlePassLane::Free);
    EXPECT_TRUE(TapButton("Take")) << "The next treat should be collectable after the first gift is closed";
}

TEST_F(BattlePassTest, WindowScrollsToTheRequestedItem) {
    Begin(6);
    const ItemReference item("items/no-adverts");
    Levels()[12].Paid.Reward.push_back(PermanentPack(item, Acquired));
    const auto heightOnScreen = [](int level) {
        const SceneObject& treat = FindTreat(level, BattlePassLane::Paid)->Owner();
        return Camera::Of(treat.Layer)->WorldToScreen(treat.GetTransform().Position()).y;
    };
    Pass().ShowBattlePassScreen("test", item);
    RunFor(4);
    EXPECT_NEAR(heightOnScreen(12), 1100, 400);
    EXPECT_TRUE(Pass().Record().HasSeenMilestone(1));
    EXPECT_FALSE(Pass().Record().HasSeenMilestone(2));
}

TEST_F(BattlePassTest, ExpeditionOnlyTreatsAreLostWhenTheEventEnds) {
    Begin(6);
    Levels()[0].Paid.ExpeditionOnly = true;
    Service<ItemManager>().Apply({{PermanentPack(Pass().Config().TicketItem, Acquired)}, "test"});
    const int64_t coins = Coins();
    Pass().Complete().Forget();
    RunFor(2);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), coins + 50) << "Only the free treat should be granted, not the paid one";
}

TEST_F(BattlePassTest, GrantsEarnedTreatsWhenTheEventEnds) {
    Begin(6);
    const int64_t coins = Coins();
    Pass().ShowBattlePassScreen("test");
    MoveClock(14 * Day);
    RunFor(3);
    EXPECT_FALSE(Pass().IsActive());
    EXPECT_TRUE(Source().empty());
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), coins + 50);
    EXPECT_EQ(std::ranges::count_if(analytics.events, [](auto& line) { return line.starts_with("bp_finish"); }), 1);
    Earn(50);
    ComeHome();
    EXPECT_EQ(Coins(), coins + 50) << "Tokens earned after the event should grant nothing";
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(BattlePassTest, EndWaitsUntilTheOpenTreatIsTaken) {
    Begin(7);
    const int64_t coins = Coins();
    Pass().ShowBattlePassScreen("test");
    RunFor(3);
    TapTreat(0, BattlePassLane::Free);
    MoveClock(14 * Day);
    RunFor(2);
    EXPECT_TRUE(Pass().IsActive()) << "The event should not end while a treat is still open";
    for (int present = 0; present < 2; ++present) {
        ASSERT_TRUE(TapButton("Take"));
        RunFor(3);
        EXPECT_EQ(Coins(), coins + 50);
    }
    EXPECT_FALSE(Pass().IsActive());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(BattlePassTest, NextRunStartsWithoutProgress) {
    Begin(6);
    Pass().Record().Items().Apply(PermanentPack(Pass().Config().TicketItem, Obtained));
    MoveClock(14 * Day);
    RunFor(3);
    CloseAll();
    for (int day = 14; day < 50 && !Pass().IsActive(); ++day) {
        MoveClock(Day);
        ComeHome();
        CloseAll();
    }
    ASSERT_TRUE(Pass().IsActive());
    EXPECT_GT(Pass().Countdown(), 11 * Day);
    EXPECT_EQ(Pass().PointsAmount(), 0);
    EXPECT_FALSE(Pass().IsPaid());
    Earn(6);
    EXPECT_TRUE(Pass().CanCollect(0, BattlePassLane::Free))
        << "Treats collected in the last run should be available again";
}

/// The payment is confirmed only after the event has ended. The player still receives the treats they have paid for.
TEST_F(BattlePassTest, LateTicketStillGrantsThePaidTreats) {
    Begin(6);
    const int64_t coins = Coins();
    Service<PracticeStore>().Delay = 50;
    Pass().Purchase("test").Forget();
    RunFor(35);
    Current<Input>().PressKey(Input::Key::Back);  // the player stops waiting
    RunFor(1);
    MoveClock(14 * Day);
    RunFor(3);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(20);
    EXPECT_EQ(Coins(), coins + 50);
    ASSERT_TRUE(TapButton("Take")) << "The ticket should be granted";
    RunFor(5);
    ASSERT_TRUE(TapButton("Take")) << "The paid treats should be granted after the ticket";
    RunFor(2);
    EXPECT_EQ(Coins(), coins + 50 + 200);
}

/// The ticket arrives during a change of the game state, which also grants all stored rewards.
TEST_F(BattlePassTest, LateTicketGrantsItsTreatsOnlyOnce) {
    Begin(6);
    const int64_t coins = Coins();
    MoveClock(14 * Day);
    RunFor(3);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(3);
    Service<ItemManager>().Apply({{PermanentPack(Pass().Config().TicketItem, Acquired)}, "test"});
    const ClassInfo* state = Service<IGameStateHolder>().CurrState();
    Service<EventDispatcher>().Dispatch(GameStateEvent(GameStateEvent::CHANGED, state, state));
    RunFor(3);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(5);
    TapButton("Take");
    RunFor(3);
    EXPECT_EQ(Coins(), coins + 50 + 200);
}

TEST_F(BattlePassTest, HandlesAWrongClockAndAMonthOfAbsence) {
    PlayUntilKilled(1, 0, [&](const auto& reportStep) {
        Begin(6);
        Service<ItemManager>().Apply({{PermanentPack(Pass().Config().TicketItem, Obtained)}, "test"});
        MoveClock(-30 * Day);  // now the event has begun a month in the future
        SaveProfile();
        reportStep();
        while (true) RunFor(1);
    });
    PlayUntilKilled(2, 0, [&](const auto& reportStep) {
        Launch().Forget();
        RunFor(4);
        MoveClock(Day);  // after a day, the new time is accepted
        RunFor(1);
        if (Pass().IsActive() && Pass().Countdown() == 14 * Day) reportStep();
        MoveClock(30 * Day);
        SaveProfile();
        reportStep();
        while (true) RunFor(1);
    });
    Launch().Forget();
    RunFor(4);
    EXPECT_FALSE(Pass().IsActive());
    const auto present = Service<WindowManager>().Find(RewardScreenModel::Class().name);
    ASSERT_TRUE(present);
    EXPECT_EQ(dynamic_cast<RewardScreenModel&>(*present).Texts.Header.Key, "pass.title")
        << "The gift should have the title of the pass";
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), 50 + 50 + 200);
}

/// Whenever the game is killed, the player receives the ticket and every treat that counts as collected exactly once.
TEST_F(BattlePassTest, KillingTheGameNeitherLosesNorDuplicatesTreats) {
    PlayUntilKilled(1, 0, [&](const auto& reportStep) {
        Begin();
        SaveProfile();
        reportStep();
        while (true) RunFor(1);
    });
    for (int round = 0; round < 12; ++round) {
        PlayUntilKilled(1 + round % 4, round * 2500, [&](const auto& reportStep) {
            Current<Chance>().generator.seed(static_cast<unsigned>(2 + round));
            Launch().Forget();
            RunFor(1);
            // Waits until the store is initialized, which depends on the speed of the disk.
            while (!Service<PracticeStore>().Find("streetkitchen.coins.1")) RunFor(0.1);
            RunFor(0.1);
            Service<PracticeStore>().AsksPlayer = false;
            Service<PracticeStore>().Delay = 0;
            for (int turn = round;; ++turn) {
                const auto collect = [&] {
                    Earn(5);
                    if (round > 3) Pass().Purchase("test").Forget();
                    for (int level = 0; level <= Pass().LastLevel(); ++level) {
                        const auto lane = turn % 2 == 0 ? BattlePassLane::Free : BattlePassLane::Paid;
                        if (Pass().CanCollect(level, lane)) Pass().Collect(level, lane).Forget();
                    }
                    if (round > 9) Pass().Complete().Forget();
                };
                PauseAfterGift(collect, reportStep);
                RunFor(1.2);
                TapButton("Take");
                RunFor(0.05);
                PauseForDisk(reportStep);
            }
        });
    }
    PlayUntilKilled(1, 0, [&](const auto& reportStep) {
        Launch().Forget();
        RunFor(2);
        Pass().Complete().Forget();
        SaveProfile();
        reportStep();
        while (true) RunFor(1);
    });
    Launch().Forget();
    RunFor(1);
    Service<RewardManager>().Restore = nullptr;
    for (int state = 0; state < 3; ++state) ComeHome();
    EXPECT_EQ(Coins(), 50 + CoinsInCollectedTreats());
    EXPECT_GT(CoinsInCollectedTreats(), 0);
    EXPECT_TRUE(Pass().IsPaid());
    EXPECT_EQ(Service<PracticeStore>().Payments().size(), 1u) << "The player should pay for the ticket only once";
    EXPECT_FALSE(Pass().IsActive());
    for (int level = 0; level <= Pass().LastCompletedLevelIndex(); ++level) {
        for (const auto lane : {BattlePassLane::Free, BattlePassLane::Paid}) {
            const bool exists = Pass().Config().Levels[static_cast<size_t>(level)].In(lane).Exists();
            EXPECT_EQ(Pass().Record().IsCollected(level, lane), exists)
                << "Every treat that exists should be collected after the event";
        }
    }
}

}  // namespace
