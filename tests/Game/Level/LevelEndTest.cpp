#include "Core/Screens/Windows/Alert.h"
#include "Core/Texts/LocalizationManager.h"
#include "Fakes.h"
#include "Game/Adverts/PracticeAdverts.h"
#include "Game/Board/Boards.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Items/GameItems.h"
#include "Game/Level/LevelWindows.h"
#include "Game/Level/OutOfSpaceConfig.h"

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
    /// After his first block and whatever has come to pass by then, and starts it again.
    void CloseTheGameInALevel(const std::function<void()>& meanwhile) {
        PlayUntilKilled(1, 0, [&](const auto& goOn) {
            Start(5);
            Finger().TapNextBlock();
            RunFor(1);
            meanwhile();
            SaveProfile();
            goOn();
            while (true) RunFor(1);
        });
        Launch().Forget();
        RunFor(5);
    }
    static std::string TextOf(const char* key) { return Service<LocalizationManager>().Localize(key); }

    /// As the window after a loss says.
    static std::string WhatIsGone() {
        for (const auto& root : Current<Scene>().Roots()) {
            if (const auto* window = root->GetInChildren<TryAgainWindow>())
                return window->Owner().Find("Sentence")->Get<Label>()->Text;
        }
        return "";
    }
};

TEST_F(LevelEndTest, GoingOnCostsMoreEachTimeAndAnAdvertHelpsOnceWhoCannotPay) {
    const LogLines log;
    Start(5);
    const int price = Service<OutOfSpaceConfig>().Cost(0);
    const auto own = [this](int64_t coins) {
        Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Hard, coins - Coins())}, "test"});
    };
    own(price);
    EXPECT_FALSE(Service<IAdvertManager>().IsReady("AdOutOfSpace"));
    own(price - 1);
    const auto board = CurrentBoard();
    End(false);
    EXPECT_TRUE(Tap("Watch"));
    EXPECT_TRUE(board->IsActive());
    own(1000);
    const int64_t coins = Coins();
    End(false);
    EXPECT_FALSE(Tap("Watch"));
    EXPECT_TRUE(Tap("Continue"));
    EXPECT_TRUE(board->IsActive());
    EXPECT_EQ(Coins(),
              coins - Service<OutOfSpaceConfig>().Cost(1));  // the first one was free, but made this one dearer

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

TEST_F(LevelEndTest, WhoHasNoLifeLeftIsHelpedWhereHeLost) {
    FakeAnalytics analytics;
    Current<RootContainer>().container->BindExternal<ZUV>(analytics);
    Start(5);
    auto& lives = Service<LivesManager>();
    lives.RemoveLives(4, "test");
    Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Hard, -Coins())}, "test"});
    End(false);
    EXPECT_TRUE(Tap("GiveUp"));
    EXPECT_EQ(lives.LivesAmount(), 0);
    EXPECT_TRUE(Tap("Again"));
    EXPECT_TRUE(Tap("Refill"));
    RunFor(1);
    EXPECT_THAT(analytics.Of("bank_show"), ElementsAre("bank_show Default all coins_buy_lives"));
    EXPECT_TRUE(Tap("Close"));
    analytics.events.clear();
    EXPECT_TRUE(Tap("Watch"));
    EXPECT_EQ(lives.LivesAmount(), 1);
    EXPECT_THAT(analytics.Of("advert_placement_click"), ElementsAre(testing::HasSubstr("AdOutOfSpace")));
}

/// He has said already what he wants it for.
TEST_F(LevelEndTest, WhoGetsALifeToTryAgainPlaysAtOnce) {
    Start(5);
    auto& lives = Service<LivesManager>();
    const auto own = [this](int64_t coins) {
        Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Hard, coins - Coins())}, "test"});
    };
    const std::tuple<const char*, int, std::function<void()>> ways[] = {
        {"a film", 1, [&] { EXPECT_TRUE(Tap("Watch")); }},
        {"coins", 5,
         [&] {
             own(100);
             EXPECT_TRUE(Tap("Refill"));
         }},
        {"a bag with lives from the bank", 2, [&] {
             own(0);
             EXPECT_TRUE(Tap("Refill"));
             lives.AddLives(2, "test");
             EXPECT_TRUE(Tap("Close"));
         }}};
    for (const auto& [name, amount, help] : ways) {
        SCOPED_TRACE(name);
        const auto board = CurrentBoard();
        lives.RemoveLives(lives.LivesAmount() - 1, "test");
        End(false);
        ASSERT_TRUE(Tap("GiveUp"));
        ASSERT_TRUE(Tap("Again"));
        help();
        RunFor(4);
        ASSERT_TRUE(CurrentBoard());
        EXPECT_NE(CurrentBoard(), board);
        EXPECT_TRUE(CurrentBoard()->IsActive());
        EXPECT_EQ(WhatIsGone(), "");
        EXPECT_EQ(lives.LivesAmount(), amount);
    }
}

TEST_F(LevelEndTest, AnAdvertThatLoadsWhileTheWindowIsOpenHelpsToo) {
    Start(5);
    Service<PracticeAdverts>().LoadTime = 3;
    Service<IAdvertManager>().Watch("AdRefillLives").Forget();
    RunFor(0.1);
    const auto board = CurrentBoard();
    End(false);
    EXPECT_FALSE(Tap("Watch"));
    RunFor(2);
    EXPECT_TRUE(Tap("Watch"));
    EXPECT_TRUE(board->IsActive());
}

TEST_F(LevelEndTest, AFilmThatFailsCostsNothingAndOneThatHeLeavesALife) {
    Start(5);
    auto& adverts = Service<PracticeAdverts>();
    auto& lives = Service<LivesManager>();
    adverts.Fails = true;
    adverts.PlaysFilm = true;
    End(false);
    for (int film = 0; film < 3; ++film) {
        EXPECT_TRUE(Tap("Watch"));
        RunFor(5);  // he reads why
    }
    EXPECT_EQ(lives.LivesAmount(), 5);
    adverts.Fails = false;
    EXPECT_TRUE(Tap("Watch"));
    EXPECT_TRUE(Tap("Leave"));
    EXPECT_EQ(lives.LivesAmount(), 4);
    EXPECT_TRUE(Tap("Again"));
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

/// Gives something once, like a road with one stop left.
class LastPrize final : public Object, public ILevelFollower {
    DESCRIBED(LastPrize)
public:
    Packs GetRewardForLevel(int) const override {
        ++asked;
        return {};
    }
    mutable int asked = 0;
};
DESCRIBE(LastPrize) { is.A<ILevelFollower>(); }

/// It takes the place of "Continue".
TEST_F(LevelEndTest, WhoTapsWhenAnAdvertHasJustLoadedStartsNoFilm) {
    Launch().Forget();
    while (!Current<RootContainer>().container->TryResolve<IAdvertNetwork>()) RunFor(0.01);
    dynamic_cast<PracticeAdverts&>(Service<IAdvertNetwork>()).LoadTime = 12;
    RunFor(2);
    GameFixture::Start(20);
    Win();
    RunFor(2);
    ASSERT_FALSE(FindButton("Double"));
    const Vector2 place = MiddleOf(*FindButton("Next"));
    while (!FindButton("Double")) RunFor(0.01);
    RunFor(0.4);
    Current<Input>().Tap(place);
    RunFor(1);
    EXPECT_FALSE(Service<WindowManager>().Find("PracticeFilmModel"));
}

TEST_F(LevelEndTest, WhoseFilmFailsReadsSoBeforeHeIsHome) {
    Start(5);
    Service<PracticeAdverts>().Fails = true;
    End(true);
    RunFor(2);
    ASSERT_TRUE(Tap("Double"));
    RunFor(1);
    const SceneObject* canvas = Service<IUIManager>().GetCanvas(AlertModel("").Layer);
    ASSERT_TRUE(canvas && canvas->GetInChildren<Alert>());
    RunFor(4);
    EXPECT_FALSE(CurrentBoard());
}

TEST_F(LevelEndTest, EventsAreAskedForTheirPrizeOnceAlsoWhenTheCoinsAreDoubled) {
    auto& container = *Current<RootContainer>().container;
    container.Bind<LastPrize>();
    Start(5);
    End(true);
    EXPECT_TRUE(Tap("Double"));
    EXPECT_TRUE(Tap("Next"));
    EXPECT_EQ(container.Resolve<LastPrize>().asked, 1);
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

/// A tap on his coins a moment after the last one on a block isn't meant for the market and the end of the level at
/// once.
TEST_F(LevelEndTest, NoMarketOpensOnceTheLevelIsDecided) {
    Start(5);
    const auto isOpen = [] { return Service<WindowManager>().Find("BankWindowModel") != nullptr; };
    for (const bool isDecided : {false, true}) {
        Service<LevelStarter>().Play({5, LevelType::Normal, {Read({"000"}, {Tray({0})})}});
        RunFor(2);
        for (int x = 0; x < (isDecided ? 3 : 2); ++x) CurrentBoard()->TryCollectBlock({x, 0});
        RunFor(0.1);
        TapButton("Coins");
        RunFor(1);
        EXPECT_EQ(isOpen(), !isDecided);
    }
    RunFor(2);
    EXPECT_TRUE(FindButton("Next")) << "he sees that he has won";
}

/// He had learnt that three of a kind make a dish.
TEST_F(LevelEndTest, WhoHoldsThreeOfAKindThatNobodyOrderedIsToldSo) {
    Start(5);
    for (const int taken : {2, 3}) {
        Service<LevelStarter>().Play({5, LevelType::Normal, {Read({"111000"}, {Tray({0}), Tray({1})})}});
        RunFor(2);
        for (int x = 0; x < taken; ++x) CurrentBoard()->TryCollectBlock({x, 0});
        RunFor(1);
        End(false);
        const Label& sentence = *FindButton("GiveUp")->Parent()->Find("Sentence")->Get<Label>();
        EXPECT_EQ(sentence.Text, TextOf(taken == 3 ? "out-of-space.unordered" : "out-of-space.text"));
    }
}

TEST_F(LevelEndTest, WhoClosedTheGameInALevelHearsWhatThatHasCostAndGoesBackThere) {
    CloseTheGameInALevel([] { Service<LivesManager>().RemoveLives(4, "test"); });
    Service<PracticeAdverts>().PlaysFilm = false;
    EXPECT_EQ(Service<LivesManager>().LivesAmount(), 0);
    EXPECT_EQ(WhatIsGone(), TextOf("try-again.text"));
    ASSERT_TRUE(Tap("Again"));
    ASSERT_TRUE(Tap("Watch"));
    RunFor(1);
    ASSERT_TRUE(CurrentBoard());
    EXPECT_TRUE(CurrentBoard()->IsActive());
    ComeHome();
    EXPECT_EQ(WhatIsGone(), "") << "he has heard it";
}

TEST_F(LevelEndTest, WhoClosedTheGameInALevelAndGetsALifeFromTheBankPlaysAtOnce) {
    CloseTheGameInALevel([this] {
        Service<LivesManager>().RemoveLives(4, "test");
        Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Hard, -Coins())}, "test"});
    });
    for (const char* button : {"Again", "Refill"}) ASSERT_TRUE(Tap(button));
    Service<LivesManager>().AddLives(2, "test");
    ASSERT_TRUE(Tap("Close"));
    RunFor(2);
    EXPECT_TRUE(CurrentBoard());
}

TEST_F(LevelEndTest, WhoClosedTheGameInALevelAndHasAllHisLivesAgainHearsOfNoLoss) {
    CloseTheGameInALevel([] { After(9 * 3600); });
    EXPECT_EQ(Service<LivesManager>().LivesAmount(), 5);
    EXPECT_EQ(WhatIsGone(), "");
}

TEST_F(LevelEndTest, ALostLifeIsGoneUntilHeHasThemAllAgain) {
    Start(5);
    End(false);
    ASSERT_TRUE(Tap("GiveUp"));
    EXPECT_EQ(WhatIsGone(), TextOf("try-again.text"));
    After(1800);
    RunFor(0.1);
    EXPECT_EQ(WhatIsGone(), TextOf("lives.full")) << "it has come back while he reads";
}

TEST_F(LevelEndTest, WhoseEndlessLivesRunOutAfterALossHasLostNone) {
    Start(5);
    Service<LivesManager>().AddUnlimitedLives(10, "test");
    End(false);
    ASSERT_TRUE(Tap("GiveUp"));
    EXPECT_EQ(WhatIsGone(), TextOf("try-again.unlimited"));
    After(10);
    RunFor(0.1);
    EXPECT_EQ(WhatIsGone(), TextOf("lives.full"));
    EXPECT_EQ(Service<LivesManager>().LivesAmount(), 5);
}

TEST_F(LevelEndTest, WhoLeavesWhileTheLastGuestCheersHasWon) {
    const LogLines log;
    Start(5);
    const int64_t coins = Coins();
    Service<LevelStarter>().Play({5, LevelType::Normal, {Read({"000"}, {Tray({0})})}});
    RunFor(2);
    const auto board = CurrentBoard();
    for (int x = 0; x < 3; ++x) board->TryCollectBlock({x, 0});
    RunFor(0.1);
    EXPECT_TRUE(TapButton("Settings"));
    RunFor(0.5);
    EXPECT_FALSE(board->IsStabilized());
    EXPECT_TRUE(TapButton("Exit"));
    RunFor(4);
    EXPECT_FALSE(CurrentBoard()) << "he is home";
    EXPECT_EQ(Levels().CurrentLevel(), 6);
    EXPECT_EQ(Coins(), coins + 4);
    EXPECT_EQ(Service<LivesManager>().LivesAmount(), 5);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(LevelEndTest, WhoLeavesALevelThatCannotBeEnteredIsHomeAgain) {
    const LogLines log;
    FakeNative& native = Install<Native, FakeNative>();
    native.answer = 1;
    Start(5);
    ComeHome();
    Service<LevelStarter>().Play({5, LevelType::Normal, {}});
    RunFor(4);
    EXPECT_EQ(native.questions.size(), 1u);
    EXPECT_TRUE(Tap("Play"));
    RunFor(1);
    EXPECT_TRUE(CurrentBoard());
}

/// Whenever the game ends after the last tap, suddenly or through the settings, a level is won with all that belongs to
/// it, or it has cost one life.
class SuddenEndTest : public LevelEndTest {
protected:
    SuddenEndTest() { SkipEvents(); }

    /// Takes all blocks of a row, presses these buttons, and dies. Each round goes on with what the one before has
    /// left.
    int PlayRounds(const std::string& row, const std::vector<std::vector<const char*>>& ways) {
        int rounds = 0;
        for (const auto& buttons : ways) {
            for (const int frames : {1, 4, 40, 100, 160, 240}) {
                PlayUntilKilled(frames, 500 * rounds, [&](const auto& goOn) {
                    Launch().Forget();
                    RunFor(2);
                    if (rounds == 0) Prepare();
                    const LevelConfig level{Levels().CurrentLevel(), LevelType::Normal, {Read({row}, {Tray({0})})}};
                    Service<LevelStarter>().Play(level);
                    RunFor(2);
                    CurrentBoard()->TryCollectBlock({0, 0});
                    SaveProfile();  // the level has begun
                    for (int x = 1; x < std::ssize(row); ++x) CurrentBoard()->TryCollectBlock({x, 0});
                    for (int frame = 1;; ++frame) {
                        RunFor(1.0 / 60);
                        usleep(1000);  // the disk, too, needs its time
                        goOn();
                        const auto press = static_cast<size_t>(frame / 30);
                        if (frame % 30 == 0 && press <= buttons.size()) TapButton(buttons[press - 1]);
                    }
                });
                ++rounds;
            }
        }
        Launch().Forget();
        RunFor(2);
        return rounds;
    }

    static void Prepare() {
        Levels().SetCurrentLevel(FirstLevel);
        Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Lives, ManyLives)}, "test"});
        SaveProfile();
    }
    static constexpr int FirstLevel = 5, ManyLives = 40;
    static int Won() { return Levels().CurrentLevel() - FirstLevel; }
    static int LivesLost() { return 5 + ManyLives - Service<LivesManager>().LivesAmount(); }
};

TEST_F(SuddenEndTest, AWonLevelStaysWon) {
    const int rounds = PlayRounds("000", {{}, {"Settings", "Exit"}});
    EXPECT_GT(Won(), rounds / 2) << "only a sudden end in the very moment comes before the disk";
    EXPECT_EQ(LivesLost(), rounds - Won());
    EXPECT_EQ(Coins(), 50 + 4 * Won());
}

TEST_F(SuddenEndTest, ALifeForAFilmIsHisAtOnce) {
    PlayUntilKilled(1, 50000, [&](const auto& goOn) {
        Start(5);
        auto& lives = Service<LivesManager>();
        lives.RemoveLives(4, "test");
        End(false);
        for (const char* button : {"GiveUp", "Again"}) Tap(button);
        SaveProfile();
        TapButton("Watch");
        while (!lives.HasLives()) RunFor(1.0 / 60);
        RunFor(1.0 / 60);
        goOn();
        while (true) usleep(1000);
    });
    Launch().Forget();
    RunFor(2);
    EXPECT_EQ(Service<LivesManager>().LivesAmount(), 1);
}

TEST_F(SuddenEndTest, ALostLevelCostsOneLife) {
    const int rounds =
        PlayRounds("1234567", {{}, {"Settings", "Exit"}, {"", "", "", "GiveUp", "GiveUp", "GiveUp", "Close"}});
    EXPECT_EQ(Won(), 0);
    EXPECT_EQ(LivesLost(), rounds);
}

}  // namespace
