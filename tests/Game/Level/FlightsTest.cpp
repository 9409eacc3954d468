/*
 * Checks that the item counters lag behind the real balances while rewards are flying, and agree
 * with them once the flights are over. The fixture starts level 24, grants items through the
 * ItemManager and lets time pass with RunFor, so each check belongs to a certain moment of the
 * flight. Find reads the counters from the scene, and Flying counts the items that are still on
 * their way. Some tests grant packs directly, while others run WinFlow or play a tiny board to its
 * end.
 */
#include "Core/Screens/Anchors/Anchor.h"
#include "Core/Screens/Flies/FlyItem.h"
#include "Core/Screens/Flies/FlyItemsSystem.h"
#include "Core/Screens/Flies/FlySystem.h"
#include "Core/Screens/Rewards/RewardScreen.h"
#include "Core/Screens/Windows/TimeoutScreen.h"
#include "Game/Board/Boards.h"
#include "Game/GameFixture.h"
#include "Game/Items/GameItems.h"
#include "Game/Level/WinFlow.h"

namespace {

/// Tests how rewards fly to their counters during a level.
class FlightsTest : public GameFixture {
protected:
    FlightsTest() {
        Start(24);
        supplies = Service<GameItemConfig>().Soft;
        coins = Service<GameItemConfig>().Hard;
    }

    // Searches all roots of the scene for an ItemView whose owner has this name. It throws instead
    // of returning null, so the helpers below can use the result without a check.
    static const SceneObject& Find(const std::string& name) {
        for (const auto& root : Current<Scene>().Roots()) {
            for (auto* view : root->GetAllInChildren<ItemView>()) {
                if (view->Owner().Name == name) return view->Owner();
            }
        }
        throw std::logic_error("There is no item counter " + name);
    }
    static const std::string& Counter() { return Find("Coins").Find("Label")->Get<Label>()->Text; }
    static bool IsVisible(const std::string& name) { return Find(name).Get<CanvasGroup>()->Alpha == 1; }
    // Hands the context back so that a test can ask it when the flight of an item has ended.
    std::shared_ptr<TransactionContext> Give(Packs packs, std::shared_ptr<TransactionContext> context) {
        EXPECT_TRUE(Service<ItemManager>().Apply({packs, "test", {}, context}));
        return context;
    }
    static size_t Flying() { return Service<FlySystem>().FlightCanvas()->GetAllInChildren<UIFlyItem>().size(); }

    ItemReference supplies, coins;
    // Built before the body of the constructor runs, so the errors checked by the tests include
    // those of Start(24).
    const LogLines log;
};

TEST_F(FlightsTest, CounterChangesWhenTheLastItemHasLanded) {
    const auto context = Give({ConsumablePack(supplies, 36), ConsumablePack(coins, 4)}, FlyFrom("fly.item.spawn"));
    RunFor(0.1);
    EXPECT_EQ(Flying(), 8u + 2u);
    // A change of another item during the flight must not refresh the coin counter early. The loop
    // below would notice it.
    Give({ConsumablePack(Service<GameItemConfig>().Lives, -1)}, nullptr);
    const Task<> landed = context->GetAnimationSource(coins);
    // The counter is read before each step of 0.01 seconds, so it has to show 50 until the source
    // of the coins has ended.
    for (; !landed.HasEnded(); RunFor(0.01)) ASSERT_EQ(Counter(), "50");
    RunFor(0.55);
    EXPECT_EQ(Counter(), "54");

    Give({ConsumablePack(coins, 4)}, FlyFrom("fly.item.spawn"));
    RunFor(0.3);
    // This flight starts 0.3 seconds after the one before, so the two overlap. Neither amount may
    // get lost: 54 + 4 + 10 = 68.
    Give({ConsumablePack(coins, 10)}, FlyFrom("fly.item.spawn"));
    RunFor(3);
    EXPECT_EQ(Counter(), "68");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(FlightsTest, CounterIsCorrectEvenIfAFlightFails) {
    // The order matters: the last entry does nothing, because the entry before it has already
    // destroyed the target.
    const std::pair<const char*, std::function<void()>> mishaps[] = {
        {"flights cancelled", [] { Service<FlySystem>().Clear(); }},
        {"layer of flying items destroyed", [] { Service<FlySystem>().FlightCanvas()->Destroy(); }},
        {"tweens killed", [] { KillAllTweens(); }},
        {"target destroyed",
         [] { Current<AnchorManager>().GetAnchor(Service<GameItemConfig>().Hard.Guid())->Owner().Destroy(); }},
        {"no target", [] {}},
    };
    int64_t amount = Service<ItemManager>().Amount(coins);
    for (const auto& [name, happen] : mishaps) {
        SCOPED_TRACE(name);
        const auto context = Give({ConsumablePack(coins, 30)}, FlyFrom("fly.item.spawn"));
        RunFor(0.4);
        happen();
        RunFor(3);
        EXPECT_TRUE(context->GetAnimationSource(coins).HasSucceeded());
        // A failed flight must not lose the 30 coins, so the expected amount grows in each round,
        // for example from 50 to 80 and then to 110. The macro evaluates its arguments once, so
        // the addition is safe inside it.
        EXPECT_EQ(Counter(), std::to_string(amount += 30));
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(FlightsTest, RewardsFlyOnceFromTheWinWindow) {
    Levels().SetCurrentLevel(1);  // home is not open yet, so the next level follows
    // The flow is not awaited here. It advances while RunFor lets time pass.
    ContainerContext::Get()->Resolve<WinFlow>().Do().Forget();
    RunFor(0.3);
    EXPECT_EQ(Service<ItemManager>().Amount(coins), 54);  // granted before the coins fly
    EXPECT_EQ(Counter(), "50");
    EXPECT_EQ(Flying(), 0u);
    RunFor(0.5);
    EXPECT_EQ(Flying(), 8u + 2u);
    RunFor(2);
    EXPECT_EQ(Counter(), "54");
    EXPECT_TRUE(TapButton("Next"));
    RunFor(2);
    // Leaving the window must not send the same rewards a second time.
    EXPECT_EQ(Flying(), 0u);
    EXPECT_EQ(Counter(), "54");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(FlightsTest, CountersStayVisibleOnlyIfRewardsFlyToThem) {
    for (const int level : {1, 24}) {
        Play(level);
        ContainerContext::Get()->Resolve<WinFlow>().Do().Forget();
        RunFor(1.5);
        EXPECT_EQ(IsVisible("Supplies"), level == 1)
            << "level " << level << ": the counter should be visible only if the player doesn't go home next";
    }
}

TEST_F(FlightsTest, HiddenCounterAppearsOnlyForItsOwnItem) {
    const auto showing = [](const ItemReference& item) {
        return std::make_shared<RewardScreenModel>(std::vector{Reward({ConsumablePack(item, 1)})});
    };
    // The supplies come between two screens that do not need their counter, so the last entry also
    // proves that the counter hides again.
    const std::pair<std::shared_ptr<WindowModel>, bool> screens[] = {
        {showing(coins), false}, {showing(supplies), true}, {std::make_shared<TimeoutScreenModel>(9), false}};
    for (const auto& [screen, isShown] : screens) {
        Service<WindowManager>().ShowInstant(screen);
        RunFor(2);
        EXPECT_EQ(IsVisible("Supplies"), isShown) << screen->AssetKey;
        Service<WindowManager>().Hide(*screen);
        RunFor(1);
    }
}

TEST_F(FlightsTest, RewardsAreGrantedBeforeTheCounterChanges) {
    // One row of three equal blocks and a single tray for them: the third block wins the level,
    // which pays 4 coins and one supply for each block.
    Service<LevelStarter>().Play({24, LevelType::Normal, {Read({"000"}, {Tray({0})})}});
    RunFor(2);
    const auto board = CurrentBoard();
    for (int x = 0; x < 3; ++x) board->TryCollectBlock({x, 0});
    RunFor(0.1);
    EXPECT_EQ(Service<ItemManager>().Amount(coins), 54);
    EXPECT_EQ(Service<ItemManager>().Amount(supplies), 3);
    EXPECT_EQ(Levels().CurrentLevel(), 25);
    // The balance is 54 already, but the counter has to wait until the board has come to rest.
    for (; !board->IsStabilized(); RunFor(0.1)) ASSERT_EQ(Counter(), "50");
    RunFor(2);
    EXPECT_EQ(Counter(), "54");
}

TEST_F(FlightsTest, CounterIsCorrectAfterLeavingDuringAFlight) {
    Levels().SetCurrentLevel(1);  // home is not open yet, so the next level follows
    ContainerContext::Get()->Resolve<WinFlow>().Do().Forget();
    // The items are in the air at this moment: the test of the win window finds all ten of them
    // 0.8 seconds after the flow has started.
    RunFor(0.8);
    EXPECT_TRUE(TapButton("Next"));
    RunFor(2);
    EXPECT_EQ(Counter(), "54");
    EXPECT_EQ(Flying(), 0u);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

}  // namespace
