#include "Game/Duel/DuelManager.h"
#include "Game/GameFixture.h"
#include "Game/Items/GameItems.h"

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
    void Begin() {
        SkipEvents();
        Start(20);
        ComeHome();
        CloseAll();
    }
    static PlayersDuel& Duel() { return Service<PlayersDuelManager>().Duel(); }
    const LogLines log;
};

TEST_F(DuelTest, TheWinnerGetsTheGiftOnceAndAnotherDuelIsOffered) {
    Begin();
    Duel().Start();
    RunFor(1);
    EXPECT_TRUE(TapButton("Go"));
    EXPECT_TRUE(TapButton("Go")) << "which is of no use while it searches";
    RunFor(4);
    EXPECT_EQ(Duel().Record().Attempts, 1);
    TapButton("Close");
    RunFor(1);
    Duel().OpponentScoreForTesters = 1;
    Duel().IncreaseScore();
    Duel().IncreaseScore();
    After(Duel().DuelCountdown() + 1);
    Duel().IncreaseScore();
    EXPECT_EQ(Duel().Record().PlayerScore, 2) << "that was too late";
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
    EXPECT_EQ(Duel().Record().PlayerScore, 0);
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
    EXPECT_TRUE(Duel().Launch(TimeMachine::NowUnixSeconds(true)));
    EXPECT_TRUE(Duel().Record().Opponent.Name.empty());
}

/// Whenever the game is killed, each duel that was won pays once.
TEST_F(DuelTest, NoSuddenEndCostsAGiftOrGivesItTwice) {
    const auto begin = [&] {
        Begin();
        for (auto& one : Service<PlayersDuelConfig>().Rewards)
            one.Reward = ConsumablePack(Service<GameItemConfig>().Hard, one.Reward.Value % 7 + 100);
    };
    for (int round = 0; round < 20; ++round) {
        PlayUntilKilled(1 + round % 7, round * 1731 % 9000, [&](const auto& goOn) {
            Current<Chance>().generator.seed(static_cast<unsigned>(2 + round));
            begin();
            while (true) {
                if (!Duel().IsActive()) {
                    Duel().Record().Clear();
                    Duel().Start();
                }
                Duel().StartDuel();
                Duel().IncreaseScore();
                Duel().OpponentScoreForTesters = 0;
                After(Duel().DuelCountdown() + 1);
                for (int step = 0; step < 6; ++step) {
                    goOn();
                    RunFor(0.7);
                    TapButton(step < 3 ? "Go" : "Take");
                }
            }
        });
    }
    begin();
    RunFor(3);
    while (TapButton("Go") || TapButton("Take")) RunFor(2);
    for (const RewardRecord& record : Service<ProfileManager>().Get<RewardProfile>().Records())
        EXPECT_NE(record.Source, "players_duel_reward") << "nothing waits any more";
    EXPECT_GT(Service<ItemManager>().Amount(Service<GameItemConfig>().Hard), 50);
}

}  // namespace
