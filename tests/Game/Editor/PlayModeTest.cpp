/*
 * Plays boards inside the editor with LevelEditorBoardManager and checks what is left behind when
 * a game is won, is cancelled, cannot start or loses its scene. Open comes first in a test,
 * because it creates the player and records the camera that later checks compare with. Play
 * returns a task that makes progress as RunFor steps the loop, so the tests alternate between
 * input, frames and checks of the task's status.
 */
#include "Game/Editor/PlayMode.h"

#include "Core/Screens/UI/CameraStack.h"
#include "Engine/Assets/Template.h"
#include "Game/Board/Boards.h"
#include "Game/GameFixture.h"

namespace {

class PlayModeTest : public GameFixture {
protected:
    void Open() {
        Start(1);
        player = Instantiate("editor/play").Get<LevelEditorBoardManager>();
        listener = player->OnPlaying.Listen([this](bool isPlaying) { isEditorHidden = isPlaying; });
        cameraBefore = CameraState();
    }
    static std::string CameraState() {
        const Camera& camera = CameraStack::Instance()->CameraGameplay();
        const Vector2 position = camera.GetTransform().Position();
        return fmt::format("{} {} {}", position.x, position.y, camera.OrthographicSize);
    }
    void ExpectEditorRestored() const {
        EXPECT_FALSE(player->IsActive());
        EXPECT_FALSE(isEditorHidden);
        EXPECT_EQ(CameraState(), cameraBefore);
        EXPECT_EQ(Current<Loop>().TimeScale, 1);
        // Inactive views count too, so blocks that are merely hidden instead of removed fail the
        // check.
        EXPECT_TRUE(player->Owner().GetAllInChildren<BlockView>(IncludeInactive).empty());
    }
    void TapBlocks() const {
        for (const BlockView* block : player->Owner().GetAllInChildren<BlockView>()) {
            if (!block->IsLocked()) TapAt(block->Owner());
        }
    }

    const LogLines log;
    Link<LevelEditorBoardManager> player;
    Handle listener;
    bool isEditorHidden = false;
    std::string cameraBefore;
};

TEST_F(PlayModeTest, BoardsCanBePlayedByHandAndByBot) {
    Open();
    BoardConfig board = FullBoard(3, 3);
    // The hand gets as many places as the 3 by 3 board has cells, so tapping without a plan cannot
    // fill it too early.
    board.HandSize = 9;
    for (const bool isBot : {false, true}) {
        SCOPED_TRACE(isBot);
        const Task<bool> play = player->Play(board, isBot, {.TurnPeriod = 0.2});
        EXPECT_TRUE(isEditorHidden);
        // Gives up after 60 simulated seconds, so a game that hangs fails the assertion below
        // instead of blocking the run.
        for (int second = 0; second < 60 && !play.HasEnded(); ++second) {
            if (!isBot) TapBlocks();
            RunFor(1);
        }
        ASSERT_TRUE(play.HasSucceeded());
        EXPECT_TRUE(play.Result());
        ExpectEditorRestored();
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(PlayModeTest, PlayingCanBeCancelledByKeyAndByToken) {
    Open();
    player->View.UseHardLevelView = player->View.UseSolidColorBackground = true;
    const Task<bool> byKey = player->Play(FullBoard(10, 13), true, {.TurnPeriod = 0.5});
    RunFor(0.5);
    // After the toggles have been tapped in turn the time scale must be 8, which gives the later
    // check for 1 something to restore.
    for (const Toggle* speed : player->Owner().GetAllInChildren<Toggle>()) TapAt(speed->Owner());
    RunFor(0.5);
    EXPECT_EQ(Current<Loop>().TimeScale, 8);
    Current<Input>().PressKey(Input::Key::Back);
    RunFor(0.1);
    EXPECT_EQ(byKey.Status(), TaskStatus::Canceled);
    ExpectEditorRestored();

    const CancelSource stop;
    const Task<bool> byToken = player->Play(FullBoard(3, 3), false, {}, stop.Token());
    TapBlocks();
    RunFor(0.1);
    stop.Cancel();
    EXPECT_EQ(byToken.Status(), TaskStatus::Canceled);
    ExpectEditorRestored();

    player->Exit();  // has no effect while no game is running
    // Gives anything that the two cancelled games left behind time to log an error.
    RunFor(3);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(PlayModeTest, BoardWithoutBlocksFailsAndTheEditorStaysOpen) {
    Open();
    const Task<bool> play = player->Play(BoardConfig(10, 13), false, {});
    // Without this assertion a successful task would skip the catch block, and the message would
    // go unchecked.
    ASSERT_EQ(play.Status(), TaskStatus::Failed);
    try {
        play.Result();
    } catch (const std::exception& error) { EXPECT_STREQ(error.what(), "Board has no blocks"); }
    ExpectEditorRestored();
}

TEST_F(PlayModeTest, SceneCanBeDestroyedWhileABotPlays) {
    Open();
    const Task<bool> play = player->Play(FullBoard(3, 3), true, {.TurnPeriod = 0.1});
    RunFor(0.5);
    player->Owner().Destroy();
    EXPECT_EQ(play.Status(), TaskStatus::Canceled);
    // ExpectEditorRestored cannot be used here, since it reads the destroyed player.
    EXPECT_EQ(CameraState(), cameraBefore);
    RunFor(1);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

}  // namespace
