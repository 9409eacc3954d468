#include "Game/Adverts/PracticeAdverts.h"
#include "Game/GameFixture.h"
#include "Game/Items/GameItems.h"

namespace {

class LevelEndTest : public GameFixture {
protected:
    void Start(int level) {
        GameFixture::Start(level);
        Service<PracticeAdverts>().PlaysFilm = false;
    }

    int64_t Coins() { return Service<ItemManager>().Amount(Service<GameItemConfig>().Hard); }
    int64_t Supplies() { return Service<ItemManager>().Amount(Service<GameItemConfig>().Soft); }
    bool Tap(const std::string& name) {
        const bool isThere = TapButton(name);
        RunFor(1);
        return isThere;
    }
    void End(bool isWon) {
        CurrentBoard()->OnGameFinished(CurrentBoard()->Index, isWon);
        RunFor(1);
    }
};

TEST_F(LevelEndTest, GoingOnCostsMoreEachTimeAndAnAdvertHelpsOnce) {
    const LogLines log;
    Start(5);
    const int64_t coins = Coins();
    const auto board = CurrentBoard();
    End(false);
    EXPECT_TRUE(Tap("Watch"));
    EXPECT_TRUE(board->IsActive());
    End(false);
    EXPECT_FALSE(Tap("Watch"));
    EXPECT_TRUE(Tap("Continue"));
    EXPECT_TRUE(board->IsActive());
    EXPECT_EQ(Coins(), coins - 15);  // the first one was free, but made this one dearer

    End(false);
    EXPECT_TRUE(Tap("GiveUp"));
    auto& lives = Service<LivesManager>();
    EXPECT_EQ(lives.LivesAmount(), 4);
    lives.RemoveLives(4, "test");
    EXPECT_TRUE(Tap("Again"));
    EXPECT_TRUE(Tap("Close"));  // he doesn't want to buy lives, and is asked again
    EXPECT_EQ(CurrentBoard(), board);
    lives.AddLives(1, "test");
    EXPECT_TRUE(Tap("Again"));
    RunFor(1);
    EXPECT_NE(CurrentBoard(), board);
    EXPECT_TRUE(CurrentBoard()->IsActive());
    EXPECT_EQ(lives.LivesAmount(), 1);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(LevelEndTest, AWonLevelPaysForItsBlocksAndAnAdvertDoublesTheCoins) {
    const LogLines log;
    Start(1);
    const int64_t coins = Coins();
    const int blocks = Levels().GetLevelConfig(1).BlocksCount();
    End(true);
    EXPECT_EQ(Coins(), coins + 4);  // his already, whatever happens now
    EXPECT_TRUE(Tap("Double"));
    EXPECT_FALSE(Tap("Double"));
    EXPECT_EQ(Coins(), coins + 8);
    EXPECT_EQ(Supplies(), blocks) << "those of earlier levels are built";
    EXPECT_TRUE(Tap("Next"));
    RunFor(1);
    EXPECT_EQ(Levels().CurrentLevel(), 2);
    EXPECT_TRUE(CurrentBoard()->IsActive());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(LevelEndTest, LeavingCostsALifeOnlyOnceTheFirstBlockIsTaken) {
    for (const int left : {5, 4}) {
        Start(5);
        const auto board = CurrentBoard();
        bool hasBegun = left == 5;
        board->Model().ForEachCell([&](GridPoint cell) {
            if (!hasBegun && board->Model().HasBlock(cell)) hasBegun = board->TryCollectBlock(cell);
        });
        EXPECT_TRUE(Tap("Settings"));
        EXPECT_TRUE(Tap("Exit"));
        RunFor(2);
        EXPECT_FALSE(CurrentBoard()) << "he is home";
        EXPECT_EQ(Service<LivesManager>().LivesAmount(), left);
    }
}

}  // namespace
