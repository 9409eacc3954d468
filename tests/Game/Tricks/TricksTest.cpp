/*
 * Plays a level and taps its trick buttons at awkward moments: during a flying block, just before
 * the board changes, or while another trick runs. The fixture starts level 24 with spare tricks
 * and keeps its board. The tests compare the board's state as text, the stock of tricks and the
 * look of the buttons before and after. Short waits catch an animation midway, and long ones let
 * it finish.
 */
#include "Core/Screens/HUD/HUD.h"
#include "Game/Board/Boards.h"
#include "Game/GameFixture.h"
#include "Game/Tricks/TrickStock.h"
#include "Game/Tricks/TrickUnlockWindow.h"

namespace {

/// Tests the trick buttons of a level with taps that do not wait for the animations.
class TricksTest : public GameFixture {
protected:
    // Runs before each test. A test that starts another level and needs its board has to fetch
    // `board` again.
    TricksTest() {
        Start(24);
        for (const TrickType trick : {TrickType::Undo, TrickType::Reshuffle})
            Service<ITrickStock>().Add(trick, 9, "test");
        RunFor(1);
        board = CurrentBoard();
    }

    const LogLines log;
    // Shared ownership keeps the old board alive after the game moves on, so it can still be
    // compared with the new one.
    std::shared_ptr<BoardController> board;
};

TEST_F(TricksTest, TapDuringAnAnimationIsNotLost) {
    Finger finger;
    for (int round = 0; round < 12 && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        const std::string before = StateOf(board->Model());
        ASSERT_TRUE(finger.TapNextBlock());
        RunFor(0.05);
        // With a full hand the level is over, and an undo is no longer expected to work.
        if (!board->Model().Hand.HasFreeSlots()) break;  // the level is lost
        // The model changes at once while the view still animates. These two checks make sure that
        // the undo really arrives during the animation.
        ASSERT_NE(StateOf(board->Model()), before);
        ASSERT_FALSE(board->IsStabilized());
        const int held = Service<ITrickStock>().Count(TrickType::Undo);
        EXPECT_TRUE(TapButton("Undo"));
        RunFor(0.5);
        EXPECT_EQ(StateOf(board->Model()), before);
        EXPECT_EQ(Service<ITrickStock>().Count(TrickType::Undo), held - 1);
        EXPECT_EQ(Current<Loop>().TimeScale, 1);
        RunFor(2);
        ExpectViewMatchesModel(*board);
        // Replaces the used undo, so each round starts with the same stock: 9, then 8, then 9
        // again.
        Service<ITrickStock>().Add(TrickType::Undo, 1, "test");
        // Takes the block for good this time, so the next round tests a different state.
        finger.TapNextBlock();
        RunFor(3);
        if (!board->IsActive()) break;
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(TricksTest, LateTapDoesNotChangeTheNextBoard) {
    Play(32);
    board = CurrentBoard();
    ASSERT_TRUE(Finger().TapNextBlock());
    RunFor(0.05);
    const int held = Service<ITrickStock>().Count(TrickType::Undo);
    EXPECT_TRUE(TapButton("Undo"));
    // Ends the board as won while the tapped undo is still waiting for the animation. The undo
    // must then be dropped: the next board stays as it was, and no trick is spent.
    board->OnGameFinished(board->Index, true);
    ASSERT_NE(CurrentBoard(), board);
    const std::string next = StateOf(CurrentBoard()->Model());
    RunFor(3);
    EXPECT_EQ(StateOf(CurrentBoard()->Model()), next);
    ExpectViewMatchesModel(*CurrentBoard());
    EXPECT_EQ(Service<ITrickStock>().Count(TrickType::Undo), held);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// Regardless of what opens the window and how it is closed.
TEST_F(TricksTest, UnlockWindowGrantsTheTrickOnce) {
    Start(20);
    const ItemReference& magnet = Service<TricksConfig>().Get(TrickType::Magnet).Item;
    const int64_t before = Service<ItemManager>().Amount(magnet);
    Service<WindowManager>().Show(std::make_shared<TrickUnlockWindowModel>(magnet, 2));
    RunFor(1);
    Current<Input>().PressKey(Input::Key::Back);
    // Pressed again without a frame in between, while the window may still be closing. A second
    // grant would give 4 instead of 2.
    Current<Input>().PressKey(Input::Key::Back);
    RunFor(1);
    EXPECT_EQ(Service<ItemManager>().Amount(magnet), before + 2);
}

TEST_F(TricksTest, ButtonKeepsItsSizeAfterUse) {
    const SceneObject* button = nullptr;
    for (const auto& root : Current<Scene>().Roots()) {
        for (const Button* one : root->GetAllInChildren<Button>())
            if (one->Owner().Name == "Reshuffle") button = &one->Owner();
    }
    ASSERT_TRUE(button);
    const int held = Service<ITrickStock>().Count(TrickType::Reshuffle);
    for (int use = 0; use < 3; ++use) {
        TapButton("Reshuffle");
        RunFor(2);
        EXPECT_EQ(button->GetTransform().LocalScale(), (Vector2{1, 1}));
    }
    // Shows that all three taps used the trick; otherwise the size checks would pass on an
    // untouched button.
    EXPECT_EQ(Service<ITrickStock>().Count(TrickType::Reshuffle), held - 3);
}

TEST_F(TricksTest, ButtonIsPaleWhileItsTrickCantBeUsed) {
    Service<ITrickStock>().Add(TrickType::UpShelf, 1, "test");
    // Lists the fully opaque buttons in a fixed order, each followed by a space. A button that is
    // still fading is left out, so the waits before each check must cover the fade.
    const auto bright = [] {
        std::string names;
        for (const std::string name : {"Undo", "Magnet", "Reshuffle", "UpShelf"})
            if (FindButton(name)->Get<CanvasGroup>()->Alpha == 1) names += name + " ";
        return names;
    };
    EXPECT_EQ(bright(), "Magnet Reshuffle ") << "Undo and UpShelf should not be usable before the first block is taken";
    Finger finger;
    ASSERT_TRUE(finger.TapNextBlock());
    // Long enough for the buttons to light up, but too short for the block to land.
    RunFor(0.15);
    EXPECT_EQ(bright(), "Undo Magnet Reshuffle UpShelf ")
        << "All tricks should be usable while a block is still flying";
    ASSERT_TRUE(TapButton("UpShelf"));
    RunFor(0.2);
    EXPECT_EQ(bright(), "") << "No trick should be usable while another one runs";
    RunFor(2);
    EXPECT_EQ(bright(), "Magnet Reshuffle ")
        << "Undo and UpShelf should not be usable with an empty hand, since a trick can't be undone";
    ASSERT_TRUE(finger.TapNextBlock());
    RunFor(0.15);
    EXPECT_EQ(bright(), "Undo Magnet Reshuffle UpShelf ");
    // Stands in for the end of the level, with a block in the hand that would otherwise keep all
    // four usable.
    board->SetActive(false);
    RunFor(0.15);
    EXPECT_EQ(bright(), "") << "No trick should be usable after the end of the level";
}

TEST_F(TricksTest, BoardStabilizesEvenIfTheHUDIsHidden) {
    TapButton("Reshuffle");
    RunFor(0.05);
    // Hides the HUD while the reshuffle is running, so the board has to settle without it.
    Service<EventDispatcher>().Dispatch(Event(HUDEvent::HIDE));
    RunFor(3);
    EXPECT_TRUE(board->IsStabilized());
}

}  // namespace
