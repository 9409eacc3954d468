#pragma once

#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstring>
#include <filesystem>

#include "Support.h"

/// Runs the stand-in for the game's servers as a child process. The game uses it with SnapshotsServerURL=<Address>.
class ServerProcess {
public:
    explicit ServerProcess(const std::filesystem::path& folder) {
        int input[2], output[2];
        EXPECT_EQ(pipe2(input, O_CLOEXEC) + pipe2(output, O_CLOEXEC), 0);
        _process = fork();
        if (_process == 0) {
            dup2(input[0], STDIN_FILENO);
            dup2(output[1], STDOUT_FILENO);
            execl(SERVER_PROGRAM, SERVER_PROGRAM, "--port", "0", "--folder", folder.c_str(), nullptr);
            _exit(1);
        }
        close(input[0]);
        close(output[1]);
        _input = input[1];
        _output = fdopen(output[0], "r");
        Address = ReadLine();
    }
    ~ServerProcess() {
        Kill();
        fclose(_output);
    }
    ServerProcess(const ServerProcess&) = delete;
    ServerProcess& operator=(const ServerProcess&) = delete;

    void Kill() {
        if (_process == 0) return;
        kill(_process, SIGKILL);
        waitpid(std::exchange(_process, 0), nullptr, 0);
        close(_input);
    }
    /// Closes the program's standard input, as when the game that started it quits. Returns its wait status.
    int CloseInput() {
        close(_input);
        int status = -1;
        waitpid(std::exchange(_process, 0), &status, 0);
        return status;
    }

    std::string ReadLine() {
        char line[4096];
        if (!fgets(line, sizeof line, _output)) return "";
        return std::string(line, strcspn(line, "\n"));
    }
    /// Toggles whether all requests fail.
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
