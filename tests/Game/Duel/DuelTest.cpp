#include "Engine/Motion/Animator.h"
#include "Game/Duel/DuelManager.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Items/GameItems.h"
#include "Game/StoredGift.h"

namespace {

TEST(DuelOpponentTest, HisLastMinuteDoesNotCount) {
    const RandomIntervalBotParameters bot{2, {1, 3}, {30, 90}};
    constexpr int64_t Start = 1000, End = Start + 14400;
    EXPECT_EQ(bot.CalculateScore(42, Start, End, Start), 2);
    EXPECT_GT(bot.CalculateScore(42, Start, End, Start + 1), 2);
    EXPECT_EQ(bot.CalculateScore(42, Start, End, End + 1), bot.CalculateScore(42, Start, End, End - 60));
    EXPECT_EQ(bot.CalculateScore(42, Start, End, End + 99999), bot.CalculateScore(42, Start, End, End + 1));
    EXPECT_LT(bot.CalculateScore(42, Start, End, End + 1), bot.CalculateScore(42, Start, End, End));
}

class DuelTest : public GameFixture {
protected:
    DuelTest() { Current<RootContainer>().container->BindExternal<ZUV>(analytics); }
    void Begin() {
        SkipEvents();
        Start(20);
        ComeHome();
        CloseAll();
    }
    static std::shared_ptr<PlayersDuelWindowModel> Shown() {
        return std::dynamic_pointer_cast<PlayersDuelWindowModel>(
            Service<WindowManager>().Find(PlayersDuelWindowModel::Class().name));
    }
    static PlayersDuel& Duel() { return Service<PlayersDuelManager>().Duel(); }
    FakeAnalytics analytics;
    const LogLines log;
};

TEST_F(DuelTest, TheWinnerGetsTheGiftOnceAndAnotherDuelIsOffered) {
    Begin();
    Duel().Start();
    RunFor(1);
    EXPECT_TRUE(TapButton("Go"));
    EXPECT_TRUE(TapButton("Go")) << "which is of no use while it searches";
    RunFor(4);
    EXPECT_EQ(Duel().Record().Attempts(), 1);
    TapButton("Close");
    RunFor(1);
    Duel().OpponentScoreForTesters = 1;
    Duel().IncreaseScore();
    Duel().IncreaseScore();
    After(Duel().DuelCountdown() + 1);
    Duel().IncreaseScore();
    EXPECT_EQ(Duel().Record().PlayerScore(), 2) << "that was too late";
    const Packs gift = Duel().GetReward();
    ASSERT_EQ(gift.size(), 3);
    std::vector<int64_t> before;
    for (const Pack& pack : gift) before.push_back(Service<ItemManager>().Amount(pack.Reference));
    RunFor(4);
    EXPECT_TRUE(TapButton("Go"));
    RunFor(3);
    EXPECT_TRUE(TapButton("Take"));
    RunFor(3);
    for (size_t thing = 0; thing < gift.size(); ++thing) {
        if (gift[thing].Kind == PackKind::Consumable)
            EXPECT_GE(Service<ItemManager>().Amount(gift[thing].Reference), before[thing] + gift[thing].Value);
    }
    EXPECT_EQ(Duel().State(), PlayersDuelState::Announced);
    EXPECT_EQ(Duel().Record().PlayerScore(), 0);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// Who comes back after days sees how it went, and the run is over.
TEST_F(DuelTest, ADuelHoldsItsRunOpenUntilItsResultIsSeen) {
    Begin();
    Duel().Start();
    ASSERT_TRUE(Duel().StartDuel());
    Duel().OpponentScoreForTesters = 3;
    After(400000);
    RunFor(5);
    EXPECT_TRUE(Duel().IsActive());
    EXPECT_TRUE(TapButton("Go"));
    RunFor(3);
    EXPECT_FALSE(TapButton("Take"));
    EXPECT_FALSE(Duel().IsActive());
    EXPECT_FALSE(Duel().StartDuel());
    EXPECT_TRUE(Duel().Launch(TimeMachine::NowUnixSeconds()));
    EXPECT_FALSE(Duel().Record().HasOpponent());
}

TEST_F(DuelTest, NobodyFightsHisOwnFace) {
    Begin();
    Duel().Start();
    const std::string own = Service<ProfileManager>().Get<PlayerProfileRecord>().Avatar();
    ASSERT_TRUE(Duel().StartDuel());
    EXPECT_NE(Duel().Record().Opponent().Avatar, own);
    for (int draw = 0; draw < 99; ++draw) ASSERT_NE(Service<AvatarsProvider>().GetRandomAvatarGuid(own), own);
}

TEST_F(DuelTest, NoTapGoesThroughItsWindow) {
    Begin();
    Duel().Start();
    RunFor(2);
    const WindowView* window = nullptr;
    for (const auto& root : Current<Scene>().Roots()) {
        if (const auto* found = root->GetInChildren<WindowView>()) window = found;
    }
    ASSERT_TRUE(window);
    for (float x = 30; x < 1080; x += 60) {
        for (float y = 30; y < 1920; y += 60) {
            const SceneObject* target = Current<Input>().TargetAt({x, y});
            ASSERT_TRUE(target && target->IsInside(window->Owner())) << x << ' ' << y;
        }
    }
}

TEST_F(DuelTest, HisPortraitLeadsToHisProfile) {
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

/// The time runs out while he looks on.
TEST_F(DuelTest, WhoseWindowIsOpenSeesWhoHasWon) {
    Begin();
    Duel().Start();
    RunFor(2);
    ASSERT_TRUE(Duel().StartDuel());
    CloseAll();
    Duel().IncreaseScore();
    Duel().ShowWindow("test");
    RunFor(3);
    Duel().OpponentScoreForTesters = 0;
    Service<PlayersDuelConfig>().Opponent.ScoreChangeRange = {0, 0};
    After(Duel().DuelCountdown() + 1);
    RunFor(0.1);
    TapButton("Go");  // "Play on", a moment too late
    RunFor(5);
    EXPECT_TRUE(Service<IHomeScreen>().IsHere());
    ASSERT_TRUE(Shown());
    EXPECT_EQ(Shown()->State, DuelWindowState::Completion);
    EXPECT_EQ(Shown()->Result, DuelResult::Win);
    EXPECT_FALSE(Duel().Record().CompletionShown()) << "he sees it just now";
    EXPECT_TRUE(TapButton("Go"));
    RunFor(3);
    EXPECT_TRUE(TapButton("Take"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// However many there are, and however many he has seen before.
TEST_F(DuelTest, NewPancakesLieOnTheOldOnes) {
    Begin();
    Duel().Start();
    ASSERT_TRUE(Duel().StartDuel());
    CloseAll();
    for (const int score : {10, 25, 4}) {
        Duel().Record().SetPlayerScore(score);
        Duel().ShowWindow("test");
        RunFor(5);
        std::vector<float> heights;
        for (const auto& root : Current<Scene>().Roots()) {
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

/// Its badge is there already when he sees his street again.
TEST_F(DuelTest, ItsWidgetJumpsForPointsThatHeHasNotSeen) {
    Begin();
    Duel().Start();
    ASSERT_TRUE(Duel().StartDuel());
    CloseAll();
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

/// The run that a wrong clock has begun, and that nobody has played in, begins again by itself.
TEST_F(DuelTest, AWrongClockDoesNotCostTheFirstRun) {
    Begin();
    Service<PlayersDuelConfig>().StartRequirements.clear();
    After(30 * 86400);
    ComeHome();
    CloseAll();
    ASSERT_TRUE(Duel().IsActive());
    After(-30 * 86400);
    ComeHome();
    EXPECT_TRUE(Duel().IsActive());
    EXPECT_EQ(Service<ProfileManager>().Get<PlayersDuelsRecord>().GetLaunchCount("players_duel"), 1);
}

/// A run in which he has not fought ends without a word.
TEST_F(DuelTest, ItsEndIsReportedWhenThereWasAnOpponent) {
    Begin();
    for (const bool fights : {false, true}) {
        Duel().Start();
        if (fights) ASSERT_TRUE(Duel().StartDuel());
        Duel().Complete().Forget();
        EXPECT_EQ(analytics.Of("players_duel_end").size(), fights ? 1 : 0);
    }
}

TEST_F(DuelTest, ItsConditionsHoldBackItsEnd) {
    Begin();
    Duel().Start();
    ASSERT_TRUE(Duel().StartDuel());
    Service<PlayersDuelConfig>().EndRequirements = {std::make_shared<RequirementDISABLED>()};
    After(Duel().Countdown() + 1);
    ComeHome();
    EXPECT_TRUE(Duel().IsActive());
    EXPECT_EQ(Duel().State(), PlayersDuelState::Expired);
    CloseAll();
    EXPECT_FALSE(Shown());
    Service<PlayersDuelConfig>().EndRequirements.clear();
    ComeHome();
    ASSERT_TRUE(Shown());
    EXPECT_EQ(Shown()->State, DuelWindowState::Completion);
    CloseAll();
    TapButton("Take");
    RunFor(2);
    EXPECT_FALSE(Duel().IsActive());
}

TEST_F(DuelTest, WhoHasMissedTheFirstRunGetsTheNextOne) {
    Begin();
    Play(20);
    Service<PlayersDuelConfig>().StartRequirements.clear();
    Play(20);
    ASSERT_TRUE(Duel().IsActive());
    After(Duel().Countdown() + 1);
    ComeHome();
    CloseAll();
    EXPECT_FALSE(Duel().IsActive());
    for (int day = 0; day < 8 && !Duel().IsActive(); ++day) {
        After(86400);
        ComeHome();
        CloseAll();
    }
    EXPECT_TRUE(Duel().IsActive());
}

/// Whenever the game is killed, each duel whose result he has seen has paid, once.
TEST_F(DuelTest, NoSuddenEndCostsAGiftOrGivesItTwice) {
    constexpr int64_t Gift = 100, VeryLong = 1'000'000'000;
    const auto launch = [] {
        Launch().Forget();
        while (!Current<RootContainer>().container->TryResolve<PlayersDuelConfig>()) RunFor(0.01);
        auto& config = Service<PlayersDuelConfig>();
        config.Rewards = {{ConsumablePack(ItemReference("items/coin"), Gift)}};
        config.Opponent.ScoreChangeRange = {0, 0};
        config.Duration = VeryLong;
        Service<LiveOpsConfig>().Entries.clear();  // nothing else is on
    };
    PlayUntilKilled(1, 0, [&](const auto& goOn) {
        launch();
        Begin();
        Duel().Start();
        SaveProfile();
        goOn();
        while (true) RunFor(1);
    });
    for (int round = 0; round < 8; ++round) {
        PlayUntilKilled(1 + round % 2, round * 3500, [&](const auto& goOn) {
            Current<Chance>().generator.seed(static_cast<unsigned>(2 + round));
            launch();
            RunFor(1);
            while (true) {
                Duel().StartDuel();
                Duel().IncreaseScore();
                After(Duel().DuelCountdown() + 1);
                for (int step = 0; step < 6; ++step) {
                    RunFor(0.7);
                    const bool isOver = Shown() && Shown()->State == DuelWindowState::Completion;
                    StoreGift([&] { TapButton("Take") || TapButton(isOver ? "Go" : "Close"); }, goOn);
                }
            }
        });
    }
    launch();
    RunFor(1);
    Service<RewardManager>().Restore = nullptr;
    for (int state = 0; state < 3; ++state) ComeHome();
    const PlayersDuelRecord& record = Duel().Record();
    const bool isOpen = record.Duel() != PlayersDuelState::Announced && !record.CompletionShown();
    EXPECT_GT(record.Attempts(), 0);
    EXPECT_EQ(Coins(), 50 + Gift * (record.Attempts() - isOpen));
}

}  // namespace
