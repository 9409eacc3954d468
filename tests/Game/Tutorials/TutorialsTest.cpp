#include "Game/Tutorials/TutorialManager.h"

#include <fstream>

#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Lives/LivesManager.h"
#include "Game/Tricks/TrickStock.h"

namespace {

/// Does what the game shows to a new player.
class TutorialsTest : public GameFixture {
protected:
    TutorialsTest() { Current<RootContainer>().container->BindExternal<ZUV>(analytics); }

    static SceneObject* Seen(const std::string& name) {
        for (const auto& root : Current<Scene>().Roots()) {
            for (Image* one : root->GetAllInChildren<Image>()) {
                if (one->Owner().Name == name) return &one->Owner();
            }
        }
        return nullptr;
    }
    /// Where the hand points he taps, or holds his finger.
    void Follow() {
        for (const char* button : {"Claim", "GiveUp", "Again"}) {
            if (TapButton(button)) return RunFor(1.5);
        }
        if (CurrentBoard() && TapButton("Next")) return RunFor(1.5);
        const SceneObject* hand = Seen("Ring");
        if (const SceneObject* target = hand ? hand : Seen("Build")) {
            const Vector2 place = Camera::Of(target->Layer)->WorldToScreen(target->GetTransform().Position());
            Current<Input>().Press(place);
            RunFor(CurrentBoard() ? 0.05 : 3);
            Current<Input>().Lift(place);
        } else if (!finger.TapNextBlock()) {
            TapButton("Play");
        }
        RunFor(0.4);
    }
    bool Knows(const std::string& tutorial) {
        return Service<TutorialManager>().IsCompleted(
            *Current<Assets>().Load<TutorialScriptConfig>("tutorials/" + tutorial));
    }

    FakeAnalytics analytics;
    Finger finger;
    const LogLines log;
};

TEST_F(TutorialsTest, ANewPlayerIsShownEveryStepInItsOrder) {
    Launch().Forget();
    RunFor(3);
    for (int turn = 0; turn < 400 && Levels().CurrentLevel() < 6; ++turn) Follow();
    EXPECT_EQ(Levels().CurrentLevel(), 6);
    RunFor(6);  // the last guest cheers
    std::vector<std::string> steps;
    for (const char* step : {"core_01_01", "core_01_02", "core_01_03", "core_02_01", "core_02_02", "core_02_03",
                             "core_03_01", "core_03_02", "core_03_03", "meta_01_01", "meta_01_02", "trick_magnet_01",
                             "trick_magnet_02", "box_01_01", "box_01_02", "box_01_03"})
        steps.push_back(std::string("tutorial hard_") + step);
    EXPECT_EQ(analytics.Of("tutorial"), steps);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(TutorialsTest, WhoIsInterruptedComesBackToTheSameStepAndGetsEveryGiftOnce) {
    for (int round = 0; round < 16; ++round) {
        PlayUntilKilled(1 + 6 * round, round * 1731, [&](const auto& goOn) {
            Launch().Forget();
            RunFor(2);
            if (round == 0) {
                Service<LivesManager>().AddUnlimitedLives(5000, "test");
                SaveProfile();
            }
            while (true) Follow(), goOn();
        });
    }
    Launch().Forget();
    RunFor(3);
    for (int turn = 0; turn < 400 && Levels().CurrentLevel() < 6; ++turn) Follow();
    for (const char* tutorial : {"basics", "home", "magnet", "box"}) EXPECT_TRUE(Knows(tutorial)) << tutorial;
    const std::map<std::string, TrickType> gifts{{"magnet", TrickType::Magnet}, {"undo", TrickType::Undo}};
    for (const auto& [tutorial, trick] : gifts) {
        const int64_t amount = Service<ItemManager>().Amount(Service<TricksConfig>().Get(trick).Item);
        EXPECT_EQ(amount, Knows(tutorial) ? 4 : 2) << tutorial;
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// He leaves, loses, or plays something else in between.
TEST_F(TutorialsTest, AnInterruptedHintComesAgainUntilItsLevelIsWon) {
    const auto play = [&](int level) {
        Play(level);
        return std::exchange(analytics.events, {});
    };
    const auto isShown = testing::Contains("tutorial hard_box_01_01");
    Launch().Forget();
    RunFor(2);
    EXPECT_THAT(play(5), isShown);
    EXPECT_THAT(play(3), testing::Not(isShown));
    EXPECT_THAT(play(5), isShown);
    Service<EventDispatcher>().Dispatch(BoardEvent(BoardEvent::GAME_COMPLETED, 0, false));
    EXPECT_FALSE(Knows("box")) << "he may go on";
    for (const auto type : {BoardEvent::BLOCK_COLLECTED, BoardEvent::BOARD_COMPLETED, BoardEvent::GAME_COMPLETED})
        Service<EventDispatcher>().Dispatch(BoardEvent(type, 0, true));
    EXPECT_TRUE(Knows("box"));
    EXPECT_THAT(play(5), testing::Not(isShown));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

}  // namespace
