/*
 * Plays levels with a simulated finger and checks the way from the first tap to the next level,
 * the price of leaving, and whether the pictures agree with the board model. WaitUntilStable
 * stands between the taps and the comparisons, because the views may lag behind the model while
 * blocks are moving. The later tests compare a visible board with its own pictures, or with a
 * second controller that has no view and receives the same taps.
 */
#include "Game/Board/Boards.h"
#include "Game/GameFixture.h"
#include "Game/Settings/SettingsWindow.h"

namespace {

class LevelTest : public GameFixture {
protected:
    // The first 0.2 seconds give a tap time to take effect before the board is asked. The loop
    // then waits for at most 200 steps of 0.1 seconds, so a board that never settles can't block
    // the test. It also ends if the level closes, so callers have to check the board again.
    void WaitUntilStable() {
        RunFor(0.2);
        for (int tenth = 0; tenth < 200 && CurrentBoard() && !CurrentBoard()->IsStabilized(); ++tenth) RunFor(0.1);
        RunFor(0.5);
    }
};

TEST_F(LevelTest, WinningALevelWithTapsStartsTheNextOne) {
    const LogLines log;
    Start(1);
    Finger finger;
    // The level number rises as soon as the level is won, while the guests are still cheering, and
    // this ends the loop. The limit of 100 turns applies if the level is never won.
    for (int turn = 0; turn < 100 && Levels().CurrentLevel() == 1; ++turn) {
        finger.TapNextBlock();
        RunFor(0.15);
    }
    EXPECT_EQ(Levels().CurrentLevel(), 2);
    RunFor(5);  // until the last guest has cheered
    EXPECT_TRUE(TapButton("Next"));
    RunFor(1.5);
    ASSERT_TRUE(CurrentBoard());
    EXPECT_TRUE(CurrentBoard()->IsActive());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(LevelTest, LeavingAStartedLevelCostsALife) {
    const LogLines log;
    Start(5);
    const auto board = CurrentBoard();
    auto& lives = Service<LivesManager>();
    EXPECT_FALSE(lives.IsInLevel());  // closing the game now costs nothing
    Finger().TapNextBlock();
    WaitUntilStable();
    EXPECT_TRUE(lives.IsInLevel());
    EXPECT_TRUE(TapButton("Settings"));
    RunFor(0.5);
    EXPECT_TRUE(TapButton("Exit"));
    RunFor(4);
    EXPECT_TRUE(TapButton("Play"));
    RunFor(2);
    ASSERT_TRUE(CurrentBoard());
    EXPECT_TRUE(CurrentBoard()->IsActive());
    EXPECT_EQ(lives.LivesAmount(), 4);
    ExpectViewMatchesModel(*CurrentBoard());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(LevelTest, ExitButtonSaysWhereItLeadsAndWhatItCosts) {
    // Opens the settings, reads the button and closes them again, so each call shows the state of
    // that moment. The text is copied before its window is hidden.
    const auto exitText = [] {
        const auto settings = Service<WindowManager>().ShowInstant(std::make_shared<SettingsWindowModel>(false));
        RunFor(0.5);
        const auto* window = Service<IUIManager>().GetCanvas(settings->Layer)->GetInChildren<SettingsWindow>();
        const std::string text = window->Owner().Find("Exit/Content/Label")->Get<Label>()->Text;
        Service<WindowManager>().Hide(*settings);
        RunFor(0.5);
        return text;
    };
    Start(3);
    EXPECT_EQ(exitText(), "Start again") << "A new player should restart the level, since home is not open yet";
    Finger().TapNextBlock();
    WaitUntilStable();
    EXPECT_EQ(exitText(), "Start again: 1 life");
    // Ends the attempt at level 3 that has begun, so that the first text in level 5 names no
    // price.
    Service<LivesManager>().EndLevel();
    Start(5);
    EXPECT_EQ(exitText(), "Leave the level");
    Finger().TapNextBlock();
    WaitUntilStable();
    EXPECT_EQ(exitText(), "Leave the level: 1 life");
    // The level has begun, but with unlimited lives leaving it is free again.
    Service<LivesManager>().AddUnlimitedLives(60, "test");
    EXPECT_EQ(exitText(), "Leave the level");
}

TEST_F(LevelTest, FreedBlockCanBeTakenInTheSameFrame) {
    Start(3);
    const auto board = CurrentBoard();
    const auto find = [&](auto test) {
        // Each match replaces the one before, so the last fitting cell is returned, or NoCell if
        // there is none.
        GridPoint found = NoCell;
        board->Model().ForEachCell([&](GridPoint cell) {
            if (board->Model().HasBlock(cell) && test(cell)) found = cell;
        });
        return found;
    };
    // This has to be a copy: it keeps the locks as they were before the first block was taken.
    const BoardModel before = board->Model();
    GridPoint freed = NoCell;
    // Takes free blocks until one that was locked at first has become free. There is no RunFor in
    // between, so the view gets no time to catch up.
    while (freed == NoCell) {
        ASSERT_TRUE(board->TryCollectBlock(find([&](GridPoint cell) { return !board->Model().IsLocked(cell); })));
        freed = find([&](GridPoint cell) { return before.IsLocked(cell) && !board->Model().IsLocked(cell); });
    }
    // Looked up before the block is taken, while the view still knows it by its cell.
    const Link<const BlockView> block = ViewOf(*board).BlockAt(freed);
    EXPECT_TRUE(board->TryCollectBlock(freed));
    RunFor(0.2);
    EXPECT_GT((block->WorldPosition() - ViewOf(*board).PositionOf(freed)).Length(), 0.5f);
}

/// The views only show what happens and must not influence it.
TEST_F(LevelTest, SameTapsLeadToTheSameBoardWithoutAView) {
    const LogLines log;
    for (const int level : {5, 13, 24, 41}) {
        SCOPED_TRACE(level);
        Start(level);
        const auto seen = CurrentBoard();
        BoardConfig config = Levels().GetLevelConfig(level).Boards[0];
        // Both boards need the same seed, or they could differ before the first tap.
        config.Seeds = {{seen->Model().Seed(), 0}};
        const auto unseen = std::make_shared<BoardController>(config, 0);
        unseen->SetActive(true);
        Finger finger;
        for (int turn = 0; turn < 30 && CurrentBoard() == seen && seen->IsActive(); ++turn) {
            const auto cell = finger.TapNextBlock();
            if (!cell) break;
            WaitUntilStable();
            // Without a view this board has no animations to wait for, so the models can be
            // compared at once.
            unseen->TryCollectBlock(*cell);
            ASSERT_EQ(StateOf(seen->Model()), StateOf(unseen->Model())) << turn;
        }
    }
}

/// The levels have boxes, tunnels, keys, ice, rubber bands and scoops, and all tricks are used. Whenever the board is
/// at rest, its pictures must match the model.
TEST_F(LevelTest, PicturesMatchTheModelAfterMechanicsAndTricks) {
    for (const int level : {13, 24, 33, 41}) {
        SCOPED_TRACE(level);
        const LogLines log;
        Start(level);
        Finger finger;
        const char* const tricks[] = {"Undo", "Magnet", "Reshuffle", "UpShelf"};
        for (int round = 0; round < 12; ++round) {
            SCOPED_TRACE(round);
            for (int tap = 0; tap < 4; ++tap) {
                finger.TapNextBlock();
                RunFor(0.15);
            }
            WaitUntilStable();
            if (!CurrentBoard() || !CurrentBoard()->IsActive()) break;  // won or lost
            ExpectViewMatchesModel(*CurrentBoard());
            // Twelve rounds give each of the four tricks three turns. The result is ignored,
            // because the pictures have to match whether or not the trick could be used.
            TapButton(tricks[round % 4]);
            WaitUntilStable();
            if (!CurrentBoard() || !CurrentBoard()->IsActive()) break;
            ExpectViewMatchesModel(*CurrentBoard());
            // Stops at the first mismatch, which would otherwise be reported again in the rounds
            // and levels that follow.
            if (HasFailure()) return;
        }
        EXPECT_THAT(log.errors, testing::IsEmpty());
    }
}

}  // namespace
