#include <cstdio>
#include <span>

#include "Core/Start/Launcher.h"
#include "Engine/Application.h"
#include "Engine/Device/Files.h"
#include "Game/Game.h"

namespace Game {

constexpr const char* Title = "Street Kitchen";

/// Waits until no other game uses the data folder. Only for a game without a window, which cannot show a message that
/// asks the player to try again later. Must run before the application handles signals, so that Ctrl+C still ends the
/// process.
void WaitForOthers() {
    if (Current<DataFolder>().Claim()) return;
    Log::Warning("Waiting for another running game to exit. To run both at once, set a different XDG_DATA_HOME.");
    Current<DataFolder>().WaitAndClaim();
}

/// Runs the game until the player quits, including restarts. Throws the error that kept the game from starting.
void Play(const LaunchOptions& options) {
    for (bool isWanted = true; isWanted;) {
        Context context;
        Task<> start = Done();
        if (options.isHeadless && options.scene.empty()) WaitForOthers();
        isWanted = Current<Application>().Run(options, Title, [&] {
            if (!options.scene.empty()) return ShowTemplate(options.scene);
            start = Launch();
        });
        if (!isWanted && start.Status() == TaskStatus::Failed) start.Result();
    }
}

}  // namespace Game

int main(int count, char** arguments) {
    using namespace Game;
    LaunchOptions options;
    try {
        options = LaunchOptions::Parse(std::span(arguments, static_cast<size_t>(count)).subspan(1));
    } catch (const std::invalid_argument& error) {
        std::fprintf(stderr, "%s. See ./play --help for all options.\n", error.what());
        return 2;
    }
    try {
        Play(options);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s failed: %s\n", Title, error.what());
        return 1;
    }
}
