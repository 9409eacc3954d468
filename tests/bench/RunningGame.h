#pragma once

#include <SDL2/SDL.h>

#include "Core/Start/Launcher.h"
#include "Engine/Basics/Log.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Device/Device.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Graphics/Renderer.h"

using namespace Engine;

/// A temporary folder for a player's progress. The destructor deletes it.
struct PlayerFolder {
    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("street-kitchen-bench-" + std::to_string(getpid()));
    ~PlayerFolder() { std::filesystem::remove_all(path); }
};

/// The running game after its first three seconds. The player is new, unless a folder with their progress is given.
class RunningGame {
public:
    RunningGame(const char* renderer, Vector2 size, std::filesystem::path player = {}) {
        if (player.empty()) player = _newPlayer.emplace().path;
        SDL_SetHintWithPriority(SDL_HINT_RENDER_DRIVER, renderer, SDL_HINT_OVERRIDE);
        Log::SetSink([](Log::Level, std::string_view) {});
        _context.Set(std::make_shared<DataFolder>(player));
        _context.Set(std::make_shared<Display>(Display::Kind::Picture, size, ""));
        Current<Renderer>();
        Core::Launch().Forget();
        Current<Display>().IsHidden = true;
        RunFor(3);
        Current<Display>().IsHidden = false;
    }
    static void Step() { Current<Loop>().Step(1.0f / 60); }
    static void RunFor(double seconds) {
        for (int frame = 0; frame < seconds * 60; ++frame) Step();
    }
    template<class T> static T& Service() { return Current<RootContainer>().container->Resolve<T>(); }

private:
    std::optional<PlayerFolder> _newPlayer;  // declared first, as the game writes there until it is destroyed
    Context _context;
};
