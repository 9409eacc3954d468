/*
 * Plays the game as a new player and checks which tutorials appear, in which order, and when they
 * count as completed. The tests launch the game, let time pass with RunFor, and act through taps
 * or by dispatching board and level events, which replace a level that is really won or lost. What
 * the player saw is read from the recorded analytics events and from images that are looked up in
 * the scene by name, and completion comes from TutorialManager. Several tests also change the
 * saved step or the registered tutorials, so there the order of resetting, dispatching and playing
 * decides the result.
 */
#include "Game/Tutorials/TutorialManager.h"

#include "Core/Basics/SceneExtensions.h"
#include "Core/Screens/Anchors/Anchor.h"
#include "Game/FakeAnalytics.h"
#include "Game/Gallery.h"
#include "Game/GameFixture.h"
#include "Game/Levels/LevelTracker.h"
#include "Game/Lives/LivesManager.h"
#include "Game/Play/Tricks.h"
#include "Game/Tricks/TrickStock.h"
#include "TestersPage.h"

namespace {

/// Plays as a new player who follows the tutorials.
class TutorialsTest : public GameFixture {
protected:
    // The body runs before the test does, so the fake is bound before the game is launched and the
    // earliest steps are recorded too.
    TutorialsTest() { Current<RootContainer>().container->BindExternal<ZUV>(analytics); }

    // Searches the images below each scene root and returns the owner of the first one with this
    // name. Null means that there is no such image, which the tests use to tell that a message or
    // the hand is gone.
    static SceneObject* FindImage(const std::string& name) {
        for (const auto& root : Current<Scene>().Roots()) {
            for (Image* image : root->GetAllInChildren<Image>()) {
                if (image->Owner().Name == name) return &image->Owner();
            }
        }
        return nullptr;
    }
    /// Taps where the hand points, or holds the finger there. Without a hand, takes the next block or taps a button
    /// that leads on.
    void Follow() {
        // These buttons are tried before anything on the board. The first one that can be tapped
        // ends the turn, with 1.5 seconds to react instead of the 0.4 at the end.
        for (const char* button : {"Claim", "GiveUp", "Again"}) {
            if (TapButton(button)) return RunFor(1.5);
        }
        if (CurrentBoard() && TapButton("Next")) return RunFor(1.5);
        const SceneObject* hand = FindImage("Ring");
        // The hand takes precedence over the Build image. Without both, the next block is taken,
        // and Play is tapped only if there was no block to take.
        if (const SceneObject* target = hand ? hand : FindImage("Build")) {
            const Vector2 position = Camera::Of(target->Layer)->WorldToScreen(target->GetTransform().Position());
            Current<Input>().Press(position);
            // On a board, 0.05 seconds make a short tap. Without a board, the finger stays down
            // for 3 seconds, so an action that needs holding can finish before the finger is
            // lifted.
            RunFor(CurrentBoard() ? 0.05 : 3);
            Current<Input>().Lift(position);
        } else if (!finger.TapNextBlock()) {
            TapButton("Play");
        }
        RunFor(0.4);
    }
    bool IsCompleted(const std::string& tutorial) {
        return Service<TutorialManager>().IsCompleted(
            *Current<Assets>().Load<TutorialScriptConfig>("tutorials/" + tutorial));
    }
    // Writes the text as lesson.json to an assets folder inside the data folder, adds that folder
    // to the assets and loads the file from there. Errors in the text surface as exceptions from
    // the last call, which UnknownMechanicIsRejectedWhenLoading relies on.
    static std::shared_ptr<const TutorialScriptConfig> WriteTutorial(const char* text) {
        const auto folder = Current<DataFolder>().Path() / "assets";
        std::filesystem::create_directories(folder);
        WriteFileSafely(folder / "lesson.json", text);
        Current<Assets>().Add(folder);
        return Current<Assets>().Load<TutorialScriptConfig>("lesson");
    }

    FakeAnalytics analytics;
    Finger finger;
    const LogLines log;
};

TEST_F(TutorialsTest, NewPlayerSeesAllStepsInOrder) {
    Launch().Forget();
    RunFor(3);
    // The limit of 400 turns keeps a player who is stuck from looping forever. The next line then
    // fails with the level that was reached.
    for (int turn = 0; turn < 400 && Levels().CurrentLevel() < 6; ++turn) Follow();
    EXPECT_EQ(Levels().CurrentLevel(), 6);
    RunFor(6);  // until the last guest has cheered
    std::vector<std::string> steps;
    for (const char* step : {"core_01_01", "core_01_02", "core_01_03", "core_02_01", "core_02_02", "core_02_03",
                             "core_03_01", "core_03_02", "core_03_03", "meta_01_01", "meta_01_02", "trick_magnet_01",
                             "trick_magnet_02", "box_01_01", "box_01_02", "box_01_03"})
        steps.push_back(std::string("tutorial hard_") + step);
    // The whole lists are compared, so a step that is missing, repeated or out of order fails the
    // test.
    EXPECT_EQ(analytics.Of("tutorial"), steps);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(TutorialsTest, InterruptedTutorialsContinueAndGrantEachGiftOnce) {
    for (int round = 0; round < 12; ++round) {  // after these rounds, all tutorials are completed
        // Both numbers grow with the round, from 1 and 0 in the first to 67 and 19041 in the last,
        // so that the game is interrupted at different points.
        PlayUntilKilled(1 + 6 * round, round * 1731, [&](const auto& reportStep) {
            Launch().Forget();
            RunFor(2);
            if (round == 0) {
                Service<LivesManager>().AddUnlimitedLives(5000, "test");
                SaveProfile();
            }
            // The loop has no exit of its own: it plays on until PlayUntilKilled ends the game.
            while (true) {
                Follow();
                reportStep();
            }
        });
    }
    Launch().Forget();
    RunFor(3);
    for (int turn = 0; turn < 400 && Levels().CurrentLevel() < 6; ++turn) Follow();
    for (const char* tutorial : {"basics", "home", "magnet", "box"}) EXPECT_TRUE(IsCompleted(tutorial)) << tutorial;
    const std::map<std::string, TrickType> gifts{{"magnet", TrickType::Magnet}, {"undo", TrickType::Undo}};
    for (const auto& [tutorial, trick] : gifts) {
        // A completed tutorial accounts for 2 more of its trick: 4 instead of 2. A gift that was
        // granted again after an interruption would raise the amount further, and a lost one would
        // leave it at 2.
        const int64_t amount = Service<ItemManager>().Amount(Service<TricksConfig>().Get(trick).Item);
        EXPECT_EQ(amount, IsCompleted(tutorial) ? 4 : 2) << tutorial;
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// The player leaves, loses, or plays another level in between.
TEST_F(TutorialsTest, HintIsRepeatedUntilItsLevelIsWon) {
    // Returns what was recorded since the previous call and leaves the list empty, so each check
    // sees only the events that belong to its own visit.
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
    EXPECT_FALSE(IsCompleted("box"))
        << "A lost board should not complete the tutorial, since the player may still continue";
    // Sends the events of a won board in the order of play, now with true as the last argument.
    // Only after these may the tutorial count as completed.
    for (const auto type : {BoardEvent::BLOCK_COLLECTED, BoardEvent::BOARD_COMPLETED, BoardEvent::GAME_COMPLETED})
        Service<EventDispatcher>().Dispatch(BoardEvent(type, 0, true));
    EXPECT_TRUE(IsCompleted("box"));
    EXPECT_THAT(play(5), testing::Not(isShown));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// The tutorial is reset after its level was won, while the player is still there or has already left.
TEST_F(TutorialsTest, ResetTutorialIsShownOnce) {
    Launch().Forget();
    RunFor(2);
    for (const bool hasLeft : {true, false}) {
        Play(5);
        Service<EventDispatcher>().Dispatch(LevelEvent(LevelEvent::WIN, 5));
        // Leaving for level 3 before the reset covers the case in which the tutorial is reset from
        // elsewhere. Otherwise, the reset happens while level 5 is still open.
        if (hasLeft) Play(3);
        Service<TutorialManager>().Reset(*Current<Assets>().Load<TutorialScriptConfig>("tutorials/box"));
        // Drops the events of the first visit. ElementsAre then accepts exactly one showing, the
        // one after the reset.
        analytics.events.clear();
        Play(5);
        EXPECT_THAT(analytics.Of("tutorial hard_box"), ElementsAre("tutorial hard_box_01_01")) << hasLeft;
    }
}

TEST_F(TutorialsTest, WinningDoesNotCompleteATutorialThatWasReset) {
    Launch().Forget();
    RunFor(2);
    Play(4);
    // Claiming the gift is what completes this tutorial, before the level is won. The win that
    // follows the reset must therefore not complete it a second time.
    ASSERT_TRUE(TapButton("Claim"));
    RunFor(1);
    ASSERT_TRUE(IsCompleted("magnet"));
    Service<TutorialManager>().Reset(*Current<Assets>().Load<TutorialScriptConfig>("tutorials/magnet"));
    Service<EventDispatcher>().Dispatch(LevelEvent(LevelEvent::WIN, 4));
    EXPECT_FALSE(IsCompleted("magnet"));
}

TEST_F(TutorialsTest, MessageDisappearsWhenATesterCompletesTheTutorial) {
    Launch().Forget();
    RunFor(2);
    Play(5);
    EXPECT_TRUE(FindImage("Ground"));
    TestersPage("Tutor").front()->Execute({});  // completes all tutorials
    RunFor(1);
    EXPECT_FALSE(FindImage("Ground"));
}

/// Checks blocks and tricks in every level that introduces something new.
TEST_F(TutorialsTest, MessagesCoverNothingThatCanBeTapped) {
    Launch().Forget();
    RunFor(3);
    // Converts the object's world rectangle to screen coordinates with the object's own camera.
    // Messages, blocks and buttons may be drawn by different cameras, so only their screen
    // rectangles can be compared.
    const auto onScreen = [](const SceneObject& object) {
        const Camera& camera = GetCamera(object);
        const Rect area = GetWorldRect(object);
        const Vector2 min = camera.WorldToScreen(area.min), max = camera.WorldToScreen(area.Max());
        return Rect{min, max - min};
    };
    for (const int level : {1, 2, 5, 9, 13, 18, 24, 30}) {
        SCOPED_TRACE(level);
        // Reports the level as won before it is played, except for level 1, which has to start as
        // it does for a new player.
        if (level > 1) Service<EventDispatcher>().Dispatch(LevelEvent(LevelEvent::WIN, level));
        Play(level);
        while (TapButton("Claim")) RunFor(2);
        RunFor(1);
        const SceneObject* message = level == 1 ? FindImage("Plate") : FindImage("Ground");
        ASSERT_TRUE(message);
        const Rect covered = onScreen(*message);
        // An empty rectangle would cover nothing and let the checks below pass, so the message
        // must first prove to have a real width and to begin on the screen.
        EXPECT_GT(covered.size.x, 200);
        EXPECT_TRUE((Rect{{}, Current<Display>().Size()}).Contains(covered.min));
        // Treats the other object as a square of the given size around its middle. The two do not
        // overlap if their centers are further apart than half of both sizes on at least one axis.
        // For a message of 600 by 200 and a block of 70, that is more than 335 across or more than
        // 135 up or down.
        const auto isFree = [&](Vector2 middle, float size) {
            const Vector2 distance = middle - covered.Center();
            return std::abs(distance.x) > (covered.size.x + size) / 2 ||
                   std::abs(distance.y) > (covered.size.y + size) / 2;
        };
        const BoardView& board = ViewOf(*CurrentBoard());
        CurrentBoard()->Model().ForEachCell([&](GridPoint cell) {
            const BlockView* block = board.BlockAt(cell);
            if (block) EXPECT_TRUE(isFree(onScreen(block->Owner()).Center(), 70)) << cell.x << "|" << cell.y;
        });
        for (const char* trick : {"Undo", "Magnet", "Reshuffle", "UpShelf"}) {
            const Rect button = onScreen(*FindImage(trick));
            EXPECT_TRUE(isFree(button.Center(), button.size.y)) << trick;
        }
    }
}

TEST_F(TutorialsTest, SettingsButtonAppearsAfterTheFirstLevels) {
    Launch().Forget();
    RunFor(2);
    for (int level = 1; level <= 4; ++level) {
        Play(level);
        // The anchor must be missing on levels 1 to 3 and present on level 4. Each level is
        // reported as won before the next one starts.
        EXPECT_EQ(Current<AnchorManager>().HasAnchor("core.settings.button"), level == 4) << level;
        Service<EventDispatcher>().Dispatch(LevelEvent(LevelEvent::WIN, level));
    }
}

TEST_F(TutorialsTest, PointingHandReturnsWheneverThePlayerWaits) {
    Launch().Forget();
    RunFor(3);
    for (int block = 0; block < 3; ++block) finger.TapNextBlock(), RunFor(1);
    for (int round = 0; round < 3; ++round) {
        // Four seconds without a tap bring the hand back. An alpha of 1 on its parent means that
        // it has also faded in completely, and the next block makes it disappear again.
        RunFor(4);
        const SceneObject* hand = FindImage("Ring");
        ASSERT_TRUE(hand);
        EXPECT_EQ(hand->Parent()->Get<CanvasGroup>()->Alpha, 1);
        finger.TapNextBlock();
        RunFor(1);
        EXPECT_FALSE(FindImage("Ring"));
    }
}

/// Even if the player has first taken other blocks, or moved some to the shelf.
TEST_F(TutorialsTest, FollowingThePointingHandWinsTheLevel) {
    Launch().Forget();
    RunFor(2);
    for (const int own : {0, 4, 6}) {
        Levels().SetCurrentLevel(2);
        // Puts the tutorial back to this step in each round, since the round before has gone on to
        // win the level.
        Service<ProfileManager>().Get<TutorialProfile>().Acquire("tutorials/basics").SetStep("Step2");
        Play(2);
        for (int block = 0; block < own; ++block) {
            std::optional<GridPoint> lowest;
            const BoardModel& board = CurrentBoard()->Model();
            board.ForEachCell([&](GridPoint cell) {
                // Keeps the first cell that ForEachCell visits with a block that is not locked,
                // and ignores the rest.
                if (!lowest && board.HasBlock(cell) && !board.IsLocked(cell)) lowest = cell;
            });
            if (lowest) CurrentBoard()->TryCollectBlock(*lowest);
        }
        if (own == 4) {
            RunFor(3);
            const auto board = CurrentBoard();
            ASSERT_TRUE(board->ApplyTrick(MakeTrick(TrickType::UpShelf, board, [] { return Done(); })));
        }
        // Waits at most 300 times half a second. A full shelf ends the loop early, and the level
        // then stays at 2 and fails the check below.
        for (int wait = 0; wait < 300 && Levels().CurrentLevel() == 2; ++wait) {
            RunFor(0.5);
            if (Service<WindowManager>().Find("OutOfSpaceWindowModel")) break;
            const auto hand =
                std::dynamic_pointer_cast<HandUIModel>(Service<TutorialUIController>().Find(HandUIModel::Class().name));
            // The lookup may yield no hand, and a hand may have no target yet. In both cases, the
            // round just waits.
            if (hand && hand->Position.Target) TapAt(*hand->Position.Target);
        }
        EXPECT_EQ(Levels().CurrentLevel(), 3) << own;
    }
}

/// The profile may come from another version of the game, with other steps.
TEST_F(TutorialsTest, UnknownStepCompletesTheTutorial) {
    Launch().Forget();
    RunFor(2);
    Service<ProfileManager>().Get<TutorialProfile>().Acquire("tutorials/box").SetStep("Step7");
    Play(5);
    EXPECT_TRUE(IsCompleted("box"));
    EXPECT_FALSE(FindImage("Ground"));
    EXPECT_THAT(analytics.Of("tutorial"), testing::Not(testing::Contains("tutorial hard_box_01_01")));
}

TEST_F(TutorialsTest, UnregisteredTutorialsAreRejected) {
    Launch().Forget();
    RunFor(2);
    auto& tutorials = Service<TutorialManager>();
    const auto box = Current<Assets>().Load<TutorialScriptConfig>("tutorials/box");
    // The config object stays loaded here, so the exceptions below come from the missing
    // registration alone.
    tutorials.Unregister(Service<TutorialsConfig>());
    const auto isRejectedBy = [](const char* caller) {
        return testing::ThrowsMessage<std::invalid_argument>(
            fmt::format("[TutorialManager] {}: Tutorial of type 'tutorials/box' is not registered", caller));
    };
    EXPECT_THAT([&] { tutorials.Complete(*box); }, isRejectedBy("Complete"));
    EXPECT_THAT([&] { tutorials.Reset(*box); }, isRejectedBy("Reset"));
    EXPECT_THAT([&] { (void)tutorials.IsCompleted(*box); }, isRejectedBy("IsCompleted"));
    tutorials.Register(Service<TutorialsConfig>());
    Play(5);
    EXPECT_TRUE(tutorials.IsActive(*box));
    tutorials.Complete(*box);
    EXPECT_FALSE(tutorials.IsActive(*box));
}

TEST_F(TutorialsTest, BrokenTutorialDoesNotStopOthers) {
    Launch().Forget();
    RunFor(2);
    auto& config = Service<TutorialsConfig>();
    Service<TutorialManager>().Unregister(config);
    // The broken tutorial is put in front, so that it is handled before the working ones. The
    // config is changed while it is unregistered and registered again afterwards.
    config.Tutorials.insert(config.Tutorials.begin(),
                            WriteTutorial(R"({ "$type": "TrickTutorialConfig", "TrickItem": "items/coin" })"));
    Service<TutorialManager>().Register(config);
    Play(5);
    EXPECT_THAT(analytics.Of("tutorial"), testing::Contains("tutorial hard_box_01_01"));
    EXPECT_THAT(log.errors, testing::Contains(testing::HasSubstr("Trick config for item")));
}

TEST_F(TutorialsTest, UnknownMechanicIsRejectedWhenLoading) {
    // The game is not launched here: reading the file alone has to throw, long before a level
    // could need the mechanic.
    EXPECT_THAT([] { WriteTutorial(R"({ "$type": "MechanicTutorialConfig", "Mechanic": "boxx" })"); },
                testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr("There is no mechanic \"boxx\"")));
}

TEST_F(TutorialsTest, SavesPicturesOfAllTutorials) {
    Gallery gallery({1080, 1920});
    if (!gallery.IsOpen()) GTEST_SKIP() << "Only saves pictures: set GALLERY to a folder to run this test";
    DisableEvents();
    Launch().Forget();
    RunFor(3);
    Service<PlayersDuelConfig>().StartRequirements = passConfig->StartRequirements;
    gallery.Save("lesson-1-match");
    for (int block = 0; block < 3; ++block) finger.TapNextBlock(), RunFor(1);
    RunFor(1);
    gallery.Save("lesson-1-task");
    Service<EventDispatcher>().Dispatch(LevelEvent(LevelEvent::WIN, 1));
    Play(2);
    RunFor(1);
    gallery.Save("lesson-2-state");
    for (const int level : {4, 5, 6, 8, 9, 10, 13, 18, 24, 30}) {
        Play(level);
        RunFor(2);
        // The picture is saved before Claim is tapped, since claiming moves the tutorial on.
        gallery.Save(fmt::format("lesson-{}", level));
        while (TapButton("Claim")) RunFor(2);
    }
    Levels().SetCurrentLevel(4);
    Service<EventDispatcher>().Dispatch(LevelEvent(LevelEvent::WIN, 3));
    ComeHome();
    RunFor(2);
    gallery.Save("lesson-home");
    Levels().SetCurrentLevel(15);
    ComeHome();
    CloseAll();
    RunFor(3);
    gallery.Save("lesson-leagues-1");
    // Each tap on Hole leads to the next of the three league pictures.
    TapButton("Hole");
    RunFor(2);
    gallery.Save("lesson-leagues-2");
    TapButton("Hole");
    RunFor(2);
    gallery.Save("lesson-leagues-3");
}

}  // namespace
