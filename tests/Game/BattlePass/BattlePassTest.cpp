#include "Core/Screens/Rewards/RewardScreen.h"
#include "Game/BattlePass/BattlePassManager.h"
#include "Game/BattlePass/BattlePassWindow.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Shop/BankWindow.h"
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
    /// At home, with the pass and nothing else on show.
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
    /// What the treats that count as taken are worth.
    static int64_t CoinsOfTaken() {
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

TEST_F(BattlePassTest, ItsTicketLeavesRoomInTheMarket) {
    Begin();
    Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Hard, 500)}, "test"});
    const int64_t before = Coins();
    ASSERT_TRUE(TapButton("Shop"));
    RunFor(2);
    for (const auto& root : Current<Scene>().Roots()) {
        for (const auto* line : root->GetAllInChildren<BankItemView>())
            if (line->Model->Item->ID == "tricks") TapAt(*line->Owner().Find("Buy"));
    }
    RunFor(2);
    EXPECT_EQ(Coins(), before - 180);
}

TEST_F(BattlePassTest, TokensLeadFromLevelToLevel) {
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
    EXPECT_EQ(Pass().AvailableRewardsCount(), 0) << "there are no treats";
    levels.clear();
    EXPECT_EQ(Pass().CalculateLevelByPointsCount(3), -1);
    EXPECT_EQ(Pass().PointsToNextLevel(3), std::pair(0, 0));
}

TEST_F(BattlePassTest, ItBeginsPresentsItselfAndLevelsEarnTokens) {
    Start(6);
    ComeHome();
    EXPECT_FALSE(Pass().IsActive()) << "not before level 7";
    GameFixture::Levels().SetCurrentLevel(7);
    ComeHome();
    ASSERT_TRUE(Pass().IsActive());
    EXPECT_NEAR(static_cast<double>(Pass().Countdown()), 14 * Day, 5);
    EXPECT_EQ(Source(), "start");
    CloseAll();
    Play(7);
    WinAndComeHome();
    EXPECT_EQ(Pass().PointsAmount(), 1);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(BattlePassTest, HeTakesTreatsAndTheLastOneClosesTheWindow) {
    Begin(6);
    const int64_t coins = Coins();
    Pass().ShowBattlePassScreen("test");
    RunFor(3);
    EXPECT_EQ(Pass().AvailableRewardsCount(), 2);
    TapTreat(0, BattlePassLane::Free);
    EXPECT_EQ(Pass().AvailableRewardsCount(), 1) << "it counts as taken at once";
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), coins + 50);
    TapTreat(0, BattlePassLane::Free);
    TapTreat(2, BattlePassLane::Free);
    EXPECT_FALSE(TapButton("Take")) << "one is taken, and the other one not reached";
    EXPECT_THAT(analytics.events, testing::Contains(testing::StartsWith("bp_get_reward free 0 ")));

    CloseAll();
    Levels().resize(2);
    Pass().ShowBattlePassScreen("test");
    RunFor(2);
    TapTreat(1, BattlePassLane::Free);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_FALSE(Source().empty()) << "the golden ones are left to want";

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

TEST_F(BattlePassTest, TheTicketOpensTheGoldenTreats) {
    Begin(6);
    Pass().ShowBattlePassScreen("test");
    RunFor(3);
    TapAt(FindTreat(1, BattlePassLane::Paid)->Owner());
    TapTreat(3, BattlePassLane::Paid);
    EXPECT_EQ(analytics.Of("bp_shop_open").size(), 1u) << "for two fingers";
    ASSERT_TRUE(TapButton("Buy")) << "that of the window on top";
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
    EXPECT_TRUE(lines.empty()) << "the market has no second one";
    EXPECT_EQ(Service<PracticeStore>().Payments().size(), 1u);
    EXPECT_THAT(log.others, testing::Contains("[BattlePass] bp_1 purchase success: streetkitchen.ticket)"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// He has bought it, and takes it when he comes again.
TEST_F(BattlePassTest, WhoHasHisTicketIsNotOfferedItAgain) {
    PlayUntilKilled(1, 0, [&](const auto& goOn) {
        Begin();
        Pass().Purchase("test").Forget();
        RunFor(3);
        SaveProfile();
        goOn();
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
    Pass().ShowPurchaseScreen("test");  // as if it had come while he looked at the offer
    RunFor(2);
    EXPECT_TRUE(TapButton("Buy"));
    RunFor(2);
    EXPECT_FALSE(isOffered());
    Pass().ShowBattlePassScreen("bank");
    RunFor(0.5);
    EXPECT_TRUE(TapButton("Ticket")) << "it is just going away";
    RunFor(1);
    EXPECT_FALSE(isOffered());
}

TEST_F(BattlePassTest, InItsLastMinutesNoTicketIsOfferedForNothing) {
    PlayUntilKilled(1, 0, [&](const auto& goOn) {
        Start(8);  // no other event is on
        ComeHome();
        CloseAll();
        After(Pass().Countdown() - 240);
        Pass().Record().SetMainWindowReminderTimestamp(TimeMachine::NowUnixSeconds());
        SaveProfile();
        goOn();
        while (true) RunFor(1);
    });
    Launch().Forget();
    RunFor(5);
    EXPECT_TRUE(Pass().IsActive());
    EXPECT_FALSE(Service<WindowManager>().IsShowing());
}

TEST_F(BattlePassTest, ATreatLooksAsItIs) {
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

TEST_F(BattlePassTest, DesignersShowATreatInTheirOwnWay) {
    Begin(6);
    Levels()[0].Free.View = "pass/treat-gold";
    Levels()[0].Free.RewardScreenFlow = true;
    Levels()[0].Paid.View = "pass/benefit";  // which shows no treats
    Pass().ShowBattlePassScreen("test");
    RunFor(4);
    EXPECT_TRUE(FindTreat(0, BattlePassLane::Free)->Owner().Find("Lock"));
    EXPECT_FALSE(FindTreat(0, BattlePassLane::Paid));
    EXPECT_EQ(log.errors.size(), 1u) << "and the road is there all the same";
    const int64_t coins = Coins();
    TapTreat(0, BattlePassLane::Free);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), coins + 50);
    TapTreat(1, BattlePassLane::Free);
    EXPECT_TRUE(TapButton("Take")) << "the road is back";
}

TEST_F(BattlePassTest, ItOpensWhereTheWantedItemLies) {
    Begin(6);
    const ItemReference wanted("items/no-adverts");
    Levels()[12].Paid.Reward.push_back(PermanentPack(wanted, Acquired));
    const auto heightOnScreen = [](int level) {
        const auto& place = FindTreat(level, BattlePassLane::Paid)->Owner().GetTransform();
        return Camera::Of(FindTreat(level, BattlePassLane::Paid)->Owner().Layer)->WorldToScreen(place.Position()).y;
    };
    Pass().ShowBattlePassScreen("test", wanted);
    RunFor(4);
    EXPECT_NEAR(heightOnScreen(12), 1100, 400);
    EXPECT_TRUE(Pass().Record().HasSeenMilestone(1));
    EXPECT_FALSE(Pass().Record().HasSeenMilestone(2));
}

TEST_F(BattlePassTest, SomeGoldenTreatsAreOnlyForWhoTakesThemInTime) {
    Begin(6);
    Levels()[0].Paid.ExpeditionOnly = true;
    Service<ItemManager>().Apply({{PermanentPack(Pass().Config().TicketItem, Acquired)}, "test"});
    const int64_t coins = Coins();
    Pass().Complete().Forget();
    RunFor(2);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), coins + 50) << "without the golden 200";
}

TEST_F(BattlePassTest, WhenItEndsHeGetsWhatHeHasEarned) {
    Begin(6);
    const int64_t coins = Coins();
    Pass().ShowBattlePassScreen("test");
    After(14 * Day);
    RunFor(3);
    EXPECT_FALSE(Pass().IsActive());
    EXPECT_TRUE(Source().empty());
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), coins + 50);
    EXPECT_EQ(std::ranges::count_if(analytics.events, [](auto& line) { return line.starts_with("bp_finish"); }), 1);
    Earn(50);
    ComeHome();
    EXPECT_EQ(Coins(), coins + 50) << "it is over";
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(BattlePassTest, WhoIsTakingATreatWhenItEndsGetsTheOthersAfterIt) {
    Begin(7);
    const int64_t coins = Coins();
    Pass().ShowBattlePassScreen("test");
    RunFor(3);
    TapTreat(0, BattlePassLane::Free);
    After(14 * Day);
    RunFor(2);
    EXPECT_TRUE(Pass().IsActive()) << "no second present covers the first";
    for (int present = 0; present < 2; ++present) {
        ASSERT_TRUE(TapButton("Take"));
        RunFor(3);
        EXPECT_EQ(Coins(), coins + 50);
    }
    EXPECT_FALSE(Pass().IsActive());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(BattlePassTest, TheCalendarBringsItBackFromItsBeginning) {
    Begin(6);
    Pass().Record().Items().Apply(PermanentPack(Pass().Config().TicketItem, Obtained));
    After(14 * Day);
    RunFor(3);
    CloseAll();
    for (int day = 14; day < 50 && !Pass().IsActive(); ++day) {
        After(Day);
        ComeHome();
        CloseAll();
    }
    ASSERT_TRUE(Pass().IsActive());
    EXPECT_GT(Pass().Countdown(), 11 * Day);
    EXPECT_EQ(Pass().PointsAmount(), 0);
    EXPECT_FALSE(Pass().IsPaid());
    Earn(6);
    EXPECT_TRUE(Pass().CanCollect(0, BattlePassLane::Free)) << "what was taken of the last feast can be taken again";
}

/// The money has arrived after the end; what it was paid for counts.
TEST_F(BattlePassTest, ATicketThatComesLateStillBringsItsTreats) {
    Begin(6);
    const int64_t coins = Coins();
    Service<PracticeStore>().Delay = 50;
    Pass().Purchase("test").Forget();
    RunFor(35);
    Current<Input>().PressKey(Input::Key::Back);  // he doesn't wait any more
    RunFor(1);
    After(14 * Day);
    RunFor(3);
    ASSERT_TRUE(TapButton("Take"));
    RunFor(20);
    EXPECT_EQ(Coins(), coins + 50);
    ASSERT_TRUE(TapButton("Take")) << "the ticket";
    RunFor(5);
    ASSERT_TRUE(TapButton("Take")) << "and what it opens";
    RunFor(2);
    EXPECT_EQ(Coins(), coins + 50 + 200);
}

/// It comes while a screen is on its way, which brings back whatever is stored.
TEST_F(BattlePassTest, WhatALateTicketOpensIsPaidOnce) {
    Begin(6);
    const int64_t coins = Coins();
    After(14 * Day);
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

TEST_F(BattlePassTest, AMonthAwayOrAWrongClockBreaksNothing) {
    PlayUntilKilled(1, 0, [&](const auto& goOn) {
        Begin(6);
        Service<ItemManager>().Apply({{PermanentPack(Pass().Config().TicketItem, Obtained)}, "test"});
        After(-30 * Day);  // it has begun a month from now
        SaveProfile();
        goOn();
        while (true) RunFor(1);
    });
    PlayUntilKilled(2, 0, [&](const auto& goOn) {
        Launch().Forget();
        RunFor(4);
        After(Day);  // now it is believed
        RunFor(1);
        if (Pass().IsActive() && Pass().Countdown() == 14 * Day) goOn();
        After(30 * Day);
        SaveProfile();
        goOn();
        while (true) RunFor(1);
    });
    Launch().Forget();
    RunFor(4);
    EXPECT_FALSE(Pass().IsActive());
    const auto present = Service<WindowManager>().Find(RewardScreenModel::Class().name);
    ASSERT_TRUE(present);
    EXPECT_EQ(dynamic_cast<RewardScreenModel&>(*present).Texts.Header.Key, "pass.title") << "he sees what it is for";
    ASSERT_TRUE(TapButton("Take"));
    RunFor(2);
    EXPECT_EQ(Coins(), 50 + 50 + 200);
}

/// Whenever the game is killed, every treat that counts as taken is the player's, once, and so is the ticket.
TEST_F(BattlePassTest, NoSuddenEndTakesATreatOrGivesItTwice) {
    PlayUntilKilled(1, 0, [&](const auto& goOn) {
        Begin();
        SaveProfile();
        goOn();
        while (true) RunFor(1);
    });
    for (int round = 0; round < 12; ++round) {
        PlayUntilKilled(1 + round % 4, round * 2500, [&](const auto& goOn) {
            Current<Chance>().generator.seed(static_cast<unsigned>(2 + round));
            Launch().Forget();
            RunFor(1);
            while (!Service<PracticeStore>().Find("streetkitchen.coins.1")) RunFor(0.1);  // the disk has its own time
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
                StoreGift(collect, goOn);
                RunFor(1.2);
                TapButton("Take");
                RunFor(0.05);
                StandStill(goOn);
            }
        });
    }
    PlayUntilKilled(1, 0, [&](const auto& goOn) {
        Launch().Forget();
        RunFor(2);
        Pass().Complete().Forget();
        SaveProfile();
        goOn();
        while (true) RunFor(1);
    });
    Launch().Forget();
    RunFor(1);
    Service<RewardManager>().Restore = nullptr;
    for (int state = 0; state < 3; ++state) ComeHome();
    EXPECT_EQ(Coins(), 50 + CoinsOfTaken());
    EXPECT_GT(CoinsOfTaken(), 0);
    EXPECT_TRUE(Pass().IsPaid());
    EXPECT_EQ(Service<PracticeStore>().Payments().size(), 1u) << "he has paid once";
    EXPECT_FALSE(Pass().IsActive());
    for (int level = 0; level <= Pass().LastCompletedLevelIndex(); ++level) {
        for (const auto lane : {BattlePassLane::Free, BattlePassLane::Paid}) {
            const bool exists = Pass().Config().Levels[static_cast<size_t>(level)].In(lane).Exists();
            EXPECT_EQ(Pass().Record().IsCollected(level, lane), exists) << "nothing is left behind";
        }
    }
}

}  // namespace
