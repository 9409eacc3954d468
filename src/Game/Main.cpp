#include <cstdio>
#include <span>

#include "Core/Start/Launcher.h"
#include "Engine/Application.h"
#include "Engine/Device/Files.h"
#include "Game/Game.h"

namespace Game {

constexpr const char* Title = "Street Kitchen";

/// For a game without a window, which nobody could tell to come back later. Before the application hears signals: until
/// then Ctrl+C ends it.
void WaitForOthers() {
    if (Current<DataFolder>().Claim()) return;
    Log::Warning("Waiting for the end of another game. With another XDG_DATA_HOME there is no need to.");
    Current<DataFolder>().WaitAndClaim();
}

/// Until the player leaves. Throws what kept the game from starting.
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
        std::fprintf(stderr, "%s. ./play --help shows what there is.\n", error.what());
        return 2;
    }
    try {
        Play(options);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s ends: %s\n", Title, error.what());
        return 1;
    }
}
