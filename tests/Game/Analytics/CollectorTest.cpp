/*
 * Checks that the events of a running game reach a separate program that prints them. The helper
 * class starts that program with fork and exec, sends it Enter through one pipe and reads its
 * lines through another. The test writes the printed address to the argument file before it
 * launches the game, then runs real frames, first while answers fail and then while they succeed.
 */
#include <fmt/format.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>

#include "Core/Basics/Files/Persistence.h"
#include "Engine/Application.h"
#include "Game/GameFixture.h"

namespace {

/// The program that designers watch their play with, in a process of its own.
class Collector {
public:
    Collector() {
        int input[2], output[2];
        EXPECT_EQ(pipe(input) + pipe(output), 0);
        _process = fork();
        if (_process == 0) {
            dup2(input[0], STDIN_FILENO);
            dup2(output[1], STDOUT_FILENO);
            close(input[1]);
            execl(COLLECTOR, COLLECTOR, "0", nullptr);
            _exit(1);
        }
        // The parent gives up its copies of the child's pipe ends. If it still held output[1],
        // ReadLine would block after a failed execl instead of finding the end of the file.
        close(input[0]);
        close(output[1]);
        _input = input[1];
        _output = fdopen(output[0], "r");
        Address = ReadLine();
    }
    ~Collector() {
        kill(_process, SIGKILL);
        waitpid(_process, nullptr, 0);
        close(_input);
        fclose(_output);
    }
    Collector(const Collector&) = delete;
    Collector& operator=(const Collector&) = delete;

    std::string ReadLine() {
        char line[4096];
        if (!fgets(line, sizeof line, _output)) return "";
        return std::string(line, strcspn(line, "\n"));
    }
    /// Every answer fails, or none any more.
    void PressEnter() {
        EXPECT_EQ(write(_input, "\n", 1), 1);
        ReadLine();
    }
    std::string Address;

private:
    pid_t _process;
    int _input;
    FILE* _output;
};

using CollectorTest = GameFixture;

/// Real frames, a real server, and the work of the background beside them.
TEST_F(CollectorTest, ADesignerWatchesHisOwnPlay) {
    Collector collector;
    collector.PressEnter();
    Persistence::Save("Args.txt", "ZUVServerURL=" + collector.Address);
    Launch().Forget();
    const auto play = [&](const std::string& awaited) {
        std::string line;
        Current<Application>().Notify(Engine::Notification::Pause);
        Current<Application>().Notify(Engine::Notification::Resume);
        for (int frame = 0; frame < 600; ++frame) {
            Current<Loop>().Step(1.0f / 60);
            usleep(1000);
        }
        // Lines before the awaited one are skipped. An empty text, as at the end of the output,
        // stops the loop and lets the check fail.
        do line = collector.ReadLine();
        while (!line.empty() && !line.starts_with(awaited));
        return line;
    };
    EXPECT_EQ(play("(refused)"), "(refused) /");
    collector.PressEnter();
    EXPECT_THAT(play("level_start"), testing::HasSubstr("  level_number=1  attempt=1  difficulty=Normal"));
}

}  // namespace
