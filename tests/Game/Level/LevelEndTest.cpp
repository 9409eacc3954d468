/*
 * Checks what the end of a level costs and pays, and which windows follow a win, a loss, an exit
 * or a killed game. Many tests start a level, decide it with End or with a tiny board of known
 * blocks, tap buttons by name and compare the balances afterwards. RestartGameInLevel and
 * PlayRounds go further: they save the profile, kill the game and launch it again, so their checks
 * depend on what was saved. Tap and End each let a second pass, which counts towards the loading
 * times of adverts.
 */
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
#include "Game/Stage/Pictures.h"

namespace {

class LevelEndTest : public GameFixture {
protected:
    // Hides the Start of the base class in order to switch off the display of adverts. Tests that
    // need an advert on the screen set the flag again or call GameFixture::Start directly.
    void Start(int level) {
        GameFixture::Start(level);
        Service<PracticeAdverts>().ShowsAdverts = false;
    }

    int64_t Coins() { return Service<ItemManager>().Amount(Service<GameItemConfig>().Hard); }
    // Applies the difference to the current amount, which is negative if coins have to go: from 50
    // to 0 it applies -50.
    void SetCoins(int64_t amount) {
        Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Hard, amount - Coins())}, "test"});
    }
    int64_t Supplies() { return Service<ItemManager>().Amount(Service<GameItemConfig>().Soft); }
    // Waits a second even if the tap failed, so the time also moves on when a button is missing.
    bool Tap(const std::string& name) {
        const bool isTapped = TapButton(name);
        RunFor(1);
        return isTapped;
    }
    // Reports the result straight to the board, whatever blocks are left on it. A level has to be
    // open.
    void End(bool isWon) {
        CurrentBoard()->OnGameFinished(CurrentBoard()->Index, isWon);
        RunFor(1);
    }
    /// Takes the first block of a level, calls `meanwhile`, saves and kills the game. Then starts the game again.
    void RestartGameInLevel(const std::function<void()>& meanwhile) {
        // The first reported step already kills the game, so reportStep has to come after
        // SaveProfile. Otherwise the profile would lack what the callback has changed. The endless
        // loop keeps the level running until the kill.
        PlayUntilKilled(1, 0, [&](const auto& reportStep) {
            Start(5);
            Finger().TapNextBlock();
            RunFor(1);
            meanwhile();
            SaveProfile();
            reportStep();
            while (true) RunFor(1);
        });
        // Launch does not enter a level as Start does, so the window about the interrupted level
        // can be seen.
        Launch().Forget();
        RunFor(5);
    }
    static std::string TextOf(const char* key) { return Service<LocalizationManager>().Localize(key); }

    /// Returns the sentence in the window after a loss, or an empty text if the window is not open.
    static std::string LossMessage() {
        for (const auto& root : Current<Scene>().Roots()) {
            if (const auto* window = root->GetInChildren<TryAgainWindow>())
                return window->Owner().Find("Sentence")->Get<Label>()->Text;
        }
        return "";
    }
};

TEST_F(LevelEndTest, ContinuingCostsMoreEachTimeAndAnAdvertHelpsOnce) {
    const LogLines log;
    Start(5);
    const int price = Service<OutOfSpaceConfig>().Cost(0);
    // Exactly the price is enough to pay, so no advert is offered. With one coin less it is.
    SetCoins(price);
    EXPECT_FALSE(Service<IAdvertManager>().IsReady("AdOutOfSpace"));
    SetCoins(price - 1);
    const auto board = CurrentBoard();
    End(false);
    EXPECT_TRUE(Tap("Watch"));
    EXPECT_TRUE(board->IsActive());
    SetCoins(1000);
    const int64_t coins = Coins();
    End(false);
    EXPECT_FALSE(Tap("Watch"));
    EXPECT_TRUE(Tap("Continue"));
    EXPECT_TRUE(board->IsActive());
    EXPECT_EQ(Coins(),
              coins - Service<OutOfSpaceConfig>().Cost(1));  // the first time was free, but raised the price

    End(false);
    EXPECT_TRUE(Tap("GiveUp"));
    auto& lives = Service<LivesManager>();
    EXPECT_EQ(lives.LivesAmount(), 4);
    // The loss took one of five lives and this takes the other four, so another try needs a new
    // life first.
    lives.RemoveLives(4, "test");
    EXPECT_TRUE(Tap("Again"));
    EXPECT_TRUE(Tap("Close"));  // the player does not buy lives, and is asked again
    EXPECT_EQ(CurrentBoard(), board);
    lives.AddLives(1, "test");
    EXPECT_TRUE(Tap("Again"));
    RunFor(1);
    EXPECT_NE(CurrentBoard(), board);
    EXPECT_TRUE(CurrentBoard()->IsActive());
    // Starting again costs nothing by itself: the one added life is still there.
    EXPECT_EQ(lives.LivesAmount(), 1);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// The gift lifts the player's coins above the limit below which the advert is offered.
TEST_F(LevelEndTest, AdvertToContinueIsStillOfferedAfterTheGiftOfTheBank) {
    Start(5);
    auto& adverts = Service<PracticeAdverts>();
    const int price = Service<OutOfSpaceConfig>().Cost(0);
    // One coin is missing, so the advert is offered and Continue leads to the bank, which is
    // closed again below.
    SetCoins(price - 1);
    const auto board = CurrentBoard();
    End(false);
    ASSERT_TRUE(Tap("Continue"));
    adverts.LoadTime = 10;
    // This uses up the ready advert, and the next one loads for 10 seconds. Only 2 seconds have
    // passed at the first tap on Watch: one from RunFor and one from the tap on Close.
    Service<IAdvertManager>().Watch("AdBankGift").Forget();
    SetCoins(price + 14);
    RunFor(1);
    ASSERT_TRUE(Tap("Close"));
    EXPECT_FALSE(Tap("Watch")) << "The next advert should still be loading";
    RunFor(10);
    // The failure uses up this advert too, so the last tap has to wait for another load of 10
    // seconds.
    adverts.Fails = true;
    EXPECT_TRUE(Tap("Watch"));
    adverts.Fails = false;
    RunFor(10);
    EXPECT_TRUE(Tap("Watch")) << "The next advert should be ready after the first one has failed";
    EXPECT_TRUE(board->IsActive());
}

TEST_F(LevelEndTest, PlayerWithoutLivesCanGetOneAfterTheLoss) {
    FakeAnalytics analytics;
    Current<RootContainer>().container->BindExternal<ZUV>(analytics);
    Start(5);
    auto& lives = Service<LivesManager>();
    // Leaves one of the five lives, which the loss then takes.
    lives.RemoveLives(4, "test");
    SetCoins(0);
    End(false);
    EXPECT_TRUE(Tap("GiveUp"));
    EXPECT_EQ(lives.LivesAmount(), 0);
    EXPECT_TRUE(Tap("Again"));
    EXPECT_TRUE(Tap("Refill"));
    RunFor(1);
    EXPECT_THAT(analytics.Of("bank_show"), ElementsAre("bank_show Default all coins_buy_lives"));
    EXPECT_TRUE(Tap("Close"));
    // Forgets the earlier events, because the last check demands exactly one click on an advert.
    analytics.events.clear();
    EXPECT_TRUE(Tap("Watch"));
    EXPECT_EQ(lives.LivesAmount(), 1);
    EXPECT_THAT(analytics.Of("advert_placement_click"), ElementsAre(testing::HasSubstr("AdOutOfSpace")));
}

/// The player has already chosen to try again, so no further tap is needed.
TEST_F(LevelEndTest, GettingALifeToTryAgainStartsTheLevel) {
    Start(5);
    auto& lives = Service<LivesManager>();
    const std::tuple<const char*, int, std::function<void()>> cases[] = {
        {"an advert", 1, [&] { EXPECT_TRUE(Tap("Watch")); }},
        {"coins", 5,
         [&] {
             SetCoins(100);
             EXPECT_TRUE(Tap("Refill"));
         }},
        {"lives from the bank", 2, [&] {
             SetCoins(0);
             EXPECT_TRUE(Tap("Refill"));
             // The lives arrive while the bank is open, and closing it has to start the level.
             lives.AddLives(2, "test");
             EXPECT_TRUE(Tap("Close"));
         }}};
    for (const auto& [name, amount, help] : cases) {
        SCOPED_TRACE(name);
        const auto board = CurrentBoard();
        // Leaves one life for the loss to take, so the player needs help in each case. The rounds
        // build on each other: they begin with 5, 1 and 5 lives, so this removes 4, 0 and 4.
        lives.RemoveLives(lives.LivesAmount() - 1, "test");
        End(false);
        ASSERT_TRUE(Tap("GiveUp"));
        ASSERT_TRUE(Tap("Again"));
        help();
        RunFor(4);
        ASSERT_TRUE(CurrentBoard());
        EXPECT_NE(CurrentBoard(), board);
        EXPECT_TRUE(CurrentBoard()->IsActive());
        // An empty message means that the window after the loss has closed.
        EXPECT_EQ(LossMessage(), "");
        EXPECT_EQ(lives.LivesAmount(), amount);
    }
}

TEST_F(LevelEndTest, AdvertCanStillLoadWhileTheWindowIsOpen) {
    Start(5);
    Service<PracticeAdverts>().LoadTime = 3;
    // This uses up the ready advert, and the next one needs 3 seconds. The first tap comes after
    // 1.1 seconds and fails, the second one after 4.1 seconds and works.
    Service<IAdvertManager>().Watch("AdRefillLives").Forget();
    RunFor(0.1);
    const auto board = CurrentBoard();
    End(false);
    EXPECT_FALSE(Tap("Watch"));
    RunFor(2);
    EXPECT_TRUE(Tap("Watch"));
    EXPECT_TRUE(board->IsActive());
}

TEST_F(LevelEndTest, FailedAdvertCostsNothingButLeavingOneCostsALife) {
    Start(5);
    auto& adverts = Service<PracticeAdverts>();
    auto& lives = Service<LivesManager>();
    adverts.Fails = true;
    // The advert has to be on the screen here, since its button to leave is tapped later.
    adverts.ShowsAdverts = true;
    End(false);
    for (int advert = 0; advert < 3; ++advert) {
        EXPECT_TRUE(Tap("Watch"));
        RunFor(5);  // the player reads the reason
    }
    // The loss is not settled as long as the player can still continue, so three failures have not
    // cost a life.
    EXPECT_EQ(lives.LivesAmount(), 5);
    adverts.Fails = false;
    EXPECT_TRUE(Tap("Watch"));
    EXPECT_TRUE(Tap("Leave"));
    EXPECT_EQ(lives.LivesAmount(), 4);
    EXPECT_TRUE(Tap("Again"));
}

TEST_F(LevelEndTest, WonLevelPaysAndAnAdvertDoublesTheCoins) {
    const LogLines log;
    Start(1);
    const int64_t coins = Coins();
    const int blocks = Levels().GetLevelConfig(1).BlocksCount();
    End(true);
    EXPECT_EQ(Coins(), coins + 4);  // granted already, whatever happens next
    EXPECT_TRUE(Tap("Double"));
    EXPECT_FALSE(Tap("Double"));
    // The advert turns the 4 coins into 8, but the supplies stay at one for each block.
    EXPECT_EQ(Coins(), coins + 8);
    EXPECT_EQ(Supplies(), blocks) << "The player should have one supply for each block of the level";
    EXPECT_TRUE(Tap("Next"));
    RunFor(1);
    EXPECT_EQ(Levels().CurrentLevel(), 2);
    EXPECT_TRUE(CurrentBoard()->IsActive());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// Simulates an event with only one reward left, and counts how often this reward is requested.
class RewardRequestCounter final : public Object, public ILevelFollower {
    DESCRIBED(RewardRequestCounter)
public:
    // Returns no packs, so a call changes nothing but the count. The method is const, which is why
    // the count is mutable.
    Packs GetRewardForLevel(int) const override {
        ++requests;
        return {};
    }
    mutable int requests = 0;
};
DESCRIBE(RewardRequestCounter) { is.A<ILevelFollower>(); }

/// The button for the advert appears at the position of "Continue".
TEST_F(LevelEndTest, TapOnANewlyShownAdvertButtonIsIgnored) {
    Launch().Forget();
    while (!Current<RootContainer>().container->TryResolve<IAdvertNetwork>()) RunFor(0.01);
    // The loading time has to be set before the first advert has loaded, so the test waits in
    // small steps until the network exists. The cast throws if a different network is bound.
    dynamic_cast<PracticeAdverts&>(Service<IAdvertNetwork>()).LoadTime = 12;
    RunFor(2);
    // The Start of the base class leaves the display of adverts on. Without it the last check
    // could pass even if the tap had started an advert.
    GameFixture::Start(20);
    Win();
    RunFor(2);
    ASSERT_FALSE(FindButton("Double"));
    // The position is kept because another button will lie there at the time of the tap. Tapping
    // by name would miss the point of this test.
    const Vector2 position = MiddleOf(*FindButton("Next"));
    while (!FindButton("Double")) RunFor(0.01);
    // So soon after the button has appeared, a tap is still meant for the one that was there
    // before.
    RunFor(0.4);
    Current<Input>().Tap(position);
    RunFor(1);
    EXPECT_FALSE(Service<WindowManager>().Find("PracticeAdvertModel"));
}

TEST_F(LevelEndTest, FailureOfAnAdvertIsShownBeforeGoingHome) {
    Start(5);
    Service<PracticeAdverts>().Fails = true;
    End(true);
    RunFor(2);
    ASSERT_TRUE(Tap("Double"));
    RunFor(1);
    // A temporary model is enough to learn on which layer alerts are shown.
    const SceneObject* canvas = Service<IUIManager>().GetCanvas(AlertModel("").Layer);
    ASSERT_TRUE(canvas && canvas->GetInChildren<Alert>());
    // Going home has to wait until the alert could be read, so the board is expected to be gone
    // only after these seconds.
    RunFor(4);
    EXPECT_FALSE(CurrentBoard());
}

TEST_F(LevelEndTest, EventRewardsAreRequestedOnceEvenIfCoinsAreDoubled) {
    auto& container = *Current<RootContainer>().container;
    // Bound before Start, so that the counter is there during the whole level.
    container.Bind<RewardRequestCounter>();
    Start(5);
    End(true);
    EXPECT_TRUE(Tap("Double"));
    EXPECT_TRUE(Tap("Next"));
    EXPECT_EQ(container.Resolve<RewardRequestCounter>().requests, 1);
}

TEST_F(LevelEndTest, LeavingCostsALifeOnlyAfterTheFirstBlock) {
    // The round that costs nothing comes first, so both rounds begin with five lives.
    for (const int left : {5, 4}) {
        Start(5);
        const auto board = CurrentBoard();
        bool hasBegun = left == 5;
        board->Model().ForEachCell([&](GridPoint cell) {
            // ForEachCell does not stop early, so the flag prevents further taps after the first
            // success. If a cell refuses, the result is false and the search goes on. In the round
            // with 5 lives the flag is true from the start, and no block is taken.
            if (!hasBegun && board->Model().HasBlock(cell)) hasBegun = board->TryCollectBlock(cell);
        });
        EXPECT_TRUE(Tap("Settings"));
        EXPECT_TRUE(Tap("Exit"));
        RunFor(2);
        EXPECT_FALSE(CurrentBoard()) << "The player should be home after leaving the level";
        EXPECT_EQ(Service<LivesManager>().LivesAmount(), left);
    }
}

/// If the player taps the coins right after the last block, the bank must not open at the same time as the window that
/// ends the level.
TEST_F(LevelEndTest, BankDoesNotOpenOnceTheLevelIsDecided) {
    Start(5);
    const auto isOpen = [] { return Service<WindowManager>().Find("BankWindowModel") != nullptr; };
    for (const bool isDecided : {false, true}) {
        Service<LevelStarter>().Play({5, LevelType::Normal, {Read({"000"}, {Tray({0})})}});
        RunFor(2);
        // The third equal block decides the level. Two blocks leave it open, so the bank may still
        // be used.
        for (int x = 0; x < (isDecided ? 3 : 2); ++x) CurrentBoard()->TryCollectBlock({x, 0});
        RunFor(0.1);
        // The result of the tap is ignored, since it only matters whether the bank opens.
        TapButton("Coins");
        RunFor(1);
        EXPECT_EQ(isOpen(), !isDecided);
    }
    RunFor(2);
    EXPECT_TRUE(FindButton("Next")) << "The window of the won level should be open";
}

/// The tutorial has taught that three blocks of a kind make a dish, so this case needs an explanation.
TEST_F(LevelEndTest, ExplainsALossWithThreeBlocksThatWereNotOrdered) {
    Start(5);
    for (const int taken : {2, 3}) {
        // The first tray orders 0, so three blocks of 1 are not served although the second tray
        // wants them. With only two of them the usual text is expected.
        Service<LevelStarter>().Play({5, LevelType::Normal, {Read({"111000"}, {Tray({0}), Tray({1})})}});
        RunFor(2);
        for (int x = 0; x < taken; ++x) CurrentBoard()->TryCollectBlock({x, 0});
        RunFor(1);
        End(false);
        const Label& sentence = *FindButton("GiveUp")->Parent()->Find("Sentence")->Get<Label>();
        EXPECT_EQ(sentence.Text, TextOf(taken == 3 ? "out-of-space.unordered" : "out-of-space.text"));
    }
}

/// The player decides by this picture whether to pay for putting the last three blocks on the shelf.
TEST_F(LevelEndTest, OutOfSpaceWindowShowsTheHandAsItIs) {
    Start(5);
    Service<LevelStarter>().Play({5, LevelType::Normal, {Read({"00123405678"}, {Tray({0}), Tray({9})})}});
    RunFor(2);
    // Takes ten of the eleven blocks. The three blocks of 0 are complete at x = 6 and leave the
    // hand, so 1 to 7 remain in it. They fill the hand, and the level is lost without a call of
    // End.
    for (int x = 0; x < 10; ++x) CurrentBoard()->TryCollectBlock({x, 0});
    RunFor(3);
    int colour = 1;
    for (const auto* image : FindButton("GiveUp")->Parent()->Find("Hand")->GetAllInChildren<Image>()) {
        const auto picture = Current<Assets>().Load<const Sprite>(PictureOf(static_cast<BlockType>(colour++)));
        EXPECT_EQ(image->sprite, picture);
    }
    // Counting starts at 1, so seven pictures lead to 8. A missing or an additional picture would
    // be noticed here.
    EXPECT_EQ(colour, 8);
}

TEST_F(LevelEndTest, InterruptedLevelCostsALifeAndCanBeRetried) {
    // Four lives go before the kill and the interrupted level costs the fifth, so the player comes
    // back with none.
    RestartGameInLevel([] { Service<LivesManager>().RemoveLives(4, "test"); });
    // The game was launched again without Start, so the flag has to be set here.
    Service<PracticeAdverts>().ShowsAdverts = false;
    EXPECT_EQ(Service<LivesManager>().LivesAmount(), 0);
    EXPECT_EQ(LossMessage(), TextOf("try-again.text"));
    ASSERT_TRUE(Tap("Again"));
    ASSERT_TRUE(Tap("Watch"));
    RunFor(1);
    ASSERT_TRUE(CurrentBoard());
    EXPECT_TRUE(CurrentBoard()->IsActive());
    ComeHome();
    EXPECT_EQ(LossMessage(), "") << "The lost life should be announced only once";
}

TEST_F(LevelEndTest, BuyingLivesAfterAnInterruptedLevelStartsItAgain) {
    RestartGameInLevel([this] {
        Service<LivesManager>().RemoveLives(4, "test");
        SetCoins(0);
    });
    for (const char* button : {"Again", "Refill"}) ASSERT_TRUE(Tap(button));
    // The lives come while the bank is open. Closing it has to start the level without another
    // tap.
    Service<LivesManager>().AddLives(2, "test");
    ASSERT_TRUE(Tap("Close"));
    RunFor(2);
    EXPECT_TRUE(CurrentBoard());
}

TEST_F(LevelEndTest, NextStartShowsNoLossIfAllLivesHaveRecharged) {
    // Nine hours are far more than one lost life needs: the next test gets it back within 1800
    // seconds.
    RestartGameInLevel([] { MoveClock(9 * 3600); });
    EXPECT_EQ(Service<LivesManager>().LivesAmount(), 5);
    EXPECT_EQ(LossMessage(), "");
}

TEST_F(LevelEndTest, LossMessageChangesWhenAllLivesHaveRecharged) {
    Start(5);
    End(false);
    ASSERT_TRUE(Tap("GiveUp"));
    EXPECT_EQ(LossMessage(), TextOf("try-again.text"));
    // Only one life is missing after the loss, and half an hour is enough to restore it.
    MoveClock(1800);
    RunFor(0.1);
    EXPECT_EQ(LossMessage(), TextOf("lives.full")) << "The text should change once all lives are back";
}

TEST_F(LevelEndTest, LossWithUnlimitedLivesCostsNoneEvenIfTheyExpire) {
    Start(5);
    Service<LivesManager>().AddUnlimitedLives(10, "test");
    End(false);
    ASSERT_TRUE(Tap("GiveUp"));
    EXPECT_EQ(LossMessage(), TextOf("try-again.unlimited"));
    // Lets the ten seconds of unlimited lives run out while the window is open. The loss came
    // earlier, so it must not be charged afterwards.
    MoveClock(10);
    RunFor(0.1);
    EXPECT_EQ(LossMessage(), TextOf("lives.full"));
    EXPECT_EQ(Service<LivesManager>().LivesAmount(), 5);
}

TEST_F(LevelEndTest, LeavingWhileTheLastGuestCheersCountsAsAWin) {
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
    // The level is won, but the board has not come to rest yet. The exit has to happen in this
    // gap.
    EXPECT_FALSE(board->IsStabilized());
    EXPECT_TRUE(TapButton("Exit"));
    RunFor(4);
    EXPECT_FALSE(CurrentBoard()) << "The player should be home after leaving the level";
    EXPECT_EQ(Levels().CurrentLevel(), 6);
    EXPECT_EQ(Coins(), coins + 4);
    EXPECT_EQ(Service<LivesManager>().LivesAmount(), 5);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(LevelEndTest, PlayerReturnsHomeIfALevelCantBeStarted) {
    const LogLines log;
    FakeNative& native = Install<Native, FakeNative>();
    native.answer = 1;
    Start(5);
    ComeHome();
    // A level without boards can't be started. The player is asked one question and is then back
    // home, where the button starts a proper level.
    Service<LevelStarter>().Play({5, LevelType::Normal, {}});
    RunFor(4);
    EXPECT_EQ(native.questions.size(), 1u);
    EXPECT_TRUE(Tap("Play"));
    RunFor(1);
    EXPECT_TRUE(CurrentBoard());
}

/// Ends the game at different moments after the last tap, by killing it or through the settings. The level must then be
/// won with all its rewards, or have cost one life.
class InterruptedLevelTest : public LevelEndTest {
protected:
    InterruptedLevelTest() { DisableEvents(); }

    /// Takes all blocks of a one-row level, taps some buttons and kills the game. Repeats this for each list of buttons
    /// and for several moments, always with the profile of the previous round. Returns the number of rounds.
    int PlayRounds(const std::string& row, const std::vector<std::vector<const char*>>& buttonLists) {
        int rounds = 0;
        for (const auto& buttons : buttonLists) {
            for (const int frames : {1, 4, 40, 100, 160, 240}) {
                PlayUntilKilled(frames, 500 * rounds, [&](const auto& reportStep) {
                    Launch().Forget();
                    RunFor(2);
                    // Only the first round sets up the profile. The later ones go on with what the
                    // kill has left.
                    if (rounds == 0) Prepare();
                    // Takes the number of the current level, so after a saved win the next round
                    // plays one level further.
                    const LevelConfig level{Levels().CurrentLevel(), LevelType::Normal, {Read({row}, {Tray({0})})}};
                    Service<LevelStarter>().Play(level);
                    RunFor(2);
                    CurrentBoard()->TryCollectBlock({0, 0});
                    SaveProfile();  // the level has begun
                    // No explicit save follows these blocks, so the result of the round depends on
                    // what the game saves by itself.
                    for (int x = 1; x < std::ssize(row); ++x) CurrentBoard()->TryCollectBlock({x, 0});
                    for (int frame = 1;; ++frame) {
                        RunFor(1.0 / 60);
                        reportStep();
                        // A button is tapped every 30 frames, which is half a second: frame 30
                        // gives press 1 and the first button, frame 60 the second one. After the
                        // last button the level just runs on. A list of seven ends at frame 210,
                        // so only the kill after 240 frames comes later.
                        const auto press = static_cast<size_t>(frame / 30);
                        if (frame % 30 == 0 && press <= buttons.size()) TapButton(buttons[press - 1]);
                    }
                });
                ++rounds;
            }
        }
        // The last round also needs a launch after its kill, because an interrupted level is
        // charged at the next start.
        Launch().Forget();
        RunFor(2);
        return rounds;
    }

    // Won and LivesLost count from the values set here, so they mean nothing before the first
    // round. The 5 + 40 = 45 lives are enough for the 18 rounds of the longest test.
    static void Prepare() {
        Levels().SetCurrentLevel(FirstLevel);
        Service<ItemManager>().Apply({{ConsumablePack(Service<GameItemConfig>().Lives, ManyLives)}, "test"});
        SaveProfile();
    }
    static constexpr int FirstLevel = 5, ManyLives = 40;
    static int Won() { return Levels().CurrentLevel() - FirstLevel; }
    static int LivesLost() { return 5 + ManyLives - Service<LivesManager>().LivesAmount(); }
};

TEST_F(InterruptedLevelTest, WonLevelStaysWon) {
    // Two lists and six moments make 12 rounds, so at least 7 of them have to be won.
    const int rounds = PlayRounds("000", {{}, {"Settings", "Exit"}});
    EXPECT_GT(Won(), rounds / 2) << "Most wins should be saved: only a kill right at the win may prevent it";
    // Each round has to end in exactly one of two ways: with a win, which pays 4 coins, or with
    // the loss of one life.
    EXPECT_EQ(LivesLost(), rounds - Won());
    EXPECT_EQ(Coins(), 50 + 4 * Won());
}

TEST_F(InterruptedLevelTest, LifeForAnAdvertIsSavedAtOnce) {
    PlayUntilKilled(12, 0, [&](const auto& reportStep) {  // after a fifth of a second
        Start(5);
        auto& lives = Service<LivesManager>();
        lives.RemoveLives(4, "test");
        End(false);
        for (const char* button : {"GiveUp", "Again"}) Tap(button);
        SaveProfile();
        TapButton("Watch");
        while (!lives.HasLives()) RunFor(1.0 / 60);
        // Steps are reported only after the life has arrived, so the 12 frames count from there.
        // The profile saved above has no lives, so a life that was not saved at once would be
        // missing after the launch.
        while (true) {
            RunFor(1.0 / 60);
            reportStep();
        }
    });
    Launch().Forget();
    RunFor(2);
    EXPECT_EQ(Service<LivesManager>().LivesAmount(), 1);
}

TEST_F(InterruptedLevelTest, LostLevelCostsOneLife) {
    // Seven different blocks fill the hand and the tray orders none of them, so the level is lost.
    // Three lists and six moments make 18 rounds.
    const int rounds =
        PlayRounds("1234567", {{}, {"Settings", "Exit"}, {"", "", "", "GiveUp", "GiveUp", "GiveUp", "Close"}});
    EXPECT_EQ(Won(), 0);
    EXPECT_EQ(LivesLost(), rounds);
}

}  // namespace
