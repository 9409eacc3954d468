/*
 * Checks how lives are lost, recharged and bought, and how a reward survives the end of the game.
 * One fixture builds only the container of services and moves time by hand, while the other drives
 * the whole game by taps on its windows. A restart disposes the container and builds a new one
 * over the same profile, so what a test expects afterwards has to come from that profile.
 * References taken from the container before a restart must be resolved again.
 */
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Flow/ActionQueue/ActionQueue.h"
#include "Core/Player/Rewards/RewardManager.h"
#include "Core/Screens/Rewards/RewardScreen.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Loop/Clock.h"
#include "Game/Adverts/PracticeAdverts.h"
#include "Game/GameFixture.h"
#include "Game/Lives/LivesManager.h"
#include "Support.h"

using namespace Game;

namespace {

/// Creates the game's services without screens. `Start` simulates another start of the game with the same profile.
class LivesTest : public testing::Test {
protected:
    LivesTest() { Start(); }

    // Only the first call fills the profile with 5 lives and 100 coins. A later call reuses it as
    // it is, since adding them again would hide what the restart has changed.
    void Start() {
        const LogLines log;
        if (container) container->Dispose();
        container = Container::Create();
        InstallProject(*container);
        container->Build();
        if (!profile) {
            profile = std::make_shared<UserProfile>();
            container->Resolve<ProfileManager>().Initialize(profile);
            Add(Lives(), 5);
            Add(container->Resolve<GameItemConfig>().Hard, 100);
        } else {
            container->Resolve<ProfileManager>().Initialize(profile);
        }
        container->Resolve<EventDispatcher>().Dispatch(SignalEvent(ProfileEventSignal::LOADED));
        // The manager belongs to the new container, so the pointer has to be renewed on each
        // start.
        manager = &container->Resolve<LivesManager>();
        manager->Setup().Forget();
        container->Tick();
    }
    // The clock counts milliseconds. Negative seconds set it back, and the tick lets the services
    // notice the new time.
    void AdvanceClock(int64_t seconds) {
        static_cast<ManualClock&>(Current<Clock>()).now += seconds * 1000;
        container->Tick();
    }
    void Add(const ItemReference& item, int amount) {
        container->Resolve<ItemManager>().Apply({{ConsumablePack(item, amount)}, "test"});
    }
    ItemReference Lives() const { return container->Resolve<GameItemConfig>().Lives; }
    int64_t Coins() const {
        return container->Resolve<ItemManager>().Amount(container->Resolve<GameItemConfig>().Hard);
    }

    std::shared_ptr<Container> container;
    std::shared_ptr<UserProfile> profile;
    LivesManager* manager = nullptr;
};

TEST_F(LivesTest, LivesRechargeOverTime) {
    manager->RemoveLives(1, "level_loss");
    EXPECT_EQ(manager->RemainingRechargeTime(), 1800);
    AdvanceClock(600);
    manager->RemoveLives(3, "test");
    EXPECT_EQ(manager->RemainingRechargeTime(), 1200);  // the life that is recharging keeps its progress
    // One life is left here. The first 1200 seconds complete the second life, two times 1800 add
    // two more, and the last 100 leave 1800 - 100 = 1700 for the next.
    AdvanceClock(1200 + 2 * 1800 + 100);
    EXPECT_EQ(manager->LivesAmount(), 4);
    EXPECT_EQ(manager->RemainingRechargeTime(), 1700);
    // Adding the 5000 seconds to the wait would give 6700, but the wait may not exceed the 1800 of
    // one life.
    AdvanceClock(-5000);
    EXPECT_EQ(manager->RemainingRechargeTime(), 1800);  // a clock that is set back costs at most one life's progress
    // This is time enough for 55 lives, so the result also shows that recharging stops at 5.
    AdvanceClock(100000);
    EXPECT_EQ(manager->LivesAmount(), 5);
}

TEST_F(LivesTest, ClosingTheGameInALevelCostsALife) {
    manager->StartLevel();
    AdvanceClock(900);
    Start();
    EXPECT_EQ(manager->LivesAmount(), 4);
    EXPECT_EQ(manager->RemainingRechargeTime(), 900);  // since the start of the level
    // The unfinished level has been paid for by now, so another restart must not take a second
    // life.
    Start();
    EXPECT_EQ(manager->LivesAmount(), 4);

    manager->RemoveLives(1, "test");  // 3 of 5, and 900 seconds of the next one have passed
    manager->StartLevel();
    // The recharge isn't restarted by the lost life: 900 + 600 seconds have passed, which leaves
    // 300.
    AdvanceClock(600);
    Start();
    EXPECT_EQ(manager->LivesAmount(), 2);
    EXPECT_EQ(manager->RemainingRechargeTime(), 300);
}

TEST_F(LivesTest, LivesAreBoughtOnlyWhenSomeAreMissing) {
    EXPECT_FALSE(manager->TryBuyLives());
    Add(Lives(), 2);
    EXPECT_FALSE(manager->TryBuyLives());
    manager->AddUnlimitedLives(60, "test");
    EXPECT_EQ(manager->LivesAmount(), 7);  // lives above the maximum are kept
    manager->RemoveLives(1, "test");
    EXPECT_EQ(manager->LivesAmount(), 7);
    AdvanceClock(61);
    // The 60 seconds are over before anyone listens, yet the change is announced only during the
    // run that follows, and just once.
    int ended = 0;
    const Handle listener = manager->OnUnlimitedLivesChanged.Listen([&] { ++ended; });
    RunFor(0.1);
    EXPECT_EQ(ended, 1);
    // This leaves 7 - 5 = 2 lives. The purchase fills them up to 5 and takes 60 of the 100 coins.
    manager->RemoveLives(5, "test");
    EXPECT_TRUE(manager->TryBuyLives());
    EXPECT_EQ(manager->LivesAmount(), 5);
    EXPECT_EQ(Coins(), 40);
}

class LivesWindowTest : public GameFixture {};

TEST_F(LivesWindowTest, WatchedAdvertGrantsALifeEvenAboveTheMaximum) {
    DisableEvents();
    Start(20);
    ComeHome();
    CloseAll();
    auto& lives = Service<LivesManager>();
    lives.RemoveLives(1, "test");
    ASSERT_TRUE(TapButton("Lives"));
    RunFor(1);
    ASSERT_TRUE(TapButton("Watch"));
    RunFor(3);
    // The missing life returns before the advert ends, so its reward must be added to full lives:
    // 5 + 1.
    MoveClock(1800);
    RunFor(0.1);
    EXPECT_EQ(lives.LivesAmount(), 5) << "The missing life should have recharged while the advert still plays";
    RunFor(30);
    EXPECT_EQ(lives.LivesAmount(), 6);
}

/// The window grows, and the button for the advert appears where the one for coins was.
TEST_F(LivesWindowTest, TapOnANewlyShownAdvertButtonIsIgnored) {
    Launch().Forget();
    while (!Current<RootContainer>().container->TryResolve<IAdvertNetwork>()) RunFor(0.01);
    // With such a slow advert the window opens without its Watch button, which then appears while
    // the window is in use.
    dynamic_cast<PracticeAdverts&>(Service<IAdvertNetwork>()).LoadTime = 25;
    RunFor(2);
    Start(20);
    ComeHome();
    CloseAll();
    Service<LivesManager>().RemoveLives(1, "test");
    ASSERT_TRUE(TapButton("Lives"));
    RunFor(2);
    ASSERT_FALSE(FindButton("Watch"));
    // The place is remembered before the layout changes, because Refill moves when the other
    // button appears.
    const Vector2 position = MiddleOf(*FindButton("Refill")) + Vector2{0, -50};
    while (!FindButton("Watch")) RunFor(0.01);
    RunFor(0.4);
    Current<Input>().Tap(position);
    RunFor(1);
    EXPECT_FALSE(Service<WindowManager>().Find("PracticeAdvertModel"));
}

TEST_F(LivesTest, RewardIsGrantedOnceEvenIfTheGameEndsMeanwhile) {
    auto& rewards = container->Resolve<RewardManager>();
    const ItemReference coin = container->Resolve<GameItemConfig>().Hard, stranger("somebody else's");
    // Stands for the reward screen of the first run, which stays open until the test ends this
    // task.
    TaskSource<> closed;
    const Reward given({ConsumablePack(coin, 7), ConsumablePack(stranger, 1)});
    const Reward hidden = Reward().Add({.Pack = ConsumablePack(coin, 2), .Hidden = true});
    const RewardModel model{.Payload = "win", .Rewards = {given, hidden}, .Source = "test"};
    rewards.Apply(model, [=](RewardModel) { return closed.GetTask(); }).Forget();
    EXPECT_EQ(Coins(), 100);

    Start();  // the game ended while the reward was shown
    int64_t shownCoins = 0;
    container->Resolve<RewardManager>().Restore = [&](const RewardModel& restored) {
        shownCoins = RewardScreenModel(restored.Rewards).Pages.at(0).at(0).Pack.Value;
        return Done();
    };
    auto& queue = container->Resolve<IActionQueueExecutor>();
    auto& dispatcher = container->Resolve<EventDispatcher>();
    // The second pass repeats the same change of state and must grant nothing more: 100 + 7 + 2
    // stays 109.
    for (int state = 0; state < 2; ++state) {
        queue.Terminate();
        queue.Prepare();
        dispatcher.Dispatch(GameStateEvent(GameStateEvent::CHANGED, nullptr, &InitState::Class()));
        queue.Execute();
        RunFor(0.1);
        container->LateTick();
        RunFor(0.1);
        EXPECT_EQ(Coins(), 109) << state;
        EXPECT_EQ(shownCoins, 9) << "The restored reward should also show coins that were hidden at first";
    }
    closed.TrySet();  // the first screen closes after the reward has been granted elsewhere
    RunFor(0.1);
    EXPECT_EQ(Coins(), 109);
    const auto& rewardProfile = profile->Get(RewardProfile::Class());
    const auto& records = static_cast<const RewardProfile&>(rewardProfile).Records();
    ASSERT_EQ(records.size(), 1u);  // an item that cannot be granted yet stays stored
    EXPECT_EQ(records[0].Reward.AllPacks(), (Packs{ConsumablePack(stranger, 1)}));
}

}  // namespace
