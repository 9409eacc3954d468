#include <SDL2/SDL.h>
#include <benchmark/benchmark.h>

#include "Core/Start/Launcher.h"
#include "Engine/Basics/Finally.h"
#include "Engine/Basics/Log.h"
#include "Engine/Device/Device.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Graphics/Renderer.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Scene/Scene.h"
#include "Game/Stage/Pictures.h"

// What a frame of a level costs, up to its last pixel, while nobody plays and while many things fly.

using namespace Game;

namespace {

void LevelFrame(benchmark::State& state, const char* renderer, Vector2 size, int flying) {
    const std::filesystem::path data = std::filesystem::temp_directory_path() / "street-kitchen-bench";
    const Finally tidyUp([&] { std::filesystem::remove_all(data); });
    SDL_SetHintWithPriority(SDL_HINT_RENDER_DRIVER, renderer, SDL_HINT_OVERRIDE);
    Log::SetSink([](Log::Level, std::string_view) {});
    Context context;
    context.Set(std::make_shared<DataFolder>(data));
    context.Set(std::make_shared<Display>(Display::Kind::Picture, size, ""));
    Current<Renderer>();
    Loop& loop = Current<Loop>();
    Launch().Forget();
    Current<Display>().IsHidden = true;
    while (loop.Time() < 3) loop.Step(1.0f / 60);
    Current<Display>().IsHidden = false;
    for (int index = 0; index < flying; ++index) {
        const float x = static_cast<float>(index % 10), y = static_cast<float>(index / 10);
        auto& block =
            AddPicture(Current<Scene>().Create("Flying"), PictureOf(static_cast<BlockType>(index % 10)), {x, y});
        block.SortingOrder = 100;
        MoveTo(block.GetTransform(), {9 - x, 12 - y}, 0.7f).Yoyo();
    }
    for (const auto _ : state) loop.Step(1.0f / 60);
}

const int Registered = [] {
    const auto add = [](const std::string& name, const char* renderer, Vector2 size, int flying) {
        benchmark::RegisterBenchmark(("Level/" + name).c_str(), LevelFrame, renderer, size, flying)
            ->Unit(benchmark::kMillisecond)
            ->MeasureProcessCPUTime()
            ->UseRealTime();
    };
    for (const char* renderer : {"opengl", "software"}) {
        const std::string name = renderer;
        add(name + "/still", renderer, {1080, 1920}, 0);
        add(name + "/60 flying", renderer, {1080, 1920}, 60);
        add(name + "/wide", renderer, {1920, 1080}, 60);
    }
    return 0;
}();

}  // namespace
