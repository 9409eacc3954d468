/*
 * Checks that the layout of a running level follows the window. Each test starts a level, changes
 * the display size or the simulated device, lets time pass with RunFor and then compares projected
 * screen positions or counts visible sprites. FindAll searches the scene roots anew on each call,
 * so its results describe the scene as it is at that moment.
 */
#include "Core/Screens/HUD/HUD.h"
#include "Core/Screens/UI/SafeArea.h"
#include "Game/GameFixture.h"
#include "Game/Stage/BoardView.h"

namespace {

class WindowShapeTest : public GameFixture {
protected:
    // Keeps the order of the roots and of the children below them. The tests depend on it: they
    // take the first BoardView for the current board and the last one for the board that follows.
    template<class T> static std::vector<T*> FindAll() {
        std::vector<T*> all;
        for (const auto& root : Current<Scene>().Roots()) {
            for (T* one : root->GetAllInChildren<T>()) all.push_back(one);
        }
        return all;
    }
    static int BlocksLeft() {
        int count = 0;
        CurrentBoard()->Model().ForEachCell([&](GridPoint cell) { count += CurrentBoard()->Model().HasBlock(cell); });
        return count;
    }
    // Each free block overwrites the one before, so the last one visited is tapped. The board must
    // still have a free block, for nothing else sets the cell.
    void TapAnyBlock() {
        const auto board = CurrentBoard();
        GridPoint free;
        board->Model().ForEachCell([&](GridPoint cell) {
            if (board->Model().HasBlock(cell) && !board->Model().IsLocked(cell)) free = cell;
        });
        TapAt(dynamic_cast<const BoardView&>(*board->View()).BlockAt(free)->Owner());
    }
};

TEST_F(WindowShapeTest, LevelAdaptsToANewShapeWhileItIsPlayed) {
    Start(2);
    int blocks = BlocksLeft();
    for (const Vector2 window : {Vector2{1920, 1080}, {540, 1600}, {2560, 1080}, {800, 800}, {540, 960}}) {
        SCOPED_TRACE(testing::Message() << window.x << " x " << window.y);
        TapAnyBlock();
        RunFor(0.05);
        Current<Display>().SetSize(window);  // while the block is still moving
        RunFor(2);
        // One tap takes one block off the board, so the count also shows that resizing in mid-move
        // neither loses nor repeats it.
        EXPECT_EQ(BlocksLeft(), --blocks);

        const Camera& camera = *Camera::Of(0);
        const std::vector<BoardView*> boards = FindAll<BoardView>();
        ASSERT_EQ(boards.size(), 2u);
        const float scale = Current<Display>().Scale();
        const auto columnOf = [&](const BoardView* board, float column) {
            return camera.WorldToScreen(board->GetTransform().ToWorld({column, 0})).x;
        };
        EXPECT_NEAR(columnOf(boards[0], 5), window.x / 2, 1);
        EXPECT_GE(columnOf(boards[1], 0), window.x) << "The second board should be outside of the window";
        for (const FramePanel* panel : FindAll<FramePanel>()) {
            if (!panel->IsActive()) continue;
            const float left =
                Camera::Of(panel->Owner().Layer)->WorldToScreen(panel->GetTransform().WorldCorners()[0]).x;
            // The frame starts 28 scaled units from the left edge of the window, or of a strip
            // 4480 units wide in its middle if the window is wider than that. At a scale of 0.4, a
            // width of 1920 gives 960 - 896 + 11.2 = 75.2.
            EXPECT_NEAR(left, std::max(window.x / 2 - 2240 * scale, 0.0f) + 28 * scale, 1);
        }
    }
}

TEST_F(WindowShapeTest, NextBoardArrivesEvenIfTheHUDIsHidden) {
    const LogLines log;
    Start(2);
    Service<EventDispatcher>().Dispatch(Event(HUDEvent::HIDE));
    RunFor(1);
    CurrentBoard()->OnGameFinished(0, true);
    // The size changes before the next board has arrived, so the camera has to end up right for
    // the new width: 1920 / 2 = 960.
    Current<Display>().SetSize({1920, 1080});
    RunFor(2);
    const BoardView& next = ViewOf(*CurrentBoard());
    EXPECT_EQ(&next, FindAll<BoardView>().back());
    EXPECT_NEAR(Camera::Of(0)->WorldToScreen(next.GetTransform().ToWorld({5, 0})).x, 960, 1);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(WindowShapeTest, DecorsBehindTheTricksAreHidden) {
    Start(24);
    const auto countDecors = [] {
        RunFor(0.1);
        return std::ranges::count_if(FindAll<SpriteRenderer>(), [](const SpriteRenderer* one) {
            return one->Owner().Name.starts_with("decor-") && one->IsActive();
        });
    };
    EXPECT_EQ(countDecors(), 2);
    SafeArea::SetSim(SimDevice::iPhoneX);
    EXPECT_EQ(countDecors(), 0);
    SafeArea::SetSim(SimDevice::None);
    EXPECT_EQ(countDecors(), 2);
}

}  // namespace
