/*
 * Starts levels with boards from 1 x 3 to 50 x 50 cells and hands of 3 to 50 slots. For each it
 * checks that the outermost places lie on the screen, then takes two blocks and compares the view
 * with the model and with the scale expected for that hand.
 */
#include "Game/Board/Boards.h"
#include "Game/GameFixture.h"

namespace {

class BoardSizesTest : public GameFixture {};

/// A board of any size fits between the counter and the lower edge of the screen, and its blocks fly to a hand that
/// fits.
TEST_F(BoardSizesTest, BoardsOfAnySizeAreVisibleAndPlayable) {
    constexpr struct {
        int width, height, hand;
    } boards[] = {{1, 3, 3}, {5, 20, 12}, {20, 5, 50}, {50, 50, 7}};
    const LogLines log;
    Start(1);
    for (const auto& [width, height, handSize] : boards) {
        SCOPED_TRACE(testing::Message() << width << " x " << height << ", hand " << handSize);
        BoardConfig config = FullBoard(width, height);
        config.HandSize = handSize;
        Service<LevelStarter>().Play({.Index = 1, .Boards = {config}});
        // Runs for at least 2 seconds and then for as long as input is blocked, since a tap before
        // that would have no effect. There is no upper limit, so a level that keeps input blocked
        // would hang the test.
        do RunFor(2);
        while (!Current<EventSystemContainer>().IsFree());
        const auto board = CurrentBoard();
        const BoardView& view = ViewOf(*board);
        const HandView& hand = view.Hand();
        const Camera& camera = *Camera::Of(0);
        const auto isSeen = [&](Vector2 position) {
            const Vector2 point = camera.WorldToScreen(position);
            return point.x > 0 && point.x < 1080 && point.y > 0 && point.y < 1920;
        };
        EXPECT_TRUE(isSeen(view.PositionOf({0, 0})));
        EXPECT_TRUE(isSeen(view.PositionOf({width - 1, 0})));
        // Rows count upwards, so height - 1 is the top row, which has to stay below the hand. The
        // two checks before this one cover the corners of the bottom row.
        EXPECT_LT(view.PositionOf({0, height - 1}).y, hand.PositionOf(0).y);
        EXPECT_TRUE(isSeen(hand.PositionOf(0)));
        EXPECT_TRUE(isSeen(hand.PositionOf(handSize - 1)));

        Finger finger;
        for (int taps = 0; taps < 2; ++taps) {
            EXPECT_TRUE(finger.TapNextBlock());
            RunFor(0.1);
        }
        RunFor(2);
        // Even the smallest hand has 3 slots, so two blocks fit into each.
        EXPECT_EQ(board->Model().Hand.Row().size(), 2u);
        ExpectViewMatchesModel(*board);
        for (const BlockView* block : hand.Owner().GetAllInChildren<BlockView>())
            EXPECT_NEAR(block->GetTransform().Scale().x, HandSlots::SizeOfEach(handSize), 0.001f);
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

}  // namespace
