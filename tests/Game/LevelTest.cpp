/*
 * Plays a whole level from launch to the next one, with a bot choosing the blocks and simulated
 * taps carrying out its choice. Start launches the game and finds the LevelScreen, through which
 * the test then reaches the boards and buttons. The test loop taps and lets time pass in turns
 * until the level number changes. The environment variables LEVEL and PACE set the first level and
 * the seconds per turn, and SHOTS names the folder for pictures.
 */
#include <cstdlib>

#include "Core/Startup/Launcher.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Graphics/Renderer.h"
#include "Engine/Input/Input.h"
#include "Engine/Scene/Scene.h"
#include "Game/Level/LevelScreen.h"
#include "Game/Play/Bot.h"
#include "Support.h"

using namespace Game;

namespace {

/// Plays the real game with a finger: what is not on the screen can't be tapped.
class LevelTest : public testing::Test {
protected:
    LevelTest() {
        const char* shots = std::getenv("SHOTS");
        Context::Get().Set(std::make_shared<Display>(shots ? Display::Kind::Picture : Display::Kind::Nothing, Vector2{1080, 1920}, ""));
        if (shots) Current<Renderer>();
    }

    void Start(int level) {
        Launch().Forget();
        RunFor(0.5);
        screen = Find<LevelScreen>();
        ASSERT_TRUE(screen);
        if (level == 1) return;
        Levels().SetCurrentLevel(level);
        LoadScene("scenes/level");
        RunFor(0.5);
        // Has to be looked up again, because loading the scene replaces the screen found before.
        screen = Find<LevelScreen>();
    }

    template<class T>
    static T* Find() {
        for (const auto& root : Current<Scene>().Roots()) {
            if (T* found = root->GetInChildren<T>()) return found;
        }
        return nullptr;
    }
    static LevelsManager& Levels() { return Current<RootContainer>().container->Resolve<LevelsManager>(); }

    void TapAt(const SceneObject& object) {
        // An object with a rectangle is tapped at its centre, since its position may lie elsewhere
        // in the rectangle. Others are tapped at their position.
        const Vector2 middle = object.GetTransform().HasRect() ? object.GetTransform().ToWorld(object.GetTransform().LocalRect().Center()) : object.GetTransform().Position();
        Current<Input>().Tap(Camera::Of(object.Layer)->WorldToScreen(middle));
    }
    // The result tells only that a button of exactly this name was found, not that the tap had an
    // effect.
    bool TapButton(const std::string& name) {
        for (Button* button : screen->Owner().GetAllInChildren<Button>()) {
            if (button->Owner().Name != name) continue;
            TapAt(button->Owner());
            return true;
        }
        return false;
    }

    void Shot(const std::string& name) {
        if (std::getenv("SHOTS")) Current<Display>().Save(std::string(std::getenv("SHOTS")) + "/" + name + ".png");
    }

    LevelScreen* screen = nullptr;
};

TEST_F(LevelTest, ALevelIsPlayedByTapsAndLeadsToTheNext) {
    const LogLines log;
    Start(std::getenv("LEVEL") ? std::atoi(std::getenv("LEVEL")) : 1);
    const int level = Levels().CurrentLevel();
    std::unique_ptr<BotBlockPicker> picker;
    std::shared_ptr<BoardController> board;
    int picture = 0;
    // The limit keeps a stuck game from running forever: 400 turns of 0.4 seconds are 160 seconds
    // of play. The level number then fails the check below.
    for (int turn = 0; turn < 400 && Levels().CurrentLevel() == level; ++turn) {
        if (screen->CurrentBoard() != board) {
            board = screen->CurrentBoard();
            // A picker is made for one board, so each new board needs its own.
            picker = board ? std::make_unique<BotBlockPicker>(*board, BotSettings()) : nullptr;
        }
        // While the board takes no taps, a Continue button is looked for, so that a lost board is
        // played on.
        if (board && board->IsActive() && !board->InputLocked()) {
            const GridPoint cell = picker->SelectNextBlock();
            if (const BlockViewLink block = board->View()->BlockAt(cell)) TapAt(static_cast<BlockView*>(block.Get())->Owner());
        } else if (TapButton("Continue")) {
            Shot("out-of-space");
        }
        RunFor(std::getenv("PACE") ? std::atof(std::getenv("PACE")) : 0.4);
        // Turns 4, 9 and 14 give play-0, play-1 and play-2.
        if (turn % 5 == 4) Shot("play-" + std::to_string(picture++));
    }
    EXPECT_EQ(Levels().CurrentLevel(), level + 1);
    RunFor(1.5);
    Shot("won");
    EXPECT_TRUE(TapButton("Next"));
    RunFor(1.5);
    Shot("next");
    ASSERT_TRUE(screen->CurrentBoard());
    EXPECT_TRUE(screen->CurrentBoard()->IsActive());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

}  // namespace
