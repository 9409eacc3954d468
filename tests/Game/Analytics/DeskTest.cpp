/*
 * Runs the game against a separate desk process and reads the events which that process prints.
 * The printed address goes into the argument file before the launch; Enter then switches between
 * refused and accepted answers.
 */
#include "Core/Basics/Files/Persistence.h"
#include "Desk.h"
#include "Engine/Application.h"
#include "Game/GameFixture.h"

namespace {

using WatchingTest = GameFixture;

/// Real frames, a real server, and the work of the background beside them.
TEST_F(WatchingTest, ADesignerWatchesHisOwnPlay) {
    DeskProcess desk(Current<DataFolder>().Path() / "desk");
    desk.PressEnter();
    Persistence::Save("Args.txt", "ZUVServerURL=" + desk.Address);
    Launch().Forget();
    const auto play = [&](const std::string& awaited) {
        std::string line;
        Current<Application>().Notify(Engine::Notification::Pause);
        Current<Application>().Notify(Engine::Notification::Resume);
        // The 600 steps are ten seconds of game time, but take at least 0.6 seconds of real time,
        // in which the other process can work.
        for (int frame = 0; frame < 600; ++frame) {
            Current<Loop>().Step(1.0f / 60);
            usleep(1000);
        }
        do line = desk.ReadLine();
        while (!line.empty() && !line.starts_with(awaited));
        return line;
    };
    EXPECT_EQ(play("(refused)"), "(refused) /");
    desk.PressEnter();
    EXPECT_THAT(play("level_start"), testing::HasSubstr("  level_number=1  attempt=1  difficulty=Normal"));
}

}  // namespace
