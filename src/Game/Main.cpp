#include <cstdio>
#include <span>

#include "Core/Start/Launcher.h"
#include "Engine/Application.h"
#include "Game/Game.h"

int main(int count, char** arguments) {
    using namespace Game;
    constexpr const char* Title = "Street Kitchen";
    try {
        const auto options = LaunchOptions::Parse(std::span(arguments, static_cast<size_t>(count)).subspan(1));
        Context context;
        Current<Application>().Run(options, Title, [&] {
            if (options.scene.empty())
                Launch().Forget();
            else
                ShowTemplate(options.scene);
        });
        return 0;
    } catch (const std::invalid_argument& error) {
        std::fprintf(stderr, "%s\n%s", error.what(), LaunchOptions::Help());
        return 2;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s ends: %s\n", Title, error.what());
        return 1;
    }
}
